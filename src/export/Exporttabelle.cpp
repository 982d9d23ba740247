#include "export/Exporttabelle.h"

#include "platform/Exceptions.h"

template <class F>
void Exporttabelle::WriteLine(F getCell) {
    for (auto& column : m_columns) {
        if (&column != &m_columns.front()) m_text += m_separator;
        CString cell = getCell(column);
        if (!m_definition.Textfelder_mit_Anfuhrungsstrichen) {
            m_text += cell;
            continue;
        }
        // A quote that is not doubled would end the cell, and shift all that follow.
        cell.Replace("\"", "\"\"");
        m_text.append(1, '"').append(cell).append(1, '"');
    }
    m_text += "\r\n";
}

Exporttabelle::Exporttabelle(const CExport& definition, Progress& progress)
    : m_definition(definition), m_progress(progress), m_separator(definition.GetSeparator()) {
    for (auto& field : definition.Felder)
        if (field.exportieren) m_columns.push_back({&field, {}});
    if (definition.Kopfzeile_erstellen) WriteLine([](const Column& column) { return column.Feld->GetHeading(); });
}

void Exporttabelle::Prepare(const CTreeEntry& sample) {
    for (auto& column : m_columns) column.Read = sample.GetPropertyReader(column.Feld->Feldname);
    for (auto& field : m_definition.Felder)
        for (auto& condition : field.Bedingungen)
            if (auto test = condition.MakeTest())
                m_conditions.push_back({sample.GetPropertyReader(field.Feldname), std::move(test)});
}

bool Exporttabelle::Passes(const CTreeEntry& entry) const {
    return std::ranges::all_of(m_conditions, [&](auto& condition) { return condition.Holds(condition.Read(entry)); });
}

void Exporttabelle::WriteRow(const CTreeEntry& entry) {
    WriteLine([&](const Column& column) {
        const CString value = column.Read(entry);
        return m_definition.Textfelder_mit_Anfuhrungsstrichen ? column.Feld->MakeCell(value)
                                                              : column.Feld->MakeUnquotedCell(value, m_separator);
    });
    ++m_rows;
    m_progress.StepIt();
    if (m_progress.IsCancelled()) throw CUserException();
}
