#include "reports/Buchungstabelle.h"

#include "bookings/CBuchung.h"
#include "output/Berichtsrahmen.h"
#include "output/CBericht.h"
#include "util/Strings.h"

Buchungstabelle::Buchungstabelle(CBericht& bericht, std::initializer_list<Column> columns, std::vector<Klasse> klassen,
                                 std::optional<StringId> stateTitle)
    : m_klassen(std::move(klassen)),
      m_firstKlasse(static_cast<int>(columns.size())),
      m_hasStatus(stateTitle),
      m_table(bericht.AddEintrag(
          std::make_unique<CB_Tabelle>(m_firstKlasse + static_cast<int>(m_klassen.size()) + m_hasStatus))) {
    int index = 0;
    for (auto& column : columns) m_table.SetColumn(index++, column.Key, LoadStr(column.Title), column.Align);
    for (auto& klasse : m_klassen) m_table.SetColumn(index++, klasse.Name, klasse.Title, klasse.Align);
    m_table.SetReferences("Nr");
    if (stateTitle) m_table.SetColumn(index, "Status", LoadStr(*stateTitle), CB_Tabelle::RightApart);
}

void Buchungstabelle::AddRow(std::initializer_list<CString> cells) {
    m_table.NewRow();
    for (int column = 0; auto& text : cells) m_table.SetCell(column++, WithApostrophes(text));
}

void Buchungstabelle::AddKlassen(const CBuchung& booking) {
    for (int column = m_firstKlasse; auto& klasse : m_klassen) {
        if (auto value = booking.FindKlassenwert(klasse.Name))
            m_table.SetCell(column, WithApostrophes(TruncateStr(value->Wert, klasse.MaxLength)));
        ++column;
    }
}

void Buchungstabelle::AddStatus(const CBuchung& booking) {
    if (m_hasStatus) m_table.SetCell(m_table.GetColumnCount() - 1, booking.GetProperty("Status"));
}
