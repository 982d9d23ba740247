// A table as RTF, as text lines and on pages.
#include <numeric>

#include "output/CB_Tabelle.h"
#include "output/CBericht.h"
#include "output/WrapText.h"
#include "util/CAsciiDrawing.h"
#include "util/LargePages.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

// No column is narrowed to fewer characters.
constexpr int NarrowestColumn = 10;
// What the widest column keeps in a table that is cramped: a booking's text takes two or three lines.
constexpr int ReadableColumn = 24;
// Longer words are cut. "Körperschaftsteuervorauszahlungen" just fits.
constexpr int LongestWord = 34;
// Where the table is too wide, longer voucher numbers break. "RE-2026-0123" does not.
constexpr int ReferenceColumn = 12;
// The room between numbers of different kinds, and between numbers and texts.
constexpr int Gap = 2;
// Still easy to read, and a journal's texts mostly fit on one line by it.
constexpr double EasyScale = 0.87;
// Rather than print smaller than this, further columns are narrowed.
constexpr double SmallestScale = 0.6;
// Pale enough for a photocopy.
constexpr COLORREF Shade = RGB(234, 234, 234);

// In the text lines every character is one wide.
const FontMetrics& TextMetrics() {
    static const FontMetrics metrics = [] {
        FontMetrics ones{.Height = 1};
        ones.Widths.fill(1);
        return ones;
    }();
    return metrics;
}

// At least one: an empty row is as high as any other.
int CountLines(std::string_view text, const FontMetrics& metrics, int width) {
    return std::max(1, WrapText(text, metrics, width, [](std::string_view, int, int) {}));
}

}  // namespace

// The widths of the columns, on paper or in characters.
class CB_Tabelle::ColumnWidths {
public:
    explicit ColumnWidths(int count) : Widths(count), m_natural(count), m_least(count) {}

    std::vector<int> Widths;

    // A right-aligned cell stays on one line, so its column can't be narrower than it.
    void Hold(int column, int width, bool rightAligned) {
        Widths[column] = m_natural[column] = std::max(m_natural[column], width);
        if (rightAligned) m_least[column] = std::max(m_least[column], width);
    }
    int GetTotal() const { return std::accumulate(Widths.begin(), Widths.end(), 0); }
    int GetWidest() const { return static_cast<int>(std::ranges::max_element(Widths) - Widths.begin()); }
    bool IsNarrowed(int column) const { return Widths[column] < m_natural[column]; }
    // Narrows the column as far as needed and possible.
    void Narrow(int column, int available, int least) {
        const int rest = available - (GetTotal() - Widths[column]);
        Widths[column] = std::min(Widths[column], std::max({rest, least, m_least[column]}));
    }
    // Narrows the columns one after the other, the widest first.
    void NarrowAll(int available, int least) {
        std::vector<int> columns(Widths.size());
        std::iota(columns.begin(), columns.end(), 0);
        std::ranges::stable_sort(columns, std::greater(), [&](int column) { return Widths[column]; });
        for (int column : columns) Narrow(column, available, least);
    }

private:
    std::vector<int> m_natural, m_least;
};

template <class Metrics>
CB_Tabelle::ColumnWidths CB_Tabelle::FitColumns(int available, int padding, float digit, Metrics metricsOf) const {
    const int rows = GetRowCount(), columns = GetColumnCount();
    const auto widthOf = [&](int characters) { return static_cast<int>(std::ceil(characters * digit)) + padding; };
    const auto paddingOf = [&](int column, int row) { return widthOf(GetGap(column, row)); };
    const auto widestWord = [&](int column, int row) {
        const int padded = paddingOf(column, row), reference = widthOf(ReadableColumn) - padding;
        return GetWidestWord(GetCellPlain(column, row), metricsOf(column, row), reference) + padded;
    };
    const auto holdRow = [&](ColumnWidths& fit, int row) {
        for (int column = 0; column < columns; ++column)
            fit.Hold(column, metricsOf(column, row).GetWidth(GetCellPlain(column, row)) + paddingOf(column, row),
                     IsRightAligned(column, row));
    };
    ColumnWidths fit(columns);
    for (int row = m_hasHeaderRow; row < rows; ++row) holdRow(fit, row);
    if (m_hasHeaderRow && rows > 0) {
        ColumnWidths whole = fit;
        holdRow(whole, 0);
        if (whole.GetTotal() <= available) return whole;
        for (int column = 0; column < columns; ++column) fit.Hold(column, widestWord(column, 0), true);
    }
    if (m_references >= 0) fit.Narrow(m_references, available, widthOf(ReferenceColumn));
    if (fit.GetTotal() <= available) return fit;

    const int widest = fit.GetWidest();
    int word = 0;
    for (int row = 0; row < rows; ++row) word = std::max(word, widestWord(widest, row));
    fit.Narrow(widest, available, std::clamp(word, widthOf(ReadableColumn), widthOf(LongestWord)));
    return fit;
}

bool CB_Tabelle::IsNumberCell(int column, int row) const {
    const Alignment alignment = m_columns[column].Align;
    if (alignment == Left) return false;
    const std::string_view text = GetCellPlain(column, row);
    const auto inNumber = [](char c) { return (c >= '+' && c <= '9' && c != '/') || c == ' '; };
    if (text.empty() || !std::ranges::all_of(text, inNumber)) return false;
    // The other columns hold amounts. IsNumber would reject those in millions where the region has another decimal
    // separator than the language.
    return alignment != NumbersRight || IsNumber(text);
}

bool CB_Tabelle::IsRightAligned(int column, int row) const {
    const Alignment alignment = m_columns[column].Align;
    return alignment == Right || alignment == RightApart || IsNumberCell(column, row);
}

int CB_Tabelle::GetGap(int column, int row) const {
    const auto isRight = [&](int c) { return m_columns[c].Align == Right || m_columns[c].Align == RightApart; };
    if (column == 0 || !isRight(column - 1) || m_columns[column].Align == Right) return 0;
    // The heads of two such columns need no gap: they are bold, and no figures.
    return IsCaption(row) && isRight(column) ? 0 : Gap;
}

bool CB_Tabelle::IsShaded(int row) const { return IsCaption(row) || std::ranges::binary_search(m_shadedRows, row); }

bool CB_Tabelle::IsKeptWithNext(int row) const {
    return row < HeaderRows || std::ranges::binary_search(m_keptRows, row);
}

bool CB_Tabelle::IsEmpty(int row) const {
    return std::all_of(m_cells.begin() + row * m_columns.size(), m_cells.begin() + (row + 1) * m_columns.size(),
                       [](const Cell& cell) { return cell.Length == 0; });
}

// The width of the rich text, in twips. A word processor has margins of an inch, or a little less.
constexpr int RtfPaper = 9000, RtfGap = 150;
constexpr int RtfFontSize = 20;  // in half points, as it begins

// The letters are about as wide as in the font, and rather wider: a text that passes its tab stop would push the row
// aside.
static const FontMetrics& RtfMetrics() {
    static const FontMetrics metrics = [] {
        FontMetrics widths;
        widths.Widths.fill(100);
        const auto set = [&](std::string_view characters, float width) {
            for (unsigned char character : characters) widths.Widths[character] = width;
        };
        set(" !'(),-./:;I[]fijlrt|", 67);
        set("ABCDEFGHJKLNOPQRSTUVXYZÄÖÜ", 145);
        set("MWmw%&@", 190);
        return widths;
    }();
    return metrics;
}

void CB_Tabelle::WriteRtf(const CBericht&, CString& rtf) const {
    const int rows = GetRowCount(), columns = GetColumnCount();
    if (rows == 0) return;
    std::vector<int> stops(columns + 1);
    for (int column = 0; column < columns; ++column) {
        int width = 0;
        for (int row = 0; row < rows; ++row) width = std::max(width, RtfMetrics().GetWidth(GetCellPlain(column, row)));
        stops[column + 1] = stops[column] + width + RtfGap;
    }
    // In half points. A smaller font lets a wide table stay on its paper.
    const int size = std::clamp(RtfFontSize * RtfPaper / stops.back(), RtfFontSize / 2, RtfFontSize);
    for (int& stop : stops) stop = stop * size / RtfFontSize;
    const auto getTabs = [&](int row) {
        CString tabs = "\\pard";
        for (int column = 1; column < columns; ++column)
            tabs += IsRightAligned(column, row) ? "\\tqr\\tx" + IntStr(stops[column + 1] - RtfGap)
                                                : "\\tx" + IntStr(stops[column]);
        return tabs + " ";
    };

    rtf += "{\\fs" + IntStr(size);
    CString tabs;
    for (int row = 0; row < rows; ++row) {
        if (m_hasHeaderRow && row == 1) rtf += "\\par ";
        if (CString own = getTabs(row); own != tabs) rtf += tabs = std::move(own);
        if (IsShaded(row)) rtf += "{\\b ";
        for (int column = 0; column < columns; ++column)
            rtf.append(column ? "\\tab " : "").append(RtfString(GetCellPlain(column, row)));
        rtf += IsShaded(row) ? "}\\par " : "\\par ";
    }
    rtf += '}';
}

void CB_Tabelle::WriteText(const CBericht&, ReportLines& out) const {
    const int rows = GetRowCount(), columns = GetColumnCount();
    // A column ends with a blank.
    const FontMetrics& metrics = TextMetrics();
    const ColumnWidths fit = FitColumns(
        MaxTextWidth, 1, 1, [&](int, int) -> auto& { return metrics; });

    const int total = fit.GetTotal(), first = static_cast<int>(out.Lines.size());
    PrepareHeap(size_t{4} * rows * total);
    CAsciiDrawing drawing;
    for (int row = 0, y = 0; row < rows; ++row) {
        int height = 1;
        // The columns are drawn from the right, so that a line gets its length at once.
        for (int column = columns - 1, x = total; column >= 0; --column) {
            const std::string_view text = GetCellPlain(column, row);
            const int end = x - 1;
            const bool right = IsRightAligned(column, row);
            x -= fit.Widths[column];
            const int start = x + GetGap(column, row);
            const auto put = [&](std::string_view line, int indent, int number) {
                drawing.PutText(right ? end - static_cast<int>(line.size()) : start + indent, y + number, line);
            };
            height = std::max(height, WrapText(text, metrics, end - start, put));
        }
        for (int line = 0; line < height && IsShaded(row); ++line) out.Shaded.push_back({first + y + line, total});
        y += height;
    }
    std::vector<CString> drawn = drawing.TakeLines();
    out.Lines.insert(out.Lines.end(), std::move_iterator(drawn.begin()), std::move_iterator(drawn.end()));
    // An empty line at the end is not drawn.
    while (!out.Shaded.empty() && out.Shaded.back().Line >= std::ssize(out.Lines)) out.Shaded.pop_back();
}

Font CB_Tabelle::GetCellFont(const CBericht& bericht, int column, int row) const {
    const CellFormat format = GetCellFormat(column, row);
    Font font = Font::OfPoints(format.Points ? format.Points : static_cast<int>(bericht.FontSize),
                               format.Bold || IsShaded(row));
    font.Italic = format.Italic;
    if (IsNumberCell(column, row)) font.Face = Font::CourierNew;
    return font;
}

void CB_Tabelle::CalcSize(const CBericht& bericht, CDC& dc) {
    const int padding = PaddingLeft + PaddingRight;
    m_digit = dc.GetMetrics(Font::OfPoints(static_cast<int>(bericht.FontSize))).GetWidth('0');
    const auto metricsOf = [&](int column, int row) -> auto& {
        return dc.GetMetrics(GetCellFont(bericht, column, row));
    };

    // The offset may push the table into the right border, but not off the paper.
    const int available = std::max(1, bericht.MaxX - std::max(bericht.BorderLeft + bericht.BorderRight,  //
                                                              bericht.X + LeftOffset));
    m_rowHeights.assign(GetRowCount(), 0);
    ColumnWidths fit = FitColumns(
        static_cast<int>(available / EasyScale), padding, m_digit, [&](int column, int row) -> auto& {
            const FontMetrics& metrics = metricsOf(column, row);
            m_rowHeights[row] = std::max(m_rowHeights[row], metrics.Height + PaddingTop + PaddingBottom);
            return metrics;
        });
    fit.NarrowAll(static_cast<int>(available / SmallestScale), static_cast<int>(NarrowestColumn * m_digit) + padding);
    m_scale = fit.GetTotal() > available ? static_cast<double>(available) / fit.GetTotal() : 1;
    m_columnWidths = fit.Widths;

    for (int column = 0; column < GetColumnCount(); ++column) {
        for (int row = 0; row < GetRowCount() && (IsCaption(row) || fit.IsNarrowed(column)); ++row) {
            const FontMetrics& metrics = metricsOf(column, row);
            const int room = m_columnWidths[column] - padding - GetInset(column, row);
            const int lines = CountLines(GetCellPlain(column, row), metrics, room);
            m_rowHeights[row] = std::max(m_rowHeights[row], lines * metrics.Height + PaddingTop + PaddingBottom);
        }
    }
}

void CB_Tabelle::LayOut(CBericht& bericht, CDC& dc) {
    CalcSize(bericht, dc);
    for (int row = 0; row < GetRowCount(); ++row) {
        const int height = Scaled(m_rowHeights[row]);
        // An empty row only parts others, and so begins no page.
        if (IsEmpty(row)) {
            bericht.Y += height;
            continue;
        }
        // A page that begins with the header rows themselves must not get them twice.
        bericht.EnsureSpace(height, row < HeaderRows ? nullptr : this);
        bericht.Place(*this, row, bericht.X + LeftOffset);
        if (!IsKeptWithNext(row)) bericht.AllowPageEnd();
        // Behind the last row, no page begins with column heads.
        bericht.Advance(height, row + 1 < GetRowCount() ? this : nullptr);
    }
    bericht.Advance(SpaceAfter, nullptr);
}

void CB_Tabelle::OnNewPage(CBericht& bericht) {
    for (int row = 0; row < std::min(HeaderRows, GetRowCount()); ++row) {
        bericht.Place(*this, row, bericht.X + LeftOffset);
        bericht.Advance(Scaled(m_rowHeights[row]), nullptr);
    }
}

void CB_Tabelle::Draw(const CBericht& bericht, CDC& dc, int row, int x, int y) const {
    if (IsShaded(row)) {
        const int right = x + Scaled(std::accumulate(m_columnWidths.begin(), m_columnWidths.end(), 0));
        const int bottom = y + Scaled(m_rowHeights[row]);
        dc.FillPolygon(std::array<CPoint, 4>{{{x, y}, {right, y}, {right, bottom}, {x, bottom}}}, Shade);
    }
    // Lines break as in the full size; only what is drawn is scaled.
    int left = 0;
    for (int column = 0; column < GetColumnCount(); ++column) {
        const std::string_view text = GetCellPlain(column, row);
        const int right = left + m_columnWidths[column];
        const int start = left + PaddingLeft + GetInset(column, row), end = right - PaddingRight;
        Font font = GetCellFont(bericht, column, row);
        const FontMetrics& metrics = dc.GetMetrics(font);
        font.Size = Scaled(font.Size);
        const bool atRight = IsRightAligned(column, row);
        const auto put = [&](std::string_view line, int indent, int number) {
            const int place = atRight ? Scaled(end) - dc.GetMetrics(font).GetWidth(line) : Scaled(start + indent);
            dc.TextOut(x + place, y + Scaled(PaddingTop + number * metrics.Height), line, font);
        };
        WrapText(text, metrics, end - start, put);
        if (GridLines) dc.DrawLine(x + Scaled(right), y, x + Scaled(right), y + Scaled(m_rowHeights[row]));
        left = right;
    }
    if (GridLines && row > 0) dc.DrawLine(x, y, x + Scaled(left), y);
}
