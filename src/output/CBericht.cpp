#include "output/CBericht.h"

#include "output/WrapText.h"
#include "platform/Clock.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Split.h"
#include "util/Strings.h"

using Art = CBericht_Textdef::Art;

namespace {

class MeasuringDC : public CDC {
public:
    explicit MeasuringDC(CDC& dc) : m_dc(dc) {}
    const FontMetrics& GetMetrics(const Font& font) override { return m_dc.GetMetrics(font); }
    void TextOut(int, int, std::string_view, const Font&, COLORREF) override {}
    void DrawLine(int, int, int, int, const Pen&) override {}
    void FillPolygon(std::span<const CPoint>, COLORREF) override {}
    void FillCircle(CPoint, int, COLORREF) override {}
    void DrawPicture(int, int, const CString&, int, int) override {}

private:
    CDC& m_dc;
};

}  // namespace

CBericht_Textdef& CBericht::AddUeberschrift(const CString& text) {
    return AddEintrag(std::make_unique<CBericht_Textdef>(Art::Ueberschrift, text));
}

CBericht_Textdef& CBericht::AddUeberschrift2(const CString& text) {
    return AddEintrag(std::make_unique<CBericht_Textdef>(Art::Ueberschrift2, text));
}

CBericht_Textdef& CBericht::AddUeberschriftAt(const CString& text, double x, double y) {
    CBericht_Textdef& heading = AddUeberschrift(text);
    heading.Position = {x, y};
    return heading;
}

CBericht_Textdef& CBericht::AddParagraph(Art art, const CString& text, int indent, int spaceAfter) {
    CBericht_Textdef& paragraph = AddEintrag(std::make_unique<CBericht_Textdef>(art, text));
    paragraph.Indent = indent;
    paragraph.SpaceAfter = spaceAfter;
    return paragraph;
}

CBericht_Textdef& CBericht::AddText(const CString& text, int indent, int spaceAfter) {
    return AddParagraph(Art::Text, text, indent, spaceAfter);
}

CBericht_Textdef& CBericht::AddFetttext(const CString& text, int indent, int spaceAfter) {
    return AddParagraph(Art::Fetttext, text, indent, spaceAfter);
}

CBericht_Textdef& CBericht::AddKleinerText(const CString& text, int indent, int spaceAfter) {
    return AddParagraph(Art::Kleiner_Text, text, indent, spaceAfter);
}

CBericht_Textdef& CBericht::AddTextAt(const CString& text, double x, double y, int indent, int spaceAfter) {
    CBericht_Textdef& paragraph = AddText(text, indent, spaceAfter);
    paragraph.Position = {x, y};
    return paragraph;
}

void CBericht::AddTextLines(const CString& text, int indent, int spaceAfter) {
    CString lines = text;
    lines.Remove('\r');
    const CString prefix = GetSizePrefix(lines);
    for (const CString& line : SplitLines(lines.Mid(prefix.GetLength()), 8192))
        AddText(prefix + line, indent, spaceAfter);
}

void CBericht::AddTabelleOrText(std::unique_ptr<CB_Tabelle> table, bool hasHeaderRow, const CString& heading,
                                const CString& emptyText) {
    if (table->GetRowCount() > (hasHeaderRow ? 1 : 0)) {
        if (!heading.IsEmpty()) AddUeberschrift2(heading);
        AddEintrag(std::move(table));
    } else if (!emptyText.IsEmpty()) {
        AddText(emptyText);
    }
}

void CBericht::Reset() {
    m_pages.clear();
    m_eintraege.clear();
    m_currentPage = X = Y = 0;
}

CString CBericht::WriteRtf() const {
    CString rtf = RtfStart;
    for (const auto& eintrag : m_eintraege) eintrag->WriteRtf(*this, rtf);
    rtf += '}';
    return rtf;
}

ReportLines CBericht::WriteTextLines() const {
    ReportLines lines;
    for (const auto& eintrag : m_eintraege) eintrag->WriteText(*this, lines);
    return lines;
}

int CBericht::LayOut(CDC& dc, int width, int height) {
    MaxX = width;
    MaxY = height;
    m_currentPage = 0;
    m_pages.assign(1, {});
    m_pageEnd = 0;
    MeasuringDC measuring(dc);
    RunPageScript(measuring);
    X = BorderLeft;
    Y = GetContentTop();
    for (const auto& eintrag : m_eintraege) eintrag->LayOut(*this, measuring);
    // The space below the last line may have begun a page.
    while (m_pages.size() > 1 && m_pages.back().empty()) m_pages.pop_back();
    return GetMaxPage();
}

void CBericht::Place(const CBerichteintrag& eintrag, int piece, int x) {
    m_pages.back().push_back({&eintrag, piece, x, Y});
}

void CBericht::Advance(int height, CBerichteintrag* eintrag) {
    Y += height;
    EnsureSpace(0, eintrag);
}

void CBericht::EnsureSpace(int height, CBerichteintrag* eintrag) {
    if (Y + height <= MaxY - BorderBottom - HeightFooter - SpaceAboveFooter) return;
    // Without a point from AllowPageEnd, the page ends here.
    const auto end = m_pages.back().begin() + (m_pageEnd ? m_pageEnd : m_pages.back().size());
    std::vector<Piece> along(end, m_pages.back().end());
    m_pages.back().erase(end, m_pages.back().end());
    const int bottom = Y;
    m_pages.emplace_back();
    m_pageEnd = 0;
    Y = GetContentTop();
    const auto isHead = [&](const Piece& piece) { return piece.Eintrag == eintrag && piece.Number == 0; };
    if (eintrag && std::ranges::none_of(along, isHead)) eintrag->OnNewPage(*this);
    if (along.empty()) return;
    const int up = along.front().Y - Y;
    for (Piece& piece : along) piece.Y -= up;
    m_pages.back().insert(m_pages.back().end(), along.begin(), along.end());
    Y = bottom - up;
    EnsureSpace(height, eintrag);
}

void CBericht::PrintPage(CDC& dc, int page) {
    const std::vector<Piece>& pieces = m_pages.at(page - 1);
    m_currentPage = page;
    if (page == 1 && !PictureFile.IsEmpty()) dc.DrawPicture(PictureX, PictureY, PictureFile);
    RunPageScript(dc);
    for (const Piece& piece : pieces) piece.Eintrag->Draw(*this, dc, piece.Number, piece.X, piece.Y);
}

void CBericht::RunPageScript(CDC& dc) {
    if (RunScriptFile(dc)) return;
    const Font font = Font::OfPoints(FontSizeHeaderFooter);
    const FontMetrics& metrics = dc.GetMetrics(font);
    const int right = MaxX - BorderRight, width = right - BorderLeft, gap = metrics.GetWidth("  ");
    // Returns the height. Where the texts don't fit beside each other, both go on in further lines.
    const auto put = [&](const CString& leftPattern, const CString& rightPattern, std::optional<int> top) {
        CString atLeft, atRight;
        AppendOnOneLine(atLeft, ReplacePlaceholders(leftPattern));
        AppendOnOneLine(atRight, ReplacePlaceholders(rightPattern));
        const int rightWidth =
            std::min(metrics.GetWidth(atRight), std::max(width / 2, width - gap - metrics.GetWidth(atLeft)));
        const int leftWidth = width - (rightWidth > 0 ? rightWidth + gap : 0);
        const auto putAt = [&](bool isRight) {
            return [&, isRight](std::string_view line, int indent, int number) {
                const int x = isRight ? right - metrics.GetWidth(line) : BorderLeft + indent;
                if (top) dc.TextOut(x, *top + number * metrics.Height, line, font);
            };
        };
        return metrics.Height * std::max({1, WrapText(atLeft, metrics, leftWidth, putAt(false)),
                                          WrapText(atRight, metrics, rightWidth, putAt(true))});
    };
    HeightHeader = put(HeaderLeft, HeaderRight, {});
    HeightFooter = put(FooterLeft, FooterRight, {});
    if (m_currentPage != 1 || HeaderOnFirstPage) {
        put(HeaderLeft, HeaderRight, BorderTop);
        if (HeaderLine) dc.DrawLine(BorderLeft, BorderTop + HeightHeader, right, BorderTop + HeightHeader);
    }
    const int footer = MaxY - BorderBottom - HeightFooter;
    put(FooterLeft, FooterRight, footer);
    if (FooterLine) dc.DrawLine(BorderLeft, footer, right, footer);
}

CString CBericht::ReplacePlaceholders(CString text) const {
    // While the report is laid out, the page numbers are not known yet: zeros keep their room.
    const auto number = [this](int page) { return m_currentPage ? IntStr(page) : CString("0000"); };
    text.Replace("[Seite]", number(m_currentPage));
    text.Replace("[Seiten]", number(GetMaxPage()));
    const CString today = DateStr(GetCurrentTime());
    text.Replace("[Druckdatum]", today);
    text.Replace("[Datum]", today);
    return text;
}
