// A separated text file, read at once, that hands out the fields of one line at a time. A field in double quotes may
// hold separators and line breaks. Indexes count from 0; a negative one is an out_of_range.
#pragma once

#include <functional>
#include <vector>

#include "util/CFilename.h"

class CCsvFile {
public:
    // A file that can't be read has no lines.
    CCsvFile(const CFilename& file, char separator);

    const CFilename& GetFilename() const { return m_file; }
    int GetLineCount() const { return static_cast<int>(m_lines.size()); }
    // Behind the last line there are no fields.
    void SetLine(int index);
    int GetFieldCount() const { return static_cast<int>(m_fields.size()); }
    // Empty behind the last field.
    CString GetField(int index) const;
    // Sets the line, and returns the number of its fields.
    int ForEachField(int line, const std::function<void(int index, const CString& text)>& visit);

private:
    CFilename m_file;
    char m_separator;
    std::vector<CString> m_lines, m_fields;
};
