// The delimited text file of an import, row by row.
#pragma once

#include <vector>

#include "platform/CString.h"
#include "tree/Spider.h"

// Asks the definition above for its file and its separator; 0 separates nothing.
struct CDateiInfo : CToTop {
    CString Dateiname;
    char Trennzeichen = 0;
    int Spalten = 0;  // if an export writes this file without quotes, the number of its columns
};

// The fields of one row, without their quotes.
using Importzeile = std::vector<CString>;

// Columns count from 1. A row that is too short is a CException, and is left out.
const CString& GetSpalte(const Importzeile& row, int column);

class Importdatei {
public:
    // False when the file can't be read.
    bool Open(const CDateiInfo& file);

    enum Result { Row, Empty, End, QuoteNotClosed };
    // A quote at the start of a field opens a section, in which separators and line ends are text and two quotes are
    // one.
    Result Read(Importzeile& row);
    // What Read makes of a cell that was written like this.
    static CString ReadCell(const CString& written);
    // Where the row that was read last begins, from 1; or where its quote opens that is not closed.
    int GetLine() const { return m_rowLine; }
    int CountLines() const;
    // Whether more than blank lines is left.
    bool HasMoreText() const;

private:
    bool ReadQuoted(CString& field);
    bool ReadUnquoted(Importzeile& row);

    CString m_text;  // every line ends with "\r\n"
    char m_separator = 0;
    int m_columns = 0;
    size_t m_position = 0;
    int m_line = 1, m_rowLine = 0;
};

// The fields of the first row; none where there is no such row.
Importzeile ReadSpaltennamen(const CDateiInfo& file);
