// Filling a table. CB_Tabelle_Ausgabe.cpp writes and draws it.
#include "output/CB_Tabelle.h"

#include <stdexcept>

#include "util/Strings.h"

std::string_view ParseCellFormat(std::string_view text, CellFormat& format) {
    format = {};
    if (text.size() <= 3 || text[0] != '{') return text;

    size_t position = 1;
    const auto take = [&](auto belongs) {
        const size_t start = position;
        while (position < text.size() && belongs(static_cast<unsigned char>(text[position]))) ++position;
        return text.substr(start, position - start);
    };
    while (position < text.size()) {
        const char character = text[position++];
        if (character == '}') {
            if (!text.substr(position).starts_with('{')) return text.substr(position);
            position = std::min(position + 2, text.size());  // the next group's brace and backslash
        } else if (character != '\\') {
            continue;
        }
        const std::string_view word = take([](int c) { return std::isalpha(c); });
        if (word == "b") {
            format.Bold = true;
        } else if (word == "i") {
            format.Italic = true;
        } else if (word == "fs") {
            const int points = StrToInt(take([](int c) { return std::isdigit(c); }));
            if (position < text.size()) format.Points = static_cast<uint8_t>(std::min(points, 255));
        } else {
            break;
        }
    }
    return {};
}

void CB_Tabelle::SetColumn(int column, const CString& key, std::string_view caption, Alignment alignment) {
    if (!std::exchange(m_hasHeaderRow, true)) NewRow();
    if (column < 0 || column >= GetColumnCount()) return;
    m_columns[column] = {key, alignment};
    SetBoldCell(column, caption);
}

void CB_Tabelle::SetAlignment(int column, Alignment alignment) {
    if (column >= 0 && column < GetColumnCount()) m_columns[column].Align = alignment;
}

int CB_Tabelle::FindColumn(std::string_view key) const {
    const auto found = std::ranges::find_if(m_columns, [&](const Column& column) { return column.Key == key; });
    return found == m_columns.end() ? -1 : static_cast<int>(found - m_columns.begin());
}

void CB_Tabelle::AddRow(std::initializer_list<std::string_view> texts, CellFormat format) {
    NewRow();
    int column = 0;
    for (std::string_view text : texts) SetCell(column++, text, format);
}

void CB_Tabelle::AddTabbedRow(CString text) {
    NewRow();
    text.Replace("\"", "'");
    for (int column = 0, count = CountFields(text, '\t'); column < count; ++column) {
        const CString field = GetField(text, '\t', column);
        CellFormat format;
        const std::string_view shown = ParseCellFormat(field, format);
        SetCell(column, shown, format);
    }
}

void CB_Tabelle::SetCellAt(int column, int row, std::string_view text, CellFormat format) {
    if (column < 0 || column >= GetColumnCount()) return;
    if (row < 0) throw std::out_of_range("A cell before the first row of its table");
    if (row >= GetRowCount()) m_cells.resize((row + size_t{1}) * m_columns.size());

    // The text is copied first, since it may be that of another cell.
    CString line;
    line.reserve(text.size());
    AppendOnOneLine(line, text);
    m_cells[row * m_columns.size() + column] = {static_cast<uint32_t>(m_texts.size()),
                                                static_cast<uint32_t>(line.size()), format};
    m_texts += line;
}

const CB_Tabelle::Cell& CB_Tabelle::GetCell(int column, int row) const {
    static const Cell empty;
    const size_t index = row * m_columns.size() + column;
    return index < m_cells.size() ? m_cells[index] : empty;
}

std::string_view CB_Tabelle::GetCellPlain(int column, int row) const {
    const Cell& cell = GetCell(column, row);
    return {m_texts.data() + cell.Start, cell.Length};
}
