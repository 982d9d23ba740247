// The text of one run of an export, line by line. Columns, conditions and names are looked up once, not for each row.
#pragma once

#include "export/CExport.h"
#include "platform/UserInterface.h"

class Exporttabelle {
public:
    // Begins with the header, where the definition has one. "Cancel" in the window stops by a CUserException.
    Exporttabelle(const CExport& definition, Progress& progress);

    // The rows will be entries of the same kind as `sample`.
    void Prepare(const CTreeEntry& sample);
    // Whether the entry meets all conditions of all columns.
    bool Passes(const CTreeEntry& entry) const;
    void WriteRow(const CTreeEntry& entry);

    const std::string& GetText() const { return m_text; }
    int CountRows() const { return m_rows; }

private:
    struct Column {
        const CExport_Feld* Feld;
        PropertyReader Read;
    };
    struct Condition {
        PropertyReader Read;
        CBedingung::Test Holds;
    };
    template <class F>
    void WriteLine(F getCell);

    const CExport& m_definition;
    Progress& m_progress;
    const char m_separator;
    std::vector<Column> m_columns;
    std::vector<Condition> m_conditions;
    std::string m_text;
    int m_rows = 0;
};
