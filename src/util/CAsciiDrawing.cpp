#include "util/CAsciiDrawing.h"

#include <stdexcept>

int CAsciiDrawing::PutText(int column, int row, std::string_view text) {
    if (column < 0 || row < 0) throw std::out_of_range("Text outside the drawing");
    if (std::ssize(m_rows) <= row) m_rows.resize(row + size_t{1});
    CString& line = m_rows[row];
    if (line.size() < column + text.size()) line.resize(column + text.size(), ' ');
    text.copy(line.data() + column, text.size());
    return static_cast<int>(text.size());
}

void CAsciiDrawing::DrawVerticalLine(int column, int row) {
    for (int i = 0; i < 3; ++i) PutText(column, row + i, "|");
}
