// A grid of characters that grows as it is drawn on. Columns and rows count from 0; a negative one is an out_of_range.
#pragma once

#include <utility>
#include <vector>

#include "platform/CString.h"

class CAsciiDrawing {
public:
    // Returns the length of the text.
    int PutText(int column, int row, std::string_view text);
    // Three rows long.
    void DrawVerticalLine(int column, int row);

    const std::vector<CString>& GetLines() const { return m_rows; }
    std::vector<CString> TakeLines() { return std::exchange(m_rows, {}); }

private:
    std::vector<CString> m_rows;
};
