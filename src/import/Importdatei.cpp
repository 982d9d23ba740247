#include "import/Importdatei.h"

#include <algorithm>
#include <ranges>

#include "platform/Exceptions.h"
#include "resources/strings/import.h"
#include "util/Numbers.h"
#include "util/Paths.h"
#include "util/Strings.h"
#include "util/TextFiles.h"

// Behind so many characters a blank ends a field too.
static constexpr size_t LongestField = 32000;

const CString& GetSpalte(const Importzeile& row, int column) {
    const auto index = static_cast<size_t>(column) - 1;
    if (index >= row.size()) throw CException(FormatStr(LoadStr(Str::ImportRowTooShort), IntStr(column)));
    return row[index];
}

bool Importdatei::Open(const CDateiInfo& file) {
    m_separator = file.Trennzeichen;
    m_columns = file.Spalten;
    // A device or a pipe may never end, and an import that only reads runs unasked.
    std::error_code error;
    if (!std::filesystem::is_regular_file(ToRealPath(file.Dateiname), error)) return false;
    if (!ReadTextFileEx(file.Dateiname, m_text)) return false;
    // Wide text that has no mark to tell it by: with a zero beside each character, no date or amount would be read.
    const auto firstLine = std::string_view(m_text).substr(0, m_text.find('\n'));
    if (std::ranges::count(firstLine, '\0') > std::ssize(firstLine) / 4) return false;
    // Where carriage returns alone end the lines, the whole file would pass for its header.
    if (!m_text.empty() && m_text.find('\n') == m_text.size() - 1) {
        m_text.TrimRight("\r\n");
        m_text += '\r';
        m_text.Replace("\r", "\r\n");
    }
    return true;
}

Importdatei::Result Importdatei::Read(Importzeile& row) {
    if (m_position == m_text.size()) return End;
    if (m_columns > 0 && ReadUnquoted(row)) return Row;
    m_rowLine = m_line;
    const size_t start = m_position;
    auto isLineEnd = [&](size_t at) { return m_text[at] == '\r' && m_text[at + 1] == '\n'; };
    size_t count = 0;
    for (bool more = true; more;) {
        // The fields of the row before keep their memory.
        CString& field = count < row.size() ? row[count] : row.emplace_back();
        ++count;
        field.clear();
        if (m_text[m_position] == '"' && !ReadQuoted(field)) return QuoteNotClosed;

        size_t end = m_position;
        while (!isLineEnd(end) && !(m_separator && m_text[end] == m_separator) &&
               !(m_text[end] == ' ' && field.size() + end - m_position > LongestField))
            ++end;
        field.append(m_text, m_position, end - m_position);
        more = !isLineEnd(end);
        m_position = end + (more ? 1 : 2);
    }
    row.resize(count);
    ++m_line;
    return m_position == start + 2 && isLineEnd(start) ? Empty : Row;
}

CString Importdatei::ReadCell(const CString& written) {
    if (!written.starts_with('"')) return written;
    Importdatei file;
    file.m_text = written + "\r\n";
    Importzeile row;
    return file.Read(row) == Row ? row[0] : written;
}

// A line with as many separators as the export has between its columns holds no other, whatever its quotes look like.
bool Importdatei::ReadUnquoted(Importzeile& row) {
    const size_t end = m_text.find("\r\n", m_position);
    const std::string_view line = std::string_view(m_text).substr(m_position, end - m_position);
    if (line.empty() || std::ranges::count(line, m_separator) != m_columns - 1) return false;
    row.clear();
    for (const auto part : std::views::split(line, m_separator)) {
        const CString cell(std::string_view(part.begin(), part.end()));
        // Another program may have written the file since, and put quotes around a text that holds some.
        const CString read = ReadCell(cell);
        CString quoted = read;
        quoted.Replace("\"", "\"\"");
        row.push_back("\"" + quoted + "\"" == cell ? read : cell);
    }
    m_position = end + 2;
    m_rowLine = m_line++;
    return true;
}

bool Importdatei::ReadQuoted(CString& field) {
    auto notClosed = [&] {
        m_rowLine = m_line;
        m_position = m_text.size();
        return false;
    };
    for (;;) {
        const size_t begin = m_position + 1, quote = m_text.find('"', begin);
        if (quote == CString::npos) return notClosed();
        field.append(m_text, begin, quote - begin);
        m_position = quote + 1;
        if (m_text[m_position] != '"') break;
        field += '"';
    }
    const int lineEnds = field.Replace("\r\n", "\n");
    // A quote lines later that does not end the field opens one of another row: the rows between would be swallowed.
    if (lineEnds > 0 && m_text[m_position] != m_separator && m_text[m_position] != '\r') return notClosed();
    m_line += lineEnds;
    return true;
}

int Importdatei::CountLines() const { return static_cast<int>(std::ranges::count(m_text, '\n')); }

bool Importdatei::HasMoreText() const { return m_text.find_first_not_of(" \t\r\n", m_position) != CString::npos; }

Importzeile ReadSpaltennamen(const CDateiInfo& info) {
    Importdatei file;
    Importzeile names;
    return file.Open(info) && file.Read(names) == Importdatei::Row ? names : Importzeile();
}
