// The commands that every entry has: delete, copy, paste, "New …" and "insert child" for each list, and those of its
// table.
#include "platform/Resources.h"
#include "resources/menus.h"
#include "resources/strings/tree.h"
#include "tree/CTreeDocument.h"
#include "tree/CTreeEntry.h"
#include "tree/Changes.h"
#include "tree/EntryType.h"
#include "tree/Paste.h"

namespace {

struct ListCommand {
    const ChildListInfo* List = nullptr;
    const EntryType* Type = nullptr;
    bool FromClipboard = false;
};

ListCommand FindListCommand(const CTreeEntry& entry, int command) {
    for (auto& list : entry.GetType().GetLists()) {
        if (!list.Stored) continue;
        for (auto& item : list.Kinds) {
            if (item.GetId() == 0 || !entry.CanAcceptChild(*item.GetType())) continue;
            if (command == item.GetId()) return {&list, item.GetType(), false};
            if (command == item.GetPasteId()) return {&list, item.GetType(), true};
        }
    }
    return {};
}

bool IsNewAllowed(const CTreeEntry& entry, const ChildListInfo& list) {
    return entry.IsEditierbar() && !(list.FullAt && list.In(entry).GetCount() == list.FullAt);
}

// The keys copy nothing that the menu would not.
bool OffersCopy(const EntryType& type) {
    if (type.Menu == 0) return true;
    const CMenu menu = LoadMenuResource(type.Menu);
    return std::any_of(menu.Items.begin(), menu.Items.end(), [](auto& item) { return item.Command == Cmd::Copy; });
}

// Only needed where "Paste" would put the clipboard's entry behind this one.
void AddInsertChild(CTreeEntry& entry, CMenu& menu) {
    const PasteItem copied(Clipboard::Current().Get());
    if (FindPastePlace(entry, copied).Parent == &entry) return;
    auto list = FindPastePlace(entry, copied, true).List;
    if (!list) return;
    for (auto& item : list->Kinds) {
        if (item.GetId() == 0 || !copied.Type->IsKindOf(*item.GetType())) continue;
        auto paste =
            std::find_if(menu.Items.begin(), menu.Items.end(), [](auto& i) { return i.Command == Cmd::Paste; });
        menu.Items.insert(paste, MenuItem{item.GetPasteId(), LoadStr(Str::InsertChild), {}});
        return;
    }
}

}  // namespace

CMenu CTreeEntry::BuildContextMenu() {
    // Number 0 is the main menu.
    if (GetType().Menu == 0) return {};
    CMenu menu = LoadMenuResource(GetType().Menu);
    AddInsertChild(*this, menu);
    CleanUpMenu(menu);
    return menu;
}

bool CTreeEntry::OnCommand(int command) {
    if (auto own = GetType().FindCommand(command)) {
        if (!own->IsEnabled || own->IsEnabled(*this)) own->Run(*this);
        return true;
    }
    switch (command) {
        case Cmd::Delete:
            return DeleteWithConfirm(*this), true;
        case Cmd::Copy:
            if (!OffersCopy(GetType())) return false;
            return CopyToClipboard(*this), true;
        case Cmd::Paste:
            return PasteData(*this, Clipboard::Current().Get()), true;
    }
    auto [list, type, fromClipboard] = FindListCommand(*this, command);
    if (!list) return false;
    if (fromClipboard) {
        PasteData(*this, Clipboard::Current().Get(), true);
    } else if (auto document = GetDocument(); document && IsNewAllowed(*this, *list) && document->ValidateViews()) {
        InsertChild(*this, *list, type->Create(), {.Index = list->NewAtEnd ? -1 : 0, .Select = true});
    }
    return true;
}

bool CTreeEntry::OnUpdateCommandUI(CCmdUI& command) {
    if (auto own = GetType().FindCommand(command.m_nID)) {
        command.Enable(!own->IsEnabled || own->IsEnabled(*this));
    } else if (command.m_nID == Cmd::Delete) {
        command.Enable(m_parentArray && IsEditierbar());
    } else if ((command.m_nID == Cmd::Copy && OffersCopy(GetType())) || command.m_nID == Cmd::Paste) {
        command.Enable();
    } else if (auto found = FindListCommand(*this, command.m_nID); found.List) {
        command.Enable(found.FromClipboard ? CanChange() : IsNewAllowed(*this, *found.List));
    } else {
        return false;
    }
    return true;
}
