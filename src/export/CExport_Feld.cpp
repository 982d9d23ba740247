#include "export/CExport_Feld.h"

#include "classification/CBuchungsklassifizierung.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "tree/Changes.h"

// clang-format off
const EntryType CExport_Feld::Type = Describe<CExport_Feld>("Export_Feld")
    .displayName("Export-Feld")
    .field("Feldname", &CExport_Feld::Feldname)
    .field("Exportname", &CExport_Feld::Exportname)
    .field("exportieren", &CExport_Feld::exportieren)
    .field("Zeichenanzahl begrenzen", &CExport_Feld::Zeichenanzahl_begrenzen)
    .field("Anzahl Zeichen", &CExport_Feld::Anzahl_Zeichen).notInTexts()
    .field("Exportinhalt vorgeben", &CExport_Feld::Exportinhalt_vorgeben)
    .field("Exporttext", &CExport_Feld::Exporttext).onlyWith("Exportinhalt vorgeben")
    .children("Bedingung", &CExport_Feld::Bedingungen).newCommand(Cmd::ExportFieldNewCondition)
    .children("Export Textaustausch", &CExport_Feld::Textaustausche).newCommand(Cmd::ExportFieldNewReplacement)
    .noNoteInRecord()
    .record(1, "Feldname, Exportname")
    .record(2).like(1).add("Bedingung")
    .record(3).like(1).add("exportieren, Bedingung")
    .record(4, "note, Feldname, Exportname, exportieren, Bedingung")
    .record(5).like(4).remove("Bedingung")
    .record(6).like(4)
    .record(7).like(4).insertBehind("exportieren", "Zeichenanzahl_begrenzen, Anzahl_Zeichen")
    .record(8).like(7).insertBehind("Anzahl_Zeichen", "Exportinhalt_vorgeben, Exporttext").add("Export_Textaustausch")
    .onSpider([](CExport_Feld& f, CspKlasseBezeichnungChanged& c) { BenenneFeldUm(f, f.Feldname, c); })
    .menu(Menu::Export_Feld);
// clang-format on

int CExport_Feld::GetImage() const { return exportieren ? Img::Export_Feld::Exported : Img::Export_Feld::NotExported; }

bool CExport_Feld::OnDoubleClick() {
    ChangeEntry(*this, [&] { exportieren = !exportieren; });
    return false;
}

CString CExport_Feld::MakeCell(CString value) const {
    if (Exportinhalt_vorgeben) {
        value = Exporttext;
    } else {
        value.Remove('\r');
        value.Replace("\n", "\\n ");
        if (Zeichenanzahl_begrenzen && value.GetLength() > Anzahl_Zeichen) value.resize(std::max(Anzahl_Zeichen, 0));
    }
    for (auto& rule : Textaustausche) value.Replace(rule.suchen_nach, rule.ersetzen_mit);
    return value;
}

CString CExport_Feld::MakeUnquotedCell(const CString& value, char separator) const {
    CString cell = MakeCell(value);
    // A point in the place of a comma keeps an amount a number.
    std::ranges::replace(cell, separator, separator == ',' ? '.' : ' ');
    return cell;
}
