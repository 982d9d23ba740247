#include "output/CBericht_Textdef.h"

#include "output/CBericht.h"
#include "output/WrapText.h"
#include "util/Numbers.h"
#include "util/Split.h"
#include "util/Strings.h"

namespace {

struct Style {
    double CBericht::*FontSize;
    bool Bold;
    int KeepLines;  // that must fit on the page where it begins
    int SpaceBefore;
    const char *RtfBefore, *RtfAfter;
    char Underline;  // in the text lines
};

// clang-format off
// In the order of Art.
constexpr Style Styles[] = {
    {&CBericht::FontSize,        false, 1,  0, "",                "",           0},
    {&CBericht::FontSize,        true,  1,  0, "",                "",           0},
    {&CBericht::FontSizeSmall,   false, 1,  0, "\\f0\\fs16 ",     "\\b0\\fs20", 0},
    {&CBericht::FontSizeHeader,  true,  3, 60, "\\b\\f0\\fs28 ",  "\\b0\\fs20", '='},
    {&CBericht::FontSizeHeader2, true,  2, 90, "\\b\\f0\\fs26 ",  "\\b0\\fs20", '-'},
};
// clang-format on

constexpr std::pair<std::string_view, int> SizesInPercent[] = {{"(Size+1)", 120}, {"(Size+2)", 140}, {"(Size+3)", 180},
                                                               {"(Size-1)", 90},  {"(Size-2)", 80},  {"(Size-3)", 70}};

constexpr int TextLineLength = 80;

const Style& StyleOf(CBericht_Textdef::Art art) { return Styles[static_cast<int>(art)]; }

std::string_view WordAt(std::string_view text, size_t start) {
    return text.substr(start, text.find(' ', start) - start);
}

}  // namespace

CString GetSizePrefix(const CString& text) { return text.starts_with("(Size") ? text.Left(8) : CString(); }

CBericht_Textdef::CBericht_Textdef(Art art, const CString& text)
    : Text(text), SpaceBefore(StyleOf(art).SpaceBefore), m_art(art) {}

CString CBericht_Textdef::GetPlainText() const {
    CString plain = SizePrefix ? Text.Mid(GetSizePrefix(Text).GetLength()) : Text;
    plain.Replace("\r\n", "\n");
    plain.Replace("\t", " ");
    return plain;
}

void CBericht_Textdef::WriteRtf(const CBericht& bericht, CString& rtf) const {
    const Style& style = StyleOf(m_art);
    rtf += CString("\\pard") + style.RtfBefore + "\\li" + IntStr(bericht.TextIndent) + (IsAligned ? "\\f1 " : " ") +
           RtfString(GetPlainText()) + (IsAligned ? "\\f0" : "") + style.RtfAfter + "\\par ";
}

void CBericht_Textdef::WriteText(const CBericht& bericht, ReportLines& text) const {
    auto& lines = text.Lines;
    const CString plain = GetPlainText();
    if (m_art == Art::Ueberschrift2) {
        AppendOnOneLine(lines.emplace_back(), plain);
    } else {
        const CString blanks = RepeatStr(" ", bericht.TextIndent + (Indent <= 20 ? 0 : Indent / 20));
        for (const CString& line : SplitLines(plain, TextLineLength - bericht.TextIndent))
            AppendOnOneLine(lines.emplace_back(blanks), line);
    }
    if (const char underline = StyleOf(m_art).Underline)
        lines.push_back(RepeatStr(" ", bericht.TextIndent) + CString(plain.size(), underline));
}

void CBericht_Textdef::LayOut(CBericht& bericht, CDC& dc) {
    if (Position) {
        bericht.X = UnitsFromCm(Position->X);
        bericht.Y = UnitsFromCm(Position->Y);
    }
    std::string_view text = Text;
    int percent = 100;
    for (auto [prefix, size] : SizesInPercent) {
        if (!SizePrefix || !text.starts_with(prefix)) continue;
        text.remove_prefix(prefix.size());
        percent = size;
    }
    m_shown.clear();
    AppendOnOneLine(m_shown, text);

    const Style& style = StyleOf(m_art);
    m_font = Font::OfPoints(static_cast<int>(bericht.*style.FontSize) * percent / 100, style.Bold);
    if (IsAligned) m_font.Face = Font::CourierNew;
    const FontMetrics& metrics = dc.GetMetrics(m_font);
    // A word that is wider than the page goes on in the next line. A page script may have left no room for any.
    const int width = std::max(bericht.MaxX - bericht.BorderRight - bericht.BorderLeft - Indent, bericht.MaxX / 4);
    for (size_t start = 0; start < m_shown.size(); start = m_shown.find_first_not_of(' ', start)) {
        const std::string_view word = WordAt(m_shown, start);
        const size_t end = start + FindLineEnd(word, metrics, width);
        if (end < start + word.size()) m_shown.insert(end, 1, ' ');
        start = end;
    }

    if (!bericht.IsAtPageTop()) bericht.Advance(SpaceBefore, this);
    bericht.EnsureSpace(metrics.Height * style.KeepLines + SpaceAfter, this);
    const int left = bericht.X + Indent;
    // A heading stays with what follows, also behind an empty line.
    const bool mayEndPage = !style.Underline && m_shown.find_first_not_of(' ') != CString::npos;
    int x = left;
    for (size_t start = 0; start < m_shown.size();) {
        const std::string_view word = WordAt(m_shown, start);
        if (x + metrics.GetWidth(word) > bericht.MaxX - bericht.BorderRight) {
            x = left;
            if (mayEndPage) bericht.AllowPageEnd();
            bericht.Advance(metrics.Height, this);
        }
        if (!word.empty()) bericht.Place(*this, static_cast<int>(start), x);
        const size_t next = std::min(m_shown.find_first_not_of(' ', start + word.size()), m_shown.size());
        x += metrics.GetWidth(IsAligned ? m_shown.substr(start, next - start) : CString(word) + ' ');
        start = next;
    }
    if (mayEndPage) bericht.AllowPageEnd();
    bericht.Advance(metrics.Height + SpaceAfter, this);
}

void CBericht_Textdef::Draw(const CBericht&, CDC& dc, int piece, int x, int y) const {
    dc.TextOut(x, y, WordAt(m_shown, piece), m_font);
}
