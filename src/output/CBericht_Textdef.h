// A heading or a paragraph of a report.
#pragma once

#include <optional>

#include "output/CBerichteintrag.h"

class CBericht_Textdef : public CBerichteintrag {
public:
    enum class Art { Text, Fetttext, Kleiner_Text, Ueberschrift, Ueberschrift2 };
    struct Centimetres {
        double X, Y;
    };

    CBericht_Textdef(Art art, const CString& text);

    CString Text;
    // One of "(Size-3)" to "(Size+3)" at the start of the text scales the font and is not shown. False for a text from
    // the books, which is shown as it is.
    bool SizePrefix = true;
    // Blanks align the text, so it is shown in a font of fixed pitch.
    bool IsAligned = false;
    int Indent = 5, SpaceBefore = 0, SpaceAfter = 20;
    // The text's place from the corner of the printable area. The entries behind this one go on from there.
    std::optional<Centimetres> Position;

    CString GetPlainText() const;

    void WriteRtf(const CBericht& bericht, CString& rtf) const override;
    void WriteText(const CBericht& bericht, ReportLines& text) const override;
    void LayOut(CBericht& bericht, CDC& dc) override;
    void Draw(const CBericht& bericht, CDC& dc, int piece, int x, int y) const override;

private:
    Art m_art;
    // As laid out. A piece is the word that begins at that position.
    CString m_shown;
    Font m_font;
};

// The "(Size…)" that a text begins with, or nothing.
CString GetSizePrefix(const CString& text);
