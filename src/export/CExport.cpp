#include "export/CExport.h"

#include "export/Exportquellen.h"
#include "platform/Resources.h"
#include "resources/menus.h"
#include "resources/strings/text_files.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Paths.h"

static void RunFromMenu(CExport& definition) {
    if (!definition.GetDocument()->CommitViews()) return;
    definition.Permit();
    definition.RunExport(true);
}

static void AddStandardFelder(CExport& definition) {
    InsertChildren(definition, *CExport::Type.GetListFor(CExport_Feld::Type),
                   Ask<CExport_AddExportfield>(definition).Felder, {.Index = -1});
}

// clang-format off
const EntryType CExport::Type = Describe<CExport>("Export")
    .field("Dateiname", &CExport::Dateiname)
    .field("Trennzeichen", &CExport::Trennzeichen)
    .field("Kopfzeile erstellen", &CExport::Kopfzeile_erstellen)
    .field("bei jedem Speichern des Projektes exportieren", &CExport::bei_jedem_Speichern_des_Projektes_exportieren)
    .field("Textfelder mit Anführungsstrichen", &CExport::Textfelder_mit_Anfuhrungsstrichen)
    .field("Programm nach Export starten", &CExport::Programm_nach_Export_starten)
    .field("Programm", &CExport::Programm).onlyWith("Programm nach Export starten")
    .field("Warten nach Programmausführung", &CExport::Warten_nach_Programmausfuhrung)
        .onlyWith("Programm nach Export starten")
    .field("Extra1", &CExport::Extra1)
    .field("Extra2", &CExport::Extra2)
    .field("Extra3", &CExport::Extra3)
    .children("Export-Feld", &CExport::Felder).newCommand(Cmd::ExportNewField)
    .noNoteInRecord()
    .record(1, "Dateiname, Trennzeichen, Kopfzeile_erstellen, Export_Feld")
    .record(2).like(1).insertBehind("Kopfzeile_erstellen", "bei_jedem_Speichern_des_Projektes_exportieren")
    .record(3).like(2).insertBehind("bei_jedem_Speichern_des_Projektes_exportieren",
        "Programm_nach_Export_starten, Programm, Warten_nach_Programmausfuhrung")
    .record(4).like(3).insertBehind("bei_jedem_Speichern_des_Projektes_exportieren",
        "Textfelder_mit_Anfuhrungsstrichen")
    .record(5).like(4).replace("Dateiname", "note, Dateiname")
    .record(6).like(5).remove("Export_Feld")
    .record(7).like(5)
    .record(8).like(5).insertBehind("Warten_nach_Programmausfuhrung", "Extra1, Extra2, Extra3")
    .command(Cmd::AddStandardFields, AddStandardFelder)
    .command(Cmd::ExportRun, RunFromMenu)
    .menu(Menu::Export);
// clang-format on

CExport::CExport() : Trennzeichen(LoadStr(Str::SeparatorSemicolon)) {}

char CExport::GetSeparator() const {
    if (Trennzeichen == LoadStr(Str::SeparatorSemicolon)) return ';';
    return Trennzeichen == LoadStr(Str::SeparatorComma) ? ',' : '\t';
}

OutsideAction CExport::GetAction() const {
    return {OutsideAction::Writes,
            Dateiname.empty() ? CString() : FromRealPath(std::filesystem::absolute(ToNewPath(Dateiname))),
            Programm_nach_Export_starten ? Programm : CString()};
}

void CExport::Permit() const {
    if (auto document = GetDocument(); document && !Dateiname.empty()) document->GetPermissions().Grant(GetAction());
}

void CExport::OnInserted() {
    if (Felder.IsEmpty()) AddStandardFelder(*this);
}

// Where split parts can be rows of their own, a new definition makes them so; a pasted one stays as it is.
void CExport::OnCreated() {
    if (!m_copy && !Ask<CGetExportExtraoption>(*this).Captions[0].empty()) Extra1 = true;
}
