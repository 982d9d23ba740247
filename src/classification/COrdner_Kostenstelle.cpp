#include "classification/COrdner_Kostenstelle.h"

#include "platform/Resources.h"
#include "resources/menus.h"
#include "resources/strings/classification.h"

// clang-format off
const EntryType COrdner_Kostenstelle::Type = Describe<COrdner_Kostenstelle>("Ordner_Kostenstelle")
    .displayName("Ordner Kostenstelle")
    .children("Kostenstelle", &COrdner_Kostenstelle::Kostenstellen)
        .sortedBy([](const CKostenstelle& k) { return k.ID; })
    .children("Export", &COrdner_Kostenstelle::Exporte)
    .children("Import aus Textdatei", &COrdner_Kostenstelle::Importe)
    .record(1, "Kostenstelle")
    .record(2).like(1).add("Export")
    .record(3).like(2).add("Import_aus_Textdatei")
    .menu(Menu::Ordner_Kostenstelle);
// clang-format on

CString COrdner_Kostenstelle::GetCaption() const { return LoadStr(Str::CostCentreFolder); }

bool COrdner_Kostenstelle::OnCommand(int command) { return command != Cmd::Paste && CTreeEntry::OnCommand(command); }

bool COrdner_Kostenstelle::OnUpdateCommandUI(CCmdUI& command) {
    return command.m_nID != Cmd::Paste && CTreeEntry::OnUpdateCommandUI(command);
}
