// A report: headings, paragraphs and tables. It comes out as text lines, as RTF, and as pages with header and footer.
//
// Lengths are in the units of CDC, font sizes in points. What fails on the way out is thrown to the caller.
#pragma once

#include <memory>

#include "output/CB_Tabelle.h"
#include "output/CBericht_Textdef.h"

class CIScriptvar;

class CBericht {
public:
    virtual ~CBericht() = default;

    int BorderLeft = 40, BorderTop = 120, BorderRight = 40, BorderBottom = 40;
    // FontSize is also that of the tables.
    double FontSize = 10, FontSizeSmall = 8, FontSizeHeader = 13, FontSizeHeader2 = 12;
    // The indent of the paragraphs: blanks in the text lines, twips in RTF.
    int TextIndent = 0;

    // With the placeholders [Seite], [Seiten], [Druckdatum] and [Datum].
    CString HeaderLeft, HeaderRight = "[Druckdatum]", FooterLeft, FooterRight = "[Seite]/[Seiten]";
    std::vector<CString> Meldungen;  // why the report is not complete
    bool HeaderOnFirstPage = true, HeaderLine = true, FooterLine = true;
    int FontSizeHeaderFooter = 9;
    int SpaceBeneathHeader = 40, SpaceAboveFooter = 40;

    // With these settings a page script takes the place of header and footer. They must live as long as the report.
    CIScriptvar* Scriptvar = nullptr;

    // Drawn behind the text of the first page.
    CString PictureFile;
    int PictureX = 0, PictureY = 0;

    // Filling. Positions are in centimetres.
    CBericht_Textdef& AddUeberschrift(const CString& text);
    CBericht_Textdef& AddUeberschrift2(const CString& text);
    CBericht_Textdef& AddUeberschriftAt(const CString& text, double x, double y);
    CBericht_Textdef& AddText(const CString& text, int indent = 20, int spaceAfter = 20);
    CBericht_Textdef& AddFetttext(const CString& text, int indent = 20, int spaceAfter = 20);
    CBericht_Textdef& AddKleinerText(const CString& text, int indent = 20, int spaceAfter = 20);
    CBericht_Textdef& AddTextAt(const CString& text, double x, double y, int indent = 20, int spaceAfter = 20);
    // A paragraph for each line; a size prefix holds for all of them.
    void AddTextLines(const CString& text, int indent = 20, int spaceAfter = 20);
    template <class Eintrag>
    Eintrag& AddEintrag(std::unique_ptr<Eintrag> eintrag) {
        return static_cast<Eintrag&>(*m_eintraege.emplace_back(std::move(eintrag)));
    }
    // The table under its heading, or the other text when it has no data rows. An empty text is left out.
    void AddTabelleOrText(std::unique_ptr<CB_Tabelle> table, bool hasHeaderRow, const CString& heading,
                          const CString& emptyText);
    // Takes out the entries; the settings stay.
    void Reset();
    const auto& GetEintraege() const { return m_eintraege; }

    CString WriteRtf() const;
    ReportLines WriteTextLines() const;
    std::vector<CString> WriteText() const { return WriteTextLines().Lines; }

    // Breaks the report into pages with this printable area, drawing nothing. Returns how many they are.
    int LayOut(CDC& dc, int width, int height);
    // Draws one of those pages, counted from 1.
    void PrintPage(CDC& dc, int page);
    int GetMaxPage() const { return std::max(1, static_cast<int>(m_pages.size())); }
    // The page drawn last; 0 before the first.
    int GetCurrentPage() const { return m_currentPage; }
    CString ReplacePlaceholders(CString text) const;

    // For the entries while they lay themselves out: the printable area, the left edge and the top of the next line.
    int MaxX = 600, MaxY = 0, X = 0, Y = 0;
    // Puts a piece of the entry on the present line.
    void Place(const CBerichteintrag& eintrag, int piece, int x);
    // Moves down, and on to a new page when that passes the bottom. The entry, if any, is told of a new page.
    void Advance(int height, CBerichteintrag* eintrag);
    // Begins a new page unless this much fits.
    void EnsureSpace(int height, CBerichteintrag* eintrag);
    // A page may end here. What is placed behind the last such point goes along when a new page begins.
    void AllowPageEnd() { m_pageEnd = m_pages.back().size(); }
    bool IsAtPageTop() const { return Y == GetContentTop(); }

protected:
    // Draws the header and footer of the current page, and sets their heights. Runs once before the layout too, on a
    // surface that only measures.
    virtual void RunPageScript(CDC& dc);
    int HeightHeader = 140, HeightFooter = 40;

private:
    struct Piece {
        const CBerichteintrag* Eintrag;
        int Number, X, Y;
    };

    CBericht_Textdef& AddParagraph(CBericht_Textdef::Art art, const CString& text, int indent, int spaceAfter);
    // False when there is no script to run.
    bool RunScriptFile(CDC& dc);
    int GetContentTop() const { return BorderTop + HeightHeader + SpaceBeneathHeader; }

    std::vector<std::unique_ptr<CBerichteintrag>> m_eintraege;
    std::vector<std::vector<Piece>> m_pages;
    size_t m_pageEnd = 0;  // the number of pieces before the last point where the page may end
    int m_currentPage = 0;
    CString m_scriptError;  // the last one that was shown since the layout
};
