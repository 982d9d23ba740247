#include "import/CImportfelderganzung.h"

#include "import/CImport_Feld.h"
#include "resources/menus.h"
#include "tree/Changes.h"
#include "util/Numbers.h"
#include "util/Scanner.h"
#include "util/Strings.h"

namespace {

template <class Regel>
Describe<Regel, CImportfelderganzung> DescribeRegel(const CString& name) {
    Describe<Regel, CImportfelderganzung> table(name);
    table.field("Bezeichnung", &Regel::Bezeichnung);
    table.field("Spaltenname in Textdatei", &Regel::Spaltenname_in_Textdatei);
    table.field("Spalte in Textdatei", &Regel::Spalte_in_Textdatei).notInTexts();
    return table;
}

const CString RecordStart = "base, note again, Bezeichnung, Spaltenname_in_Textdatei, Spalte_in_Textdatei";

}  // namespace

// clang-format off
const EntryType CImportfelderganzung::Type = Describe<CImportfelderganzung>("Importfelderganzung")
    .displayName("Importfeldergänzung")
    .record(1);

const EntryType CVorzeichen::Type = DescribeRegel<CVorzeichen>("Vorzeichen")
    // Two names end in a blank, which tells them from their twins.
    .fieldAt("fester Wert ", [](CVorzeichen& v) -> auto& { return v.Groesser.fester_Wert; })
    .fieldAt("Groesserwert", [](CVorzeichen& v) -> auto& { return v.Groesser.Wert; }).onlyWith("fester Wert ")
    .fieldAt("Betrag ", [](CVorzeichen& v) -> auto& { return v.Groesser.Betrag; })
    .fieldAt("fester Wert", [](CVorzeichen& v) -> auto& { return v.Kleiner.fester_Wert; })
    .fieldAt("Kleinerwert", [](CVorzeichen& v) -> auto& { return v.Kleiner.Wert; }).onlyWith("fester Wert")
    .fieldAt("Betrag", [](CVorzeichen& v) -> auto& { return v.Kleiner.Betrag; })
    .record(1, RecordStart).add("fester_Wert_, Groesserwert, Betrag_, fester_Wert, Kleinerwert, Betrag")
    .menu(Menu::Vorzeichen);

const EntryType CSuchtext::Type = DescribeRegel<CSuchtext>("Suchtext")
    .field("Suchtext_", &CSuchtext::Suchtext_)
    .field("gesuchten Text übernehmen", &CSuchtext::gesuchten_Text_ubernehmen)
    .field("anderen Text übernehmen", &CSuchtext::anderen_Text_ubernehmen)
    .field("Wert", &CSuchtext::Wert).onlyWith("anderen Text übernehmen")
    .field("Alternativtext", &CSuchtext::Alternativtext)
    .record(1, RecordStart).add("Suchtext_, gesuchten_Text_ubernehmen, anderen_Text_ubernehmen, Wert, Alternativtext")
    .menu(Menu::Suchtext);

const EntryType CNummernkreis::Type = DescribeRegel<CNummernkreis>("Nummernkreis")
    .field("min-Nummer", &CNummernkreis::min_Nummer).notInTexts()
    .field("max-Nummer", &CNummernkreis::max_Nummer).notInTexts()
    .field("Nummer übernehmen", &CNummernkreis::Nummer_ubernehmen)
    .field("Text übernehmen", &CNummernkreis::Text_ubernehmen)
    .field("Wert", &CNummernkreis::Wert).onlyWith("Text übernehmen")
    .field("Alternativtext", &CNummernkreis::Alternativtext)
    .record(1, RecordStart).add("min_Nummer, max_Nummer, Nummer_ubernehmen, Text_ubernehmen, Wert, Alternativtext")
    .menu(Menu::Nummernkreis);
// clang-format on

void Spaltenregel::OnCreated() {
    auto field = GetParent() ? GetParent()->As<CImport_Feld>() : nullptr;
    if (!field || !field->HasSpalte() || Spalte_in_Textdatei >= 1) return;
    Spaltenname_in_Textdatei = field->Spaltenname_in_Textdatei;
    Spalte_in_Textdatei = field->Spalte_in_Textdatei;
    ChangeEntry(*field, [&] { field->Spaltenname_in_Textdatei.clear(), field->Spalte_in_Textdatei = 0; });
}

CString CVorzeichen::GetImportValue(const Importzeile& row) const {
    if (Spalte_in_Textdatei < 1) return {};
    const auto amount = ParseBetrag(GetSpalte(row, Spalte_in_Textdatei), true);
    if (!amount) return {};
    const Fall& fall = *amount >= 0 ? Groesser : Kleiner;
    if (fall.fester_Wert) return fall.Wert;
    return fall.Betrag ? DoubleStr({}, 4, std::abs(*amount)) : CString();
}

CString CVorzeichen::GetUnreadable(const Importzeile& row) const {
    if (Spalte_in_Textdatei < 1) return {};
    const CString& cell = GetSpalte(row, Spalte_in_Textdatei);
    return ParseBetrag(cell, true) ? CString() : cell.Trimmed();
}

CString CSuchtext::GetImportValue(const Importzeile& row) const {
    if (Spalte_in_Textdatei < 1 || !GetSpalte(row, Spalte_in_Textdatei).Contains(Suchtext_)) return Alternativtext;
    return gesuchten_Text_ubernehmen ? Suchtext_ : anderen_Text_ubernehmen ? Wert : Alternativtext;
}

CString CNummernkreis::GetImportValue(const Importzeile& row) const {
    if (Spalte_in_Textdatei < 1) return Alternativtext;
    CScanner words(GetSpalte(row, Spalte_in_Textdatei));
    for (CString word = words.GetWord(); !word.empty(); word = words.GetWord()) {
        // "RE815" and "-815" are 815 too.
        word.erase(0, word.find_first_of("0123456789+.,"));
        if (!IsNumber(word)) continue;
        const int number = StrToInt(word);
        if (number < min_Nummer || number > max_Nummer) continue;
        if (Nummer_ubernehmen) return IntStr(number);
        if (Text_ubernehmen) return Wert;
    }
    return Alternativtext;
}
