#include "import/CImport_Feld.h"

#include "classification/CBuchungsklassifizierung.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "resources/strings/import.h"

// clang-format off
const EntryType CZusatzspalte::Type = Describe<CZusatzspalte>("Zusatzspalte")
    .field("Spaltenname in Textdatei", &CZusatzspalte::Spaltenname_in_Textdatei)
    .field("Spalte in Textdatei", &CZusatzspalte::Spalte_in_Textdatei).notInTexts()
    .field("Prefix", &CZusatzspalte::Prefix)
    .record(1, "Spaltenname_in_Textdatei, Spalte_in_Textdatei, Prefix")
    .menu(Menu::Zusatzspalte);

const EntryType CImport_Feld::Type = Describe<CImport_Feld>("Import_Feld")
    .displayName("Import-Feld")
    .field("Importname", &CImport_Feld::Importname)
    .field("Spaltenname in Textdatei", &CImport_Feld::Spaltenname_in_Textdatei)
    .field("Spalte in Textdatei", &CImport_Feld::Spalte_in_Textdatei).notInTexts()
    .children("Importfeldergänzung", &CImport_Feld::Importfelderganzungen)
        .takes<CNummernkreis>(Cmd::ImportFieldNewNumberRange)
        .takes<CSuchtext>(Cmd::ImportFieldNewSearchText)
        .takes<CVorzeichen>(Cmd::ImportFieldNewSign)
    .children("Zusatzspalte", &CImport_Feld::Zusatzspalten).newCommand(Cmd::ImportFieldNewExtraColumn)
    .noNoteInRecord()
    .record(1, "Importname, Spaltenname_in_Textdatei, Spalte_in_Textdatei")
    .record(2, "note, Importname, Spaltenname_in_Textdatei, Spalte_in_Textdatei")
    .record(3).like(2)
    .record(4).like(2)
    .record(5).like(2).add("Importfelderganzung")
    .record(6).like(5).add("Zusatzspalte")
    .onSpider([](CImport_Feld& f, CspKlasseBezeichnungChanged& c) { BenenneFeldUm(f, f.Importname, c); })
    .menu(Menu::Import_Feld);
// clang-format on

CString CZusatzspalte::GetCaption() const { return LoadStr(Str::ExtraColumnTitle); }

CString CZusatzspalte::GetWert(const Importzeile& row) const {
    return Spalte_in_Textdatei < 1 ? CString() : Prefix + GetSpalte(row, Spalte_in_Textdatei);
}

int CImport_Feld::GetImage() const { return HasSource() ? Img::Import_Feld::Assigned : Img::Import_Feld::NotAssigned; }

CString CImport_Feld::GetWert(const Importzeile& row) const {
    CString value;
    if (HasSpalte())
        value = GetSpalte(row, Spalte_in_Textdatei);
    else
        for (auto& rule : Importfelderganzungen)
            if (value = rule.GetImportValue(row); !value.empty()) break;
    for (auto& extra : Zusatzspalten) {
        const CString part = extra.GetWert(row);
        if (part.empty()) continue;
        if (HasSpalte() || !value.empty()) value += "\r\n";
        value += part;
    }
    return value;
}
