// The table of a report that lists bookings: columns of its own, then one for each classification that it shows.
#pragma once

#include "output/CB_Tabelle.h"
#include "platform/Resources.h"

class CBuchung;

class Buchungstabelle {
public:
    struct Column {
        const char* Key;
        StringId Title;
        CB_Tabelle::Alignment Align = CB_Tabelle::Right;
    };
    struct Klasse {
        CString Name, Title;  // of the classification folder, and of its column
        int MaxLength;
        CB_Tabelle::Alignment Align;
    };

    // Appends the table to the report. With `stateTitle`, the state of the bookings is the last column.
    Buchungstabelle(CBericht& bericht, std::initializer_list<Column> columns, std::vector<Klasse> klassen,
                    std::optional<StringId> stateTitle = {});

    // Texts from the books, for the table's own columns.
    void AddRow(std::initializer_list<CString> cells);
    void AddSumRow(std::initializer_list<CString> cells) {
        m_table.KeepWithNext();
        AddRow(cells);
        m_table.ShadeRow();
    }
    // Both complete the last row.
    void AddKlassen(const CBuchung& booking);
    void AddStatus(const CBuchung& booking);

private:
    const std::vector<Klasse> m_klassen;
    const int m_firstKlasse;
    const bool m_hasStatus;
    CB_Tabelle& m_table;
};
