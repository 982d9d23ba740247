// A table as RTF, as text lines and on pages.
#include <numeric>

#include "output/CB_Tabelle.h"
#include "output/CBericht.h"
#include "util/CAsciiDrawing.h"
#include "util/LargePages.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

// No column is narrowed to fewer characters.
constexpr int NarrowestColumn = 10;
// Rather than print smaller than this, further columns are narrowed.
constexpr double SmallestScale = 0.6;

// In the text lines every character is one wide.
const FontMetrics& TextMetrics() {
    static const FontMetrics metrics = [] {
        FontMetrics ones{.Height = 1};
        ones.Widths.fill(1);
        return ones;
    }();
    return metrics;
}

// Hands over the lines of a text, broken at blanks so that none is wider than "width"; returns how many they were. A
// word that is wider than "widestWord" is broken there.
template <class F>
int WrapText(std::string_view text, const FontMetrics& metrics, int width, int widestWord, F onLine) {
    int count = 0;
    size_t start = 0;  // of the line
    const auto endLine = [&](size_t end) {
        const std::string_view line = text.substr(start, end - start);
        if (const size_t last = line.find_last_not_of(' '); last != line.npos)
            onLine(line.substr(0, last + 1), count++);
        start = end;
    };
    if (metrics.GetWidth(text) > widestWord) {
        for (size_t word = 0; word < text.size();) {
            const size_t end = std::min(text.find(' ', word), text.size());
            if (end > word && metrics.GetWidth(text.substr(start, end - start)) > width) endLine(word);
            if (metrics.GetWidth(text.substr(word, end - word)) > widestWord) {
                endLine(word);
                float filled = 0;
                for (size_t i = word; i < end; ++i) {
                    if (filled + metrics.GetWidth(text[i]) > widestWord) endLine(i), filled = 0;
                    filled += metrics.GetWidth(text[i]);
                }
            }
            word = end + 1;
        }
    }
    endLine(text.size());
    return count;
}

// At least one: an empty row is as high as any other.
int CountLines(std::string_view text, const FontMetrics& metrics, int width, int widestWord) {
    return std::max(1, WrapText(text, metrics, width, widestWord, [](std::string_view, int) {}));
}

// The widths of the columns, on paper or in characters.
class ColumnWidths {
public:
    ColumnWidths(int count, int narrowest) : Widths(count), m_least(count, narrowest) {}

    std::vector<int> Widths;

    // A right-aligned cell stays on one line, so its column can't be narrower than it.
    void Hold(int column, int width, bool rightAligned) {
        Widths[column] = std::max(Widths[column], width);
        if (rightAligned) m_least[column] = std::max(m_least[column], width);
    }
    int GetTotal() const { return std::accumulate(Widths.begin(), Widths.end(), 0); }
    // Narrows the widest column that was not narrowed before, as far as needed and possible.
    void NarrowWidest(int available) {
        const int excess = GetTotal() - available;
        int widest = -1;
        for (int column = 0; column < std::ssize(Widths); ++column)
            if (m_least[column] != Narrowed && (widest < 0 || Widths[column] > Widths[widest])) widest = column;
        if (excess <= 0 || widest < 0) return;
        Widths[widest] = std::min(Widths[widest], std::max(Widths[widest] - excess, m_least[widest]));
        m_least[widest] = Narrowed;
    }

private:
    static constexpr int Narrowed = -1;
    std::vector<int> m_least;
};

}  // namespace

bool CB_Tabelle::IsNumberCell(int column, int row) const {
    const Alignment alignment = m_columns[column].Align;
    if (alignment == Left) return false;
    const std::string_view text = GetCellPlain(column, row);
    const auto inNumber = [](char c) { return (c >= '+' && c <= '9' && c != '/') || c == ' '; };
    if (text.empty() || !std::ranges::all_of(text, inNumber)) return false;
    // In a column of amounts the millions look like the rest, also where language and region part decimals differently.
    return alignment == Right || IsNumber(text);
}

bool CB_Tabelle::IsRightAligned(int column, int row) const {
    return m_columns[column].Align == Right || IsNumberCell(column, row);
}

// Only a text with nothing to its right may fill its column: "Invoice 47" must not join the amount beside it.
bool CB_Tabelle::HasNeighbour(int column, int row) const {
    return column + 1 < GetColumnCount() && !GetCellPlain(column + 1, row).empty();
}

void CB_Tabelle::WriteRtf(const CBericht&, CString& rtf) const {
    for (int row = 0; row < GetRowCount(); ++row) {
        if (m_hasHeaderRow && row == 1) rtf += "\\par ";
        for (int column = 0; column < GetColumnCount(); ++column)
            rtf.append(RtfString(GetCellPlain(column, row))).append("\\tab ");
        rtf += "\\par ";
    }
}

void CB_Tabelle::WriteText(const CBericht&, std::vector<CString>& lines) const {
    const int rows = GetRowCount(), columns = GetColumnCount();
    // A column ends with a blank.
    ColumnWidths fit(columns, NarrowestColumn + 1);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            fit.Hold(column, static_cast<int>(GetCellPlain(column, row).size()) + 1, IsRightAligned(column, row));
    fit.NarrowWidest(MaxTextWidth);

    const int total = fit.GetTotal();
    PrepareHeap(size_t{4} * rows * total);
    CAsciiDrawing drawing;
    for (int row = 0, y = 0; row < rows; ++row) {
        int height = 1;
        // From the right, so that a line gets its length at once.
        for (int column = columns - 1, x = total; column >= 0; --column) {
            const std::string_view text = GetCellPlain(column, row);
            const int width = fit.Widths[column], length = static_cast<int>(text.size());
            x -= width;
            if (IsRightAligned(column, row)) {
                drawing.PutText(x + width - length - 1, y, text);
                continue;
            }
            if (length >= width) height = std::max(height, CountLines(text, TextMetrics(), width - 1, width - 1));
            WrapText(text, TextMetrics(), HasNeighbour(column, row) ? width - 1 : width, width - 1,
                     [&](std::string_view line, int number) { drawing.PutText(x, y + number, line); });
        }
        y += height;
    }
    std::vector<CString> drawn = drawing.TakeLines();
    lines.insert(lines.end(), std::move_iterator(drawn.begin()), std::move_iterator(drawn.end()));
}

Font CB_Tabelle::GetCellFont(const CBericht& bericht, int column, int row) const {
    const CellFormat format = GetCellFormat(column, row);
    Font font = Font::OfPoints(format.Points ? format.Points : static_cast<int>(bericht.FontSize), format.Bold);
    font.Italic = format.Italic;
    if (IsNumberCell(column, row)) font.Face = Font::CourierNew;
    return font;
}

void CB_Tabelle::CalcSize(const CBericht& bericht, CDC& dc) {
    const int rows = GetRowCount(), columns = GetColumnCount(), padding = PaddingLeft + PaddingRight;
    const FontMetrics& plain = dc.GetMetrics(Font::OfPoints(static_cast<int>(bericht.FontSize)));
    ColumnWidths fit(columns, plain.GetWidth(CString(NarrowestColumn, '0')) + padding);
    m_rowHeights.assign(rows, 0);
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const FontMetrics& metrics = dc.GetMetrics(GetCellFont(bericht, column, row));
            fit.Hold(column, metrics.GetWidth(GetCellPlain(column, row)) + padding, IsRightAligned(column, row));
            m_rowHeights[row] = std::max(m_rowHeights[row], metrics.Height + PaddingTop + PaddingBottom);
        }
    }
    const std::vector<int> natural = fit.Widths;

    // The offset may push the table into the right border, but not off the paper.
    const int available = std::max(1, bericht.MaxX - std::max(bericht.BorderLeft + bericht.BorderRight,  //
                                                              bericht.X + LeftOffset));
    fit.NarrowWidest(available);
    for (int others = 1; others < columns; ++others) fit.NarrowWidest(static_cast<int>(available / SmallestScale));
    m_scale = fit.GetTotal() > available ? static_cast<double>(available) / fit.GetTotal() : 1;
    m_columnWidths = fit.Widths;

    for (int column = 0; column < columns; ++column) {
        const int width = m_columnWidths[column];
        for (int row = 0; row < rows && width < natural[column]; ++row) {
            const FontMetrics& metrics = dc.GetMetrics(GetCellFont(bericht, column, row));
            const int lines = CountLines(GetCellPlain(column, row), metrics, width - PaddingLeft, width - padding);
            m_rowHeights[row] = std::max(m_rowHeights[row], lines * metrics.Height + PaddingTop + PaddingBottom);
        }
    }
}

void CB_Tabelle::LayOut(CBericht& bericht, CDC& dc) {
    CalcSize(bericht, dc);
    for (int row = 0; row < GetRowCount(); ++row) {
        const int height = Scaled(m_rowHeights[row]);
        bericht.EnsureSpace(height, this);
        bericht.Place(*this, row, bericht.X + LeftOffset);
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
    // Lines break as in the full size; only what is drawn is scaled.
    int left = 0;
    for (int column = 0; column < GetColumnCount(); ++column) {
        const std::string_view text = GetCellPlain(column, row);
        const int width = m_columnWidths[column], right = left + width;
        Font font = GetCellFont(bericht, column, row);
        const FontMetrics& metrics = dc.GetMetrics(font);
        font.Size = Scaled(font.Size);
        if (!IsRightAligned(column, row)) {
            const int room = HasNeighbour(column, row) ? width - PaddingLeft : width;
            WrapText(text, metrics, room, width - PaddingLeft - PaddingRight, [&](std::string_view line, int number) {
                dc.TextOut(x + Scaled(left + PaddingLeft), y + Scaled(PaddingTop + number * metrics.Height), line,
                           font);
            });
        } else if (!text.empty()) {
            dc.TextOut(x + Scaled(right - PaddingRight) - dc.GetMetrics(font).GetWidth(text), y + Scaled(PaddingTop),
                       text, font);
        }
        if (GridLines) dc.DrawLine(x + Scaled(right), y, x + Scaled(right), y + Scaled(m_rowHeights[row]));
        left = right;
    }
    if (GridLines && row > 0) dc.DrawLine(x, y, x + Scaled(left), y);
}
