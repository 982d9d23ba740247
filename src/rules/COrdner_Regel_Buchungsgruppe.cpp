#include "rules/COrdner_Regel_Buchungsgruppe.h"

#include "resources/menus.h"
#include "resources/strings/group_rules.h"

using Ordner = COrdner_Regel_Buchungsgruppe;

// clang-format off
const EntryType Ordner::Type = Describe<Ordner>("Ordner_Regel_Buchungsgruppe")
    .displayName("Ordner Regel Buchungsgruppe")
    .children("Eingeschränkter Datumsbereich", &Ordner::DatumsbereichRegeln).newCommand(Cmd::GroupRulesNewDateRange)
    .children("Soll-/Habenkonto übernehmen", &Ordner::UbernahmeRegeln).newCommand(Cmd::GroupRulesNewTakeAccounts)
    .children("Konto ausschließen", &Ordner::AusschlussRegeln).newCommand(Cmd::GroupRulesNewExcludeAccount)
    .record(1, "Soll__Habenkonto_ubernehmen")
    .record(2).like(1).add("Eingeschrankter_Datumsbereich")
    .record(3, "Eingeschrankter_Datumsbereich, Soll__Habenkonto_ubernehmen, Konto_ausschliesen")
    .menu(Menu::Ordner_Regel_Buchungsgruppe);
// clang-format on

CString Ordner::GetCaption() const { return LoadStr(Str::GroupRulesFolder); }
