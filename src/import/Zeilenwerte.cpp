#include "import/Zeilenwerte.h"

#include <set>

#include "bookings/CBuchung.h"
#include "platform/Regional.h"
#include "platform/Resources.h"
#include "tree/CTreeDocument.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

// The table's own name for a property that may be named in the language in force.
CString GetPropertyName(const EntryType& kind, const CString& name) {
    if (kind.FindRule(name) || kind.FindProperty(name)) return name;
    for (auto& [resource, property] : kind.Aliases)
        if (!name.empty() && LoadStr(resource) == name) return property;
    return name;
}

// Whether "\n" in the text means a line break. In a path it may begin a folder "november".
bool HasLines(const CString& property) { return property == "Buchungstext" || property == "Kommentar"; }

CString WithSlashes(CString date) {
    date.Replace("-", "/");
    return date;
}

// True for "31/12/2026", but not for "2026/12/31". A year of two digits, as in "31/12/26", is sought at the end only
// where the user's dates don't begin with it.
bool IsSlashed(const CString& date) {
    return CountFields(date, '/') == 3 && StrToInt(date) <= 31 &&
           (StrToInt(GetField(date, '/', 2)) > 31 || !GetRegionalSettings().ShortDate.starts_with("%Y"));
}

// "Fu#ball" for "Fußball": what comes back from a spreadsheet that has read the export as UTF-8.
CString WithLostLetters(CString cell) {
    for (char& letter : cell)
        if (letter & 0x80) letter = '#';
    return cell;
}

bool ChangesText(const CExport_Feld& column) {
    return column.Zeichenanzahl_begrenzen || column.Exportinhalt_vorgeben || !column.Textaustausche.IsEmpty();
}

}  // namespace

CString WithoutZeros(const CString& number) {
    if (number.empty() || number.find_first_not_of("0123456789") != CString::npos) return number;
    return number.substr(std::min(number.find_first_not_of('0'), number.size() - 1));
}

Zeilenwerte::Zeilenwerte(const CImport_aus_Textdatei& definition, const Importziel& target)
    : m_separator(Ask<CDateiInfo>(definition).Trennzeichen) {
    // The file may come from a copy of this project, where a column of the export cuts its texts.
    m_cut.Zeichenanzahl_begrenzen = true;
    const auto sample = target.Kind.Create();
    for (auto& field : definition.Felder) {
        if (!field.HasSource()) continue;
        const CString& name = field.Importname;
        m_values.push_back({field,
                            GetPropertyName(target.Kind, name),
                            target.FindSetter(name),
                            sample->GetPropertyReader(name),
                            {&m_plain, &m_cut},
                            {},
                            {}});
    }
    ForEachTreeEntry(definition.GetDocument()->GetRootEntry(), [&](CTreeEntry& entry) {
        if (auto column = entry.As<CExport_Feld>(); column && ChangesText(*column))
            for (auto& value : m_values)
                if (GetPropertyName(target.Kind, column->Feldname) == value.Property) value.Spalten.push_back(column);
        return !entry.IsA<CBuchung>();
    });
}

void Zeilenwerte::LearnDates(const Importzeile& first, Importdatei rest) {
    const auto date = std::ranges::find(m_values, "Datum", &Wert::Property);
    if (date == m_values.end() || !date->Feld.HasSpalte()) return;
    const auto column = static_cast<size_t>(date->Feld.Spalte_in_Textdatei) - 1;
    Importzeile row = first;
    do {
        if (column >= row.size() || StrToInt(row[column]) == 0) continue;  // no date, or a heading
        const CString cell = WithSlashes(row[column]);
        if (!IsSlashed(cell)) continue;
        const int a = StrToInt(GetField(cell, '/', 0)), b = StrToInt(GetField(cell, '/', 1));
        if (a > 12) m_dates = DayFirst;
        if (b > 12) m_dates = MonthFirst;
    } while (m_dates == UsersOrder && rest.Read(row) == Importdatei::Row);
}

void Zeilenwerte::LearnAmounts(const Importzeile& first, Importdatei rest) {
    const auto amount = std::ranges::find(m_values, "Betrag", &Wert::Property);
    if (amount == m_values.end()) return;
    std::vector<int> columns = {amount->Feld.Spalte_in_Textdatei};
    for (auto& rule : amount->Feld.Importfelderganzungen)
        if (auto sign = rule.As<CVorzeichen>()) columns.push_back(sign->Spalte_in_Textdatei);
    Importzeile row = first;
    do {
        for (int column : columns)
            if (!m_decimal && column >= 1 && column <= std::ssize(row)) m_decimal = FindDecimal(row[column - 1]);
    } while (!m_decimal && rest.Read(row) == Importdatei::Row);
}

void Zeilenwerte::Compute(const Importzeile& row) {
    for (auto& value : m_values) {
        value.Text.reset();
        if (value.Feld.Spalte_in_Textdatei > std::ssize(row)) continue;
        value.Zelle = value.Feld.GetWert(row);
        value.Text = value.Zelle;
        if (m_decimal && value.Property == "Betrag") {
            Importzeile clear = row;
            for (auto& cell : clear) MakeClear(cell, m_decimal);
            value.Text = value.Feld.GetWert(clear);
        }
        if (!value.Feld.HasSpalte())
            for (auto& rule : value.Feld.Importfelderganzungen)
                if (value.Zelle.empty()) value.Zelle = rule.GetUnreadable(row);
        // With points, such a date is read with the day first, whatever the settings.
        if (m_dates != UsersOrder && value.Property == "Datum" && IsSlashed(WithSlashes(value.Zelle))) {
            const auto part = [&](int index) { return GetField(WithSlashes(value.Zelle), '/', index); };
            value.Text = part(m_dates == MonthFirst) + "." + part(m_dates == DayFirst) + "." + part(2);
        }
        // An export puts a blank behind each line break.
        if (HasLines(value.Property))
            for (auto lineBreak : {"\\n ", "\\n"}) value.Text->Replace(lineBreak, "\r\n");
    }
}

void Zeilenwerte::Wert::WriteTo(CTreeEntry& entry) const {
    if (Set)
        Set(&entry, *Text);
    else
        entry.SetProperty(Feld.Importname, *Text);
}

void Zeilenwerte::WriteTo(CTreeEntry& entry) const {
    for (auto& value : m_values)
        if (value.Text) value.WriteTo(entry);
}

bool Zeilenwerte::Wert::IsReadableIn(const CBuchung& filled) const {
    if (Property == "Datum") return filled.Datum.IsValid();
    const bool isNumber = Property == "Betrag" || Property.ends_with(" Split Prozent");
    return !isNumber || Zelle.Trimmed().empty() || ParseBetrag(*Text);
}

std::vector<const Zeilenwerte::Wert*> Zeilenwerte::FindUnreadable(const CBuchung& filled) const {
    std::vector<const Wert*> unreadable;
    for (auto& value : m_values)
        if (value.Text && !value.IsReadableIn(filled)) unreadable.push_back(&value);
    return unreadable;
}

std::vector<const Zeilenwerte::Wert*> Zeilenwerte::FindEdited(const CTreeEntry& entry) const {
    std::vector<const Wert*> edited;
    for (auto& value : m_values)
        if (value.Text && value.Feld.HasSpalte() && !IsExported(value, entry)) edited.push_back(&value);
    return edited;
}

std::vector<CString> Zeilenwerte::GetAccountsBySign() const {
    std::vector<CString> texts;
    std::set<CString> in, out;  // at debit for positive values, and at credit for negative ones
    for (auto& value : m_values) {
        const bool isDebit = value.Property == "Soll Kontonummer";
        if (!isDebit && value.Property != "Haben Kontonummer") continue;
        std::set<CString> ofSide;
        for (auto& rule : value.Feld.Importfelderganzungen)
            if (auto sign = rule.As<CVorzeichen>()) {
                ofSide.insert({sign->Groesser.Wert, sign->Kleiner.Wert});
                isDebit ? in.insert(sign->Groesser.Wert) : out.insert(sign->Kleiner.Wert);
            }
        texts.insert(texts.end(), ofSide.begin(), ofSide.end());
    }
    std::ranges::set_intersection(in, out, std::back_inserter(texts));
    return texts;
}

bool Zeilenwerte::IsExported(const Wert& value, const CTreeEntry& entry) const {
    const CString now = value.Read(entry);
    const auto isCell = [&](const CString& cell) {
        return cell == value.Zelle || WithLostLetters(cell) == value.Zelle;
    };
    const auto writes = [&](const CExport_Feld* column) {
        if (isCell(column->MakeCell(now))) return true;
        const CString unquoted = column->MakeUnquotedCell(now, m_separator);
        return isCell(unquoted) || isCell(Importdatei::ReadCell(unquoted));
    };
    if (std::ranges::any_of(value.Spalten, writes)) return true;
    // A spreadsheet drops zeros before a number, and writes "1080" for "1080,00".
    if (WithoutZeros(now) == value.Zelle) return true;
    const auto sample = entry.GetType().Create();
    value.WriteTo(*sample);
    const CString read = value.Read(*sample);
    return !read.empty() && read == now;
}
