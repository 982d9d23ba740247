#include "web/WebEntry.h"

#include "resources/menus.h"

static bool IsGeneral(int command) { return command == Cmd::Delete || command == Cmd::Copy || command == Cmd::Paste; }

bool WebEntry::OnCommand(int command) { return !IsGeneral(command) && CTreeEntry::OnCommand(command); }

bool WebEntry::OnUpdateCommandUI(CCmdUI& command) {
    return !IsGeneral(command.m_nID) && CTreeEntry::OnUpdateCommandUI(command);
}

void WebEntry::Serialize(CArchive& archive) {
    // A folder that kept to the version that was read would lose the children that it has got since.
    SetStoreVersion(0);
    CTreeEntry::Serialize(archive);
}
