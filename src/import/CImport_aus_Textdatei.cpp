#include "import/CImport_aus_Textdatei.h"

#include "bookings/CBuchung.h"
#include "export/CExport.h"
#include "import/Importziel.h"
#include "resources/menus.h"
#include "resources/strings/text_files.h"
#include "resources/strings/wording.h"
#include "tree/Changes.h"
#include "util/Paths.h"
#include "util/Strings.h"

namespace {

using Definition = CImport_aus_Textdatei;

constexpr std::pair<StringId, char> Separators[] = {
    {Str::SeparatorSemicolon, ';'}, {Str::SeparatorTab, '\t'}, {Str::SeparatorComma, ','}};

void AnswerDateiInfo(Definition& import, CDateiInfo& info) {
    info.Dateiname = import.Dateiname;
    for (auto [name, character] : Separators)
        if (import.Trennzeichen == LoadStr(name)) info.Trennzeichen = character;
    auto writes = [&](const CExport& definition) {
        return !definition.Textfelder_mit_Anfuhrungsstrichen && definition.GetSeparator() == info.Trennzeichen &&
               !import.Dateiname.empty() && definition.GetAction().File == import.GetOutsideAction().File;
    };
    ForEachTreeEntry(import.GetRoot(), [&](CTreeEntry& entry) {
        if (auto definition = entry.As<CExport>(); definition && writes(*definition))
            info.Spalten = static_cast<int>(std::ranges::count_if(definition->Felder, &CExport_Feld::exportieren));
        return !entry.IsA<CBuchung>();
    });
}

}  // namespace

// clang-format off
const EntryType Definition::Type = Describe<Definition>("Import_aus_Textdatei")
    .displayName("Import aus Textdatei")
    .field("Dateiname", &Definition::Dateiname)
    .field("Trennzeichen", &Definition::Trennzeichen)
    .field("Textdatei enthält eine Kopfzeile", &Definition::Textdatei_enthalt_eine_Kopfzeile)
    .field("immer beim Öffnen des Projektes importieren", &Definition::immer_beim_Offnen_des_Projektes_importieren)
    .field("Programm vor Import starten", &Definition::Programm_vor_Import_starten)
    .field("Programm", &Definition::Programm).onlyWith("Programm vor Import starten")
    .field("Warten nach Programmausführung", &Definition::Warten_nach_Programmausfuhrung)
        .onlyWith("Programm vor Import starten")
    .field("Datei nach Import löschen", &Definition::Datei_nach_Import_loschen)
    .field("Oben einfügen", &Definition::Oben_einfugen)
    .children("Import-Feld", &Definition::Felder).newCommand(Cmd::ImportNewField)
    .noNoteInRecord()
    .record(1, "Dateiname, Trennzeichen, Textdatei_enthalt_eine_Kopfzeile, Import_Feld")
    .record(2).like(1).insertBehind("Textdatei_enthalt_eine_Kopfzeile", "immer_beim_Offnen_des_Projektes_importieren")
    .record(3).like(2).insertBehind("immer_beim_Offnen_des_Projektes_importieren",
                                    "Programm_vor_Import_starten, Programm, Warten_nach_Programmausfuhrung")
    .record(4).like(3).replace("Dateiname", "note, Dateiname")
    .record(5).like(4).remove("Import_Feld")
    .record(6).like(4)
    .record(7).like(6).insertBehind("Warten_nach_Programmausfuhrung", "Datei_nach_Import_loschen")
    .record(8).like(7).insertBehind("Datei_nach_Import_loschen", "Oben_einfugen")
    .command(Cmd::AddStandardFields, &Definition::AddStandardImportFelder)
    .onToTop(AnswerDateiInfo)
    .menu(Menu::Import_aus_Textdatei);
// clang-format on

Definition::CImport_aus_Textdatei() : Trennzeichen(LoadStr(Str::SeparatorSemicolon)) {}

CString Definition::GetCaption() const { return FormatStr(LoadStr(Str::ImportCaption), Dateiname); }

std::vector<CString> Definition::GetTrennzeichenNamen() {
    std::vector<CString> names;
    for (auto [name, character] : Separators) names.push_back(LoadStr(name));
    return names;
}

OutsideAction Definition::GetOutsideAction() const {
    return {Datei_nach_Import_loschen ? OutsideAction::ReadsAndDeletes : OutsideAction::Reads,
            Dateiname.empty() ? CString() : FromRealPath(std::filesystem::absolute(ToRealPath(Dateiname))),
            Programm_vor_Import_starten ? Programm : CString()};
}

void Definition::AddStandardImportFelder() {
    std::vector<std::unique_ptr<CTreeEntry>> fields;
    for (const CString& name : Ask<CImport_AddImportfield>(*this).Importnamen) {
        auto field = std::make_unique<CImport_Feld>();
        field->Importname = name;
        fields.push_back(std::move(field));
    }
    InsertChildren(*this, *Type.GetListFor(CImport_Feld::Type), std::move(fields), {.Index = -1});
}

void Definition::OnInserted() {
    if (Felder.IsEmpty()) AddStandardImportFelder();
}
