#include "util/CCsvFile.h"

#include <stdexcept>

#include "util/Split.h"

namespace {

constexpr int LongestField = 32000;

// Sees quotes where SplitQuoted will, at the start of a field, but leaves them in the line.
std::vector<CString> SplitIntoLines(const CString& text, char separator) {
    std::vector<CString> lines(1);
    bool quoted = false, fieldIsEmpty = true;
    for (const char character : text) {
        if (character == '"' && (quoted || fieldIsEmpty))
            quoted = !quoted;
        else
            fieldIsEmpty = !quoted && (character == separator || character == '\n');
        if (character == '\n' && !quoted)
            lines.emplace_back();
        else
            lines.back() += character;
    }
    return lines;
}

void RefuseNegative(int index) {
    if (index < 0) throw std::out_of_range("CCsvFile: negative index");
}

}  // namespace

CCsvFile::CCsvFile(const CFilename& file, char separator) : m_file(file), m_separator(separator) {
    CString text;
    if (!file.ReadText(text)) return;
    text.Remove('\r');
    m_lines = SplitIntoLines(text.TrimRight("\n"), separator);
}

void CCsvFile::SetLine(int index) {
    m_fields.clear();
    RefuseNegative(index);
    if (index < GetLineCount()) m_fields = SplitQuoted(m_lines[index], m_separator, LongestField);
}

CString CCsvFile::GetField(int index) const {
    RefuseNegative(index);
    return index < GetFieldCount() ? m_fields[index] : CString();
}

int CCsvFile::ForEachField(int line, const std::function<void(int, const CString&)>& visit) {
    SetLine(line);
    for (int index = 0; index < GetFieldCount(); ++index) visit(index, GetField(index));
    return GetFieldCount();
}
