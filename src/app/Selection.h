// What a command is about.
#pragma once

#include "platform/Menu.h"
#include "tree/CTreeEntry.h"
#include "tree/Session.h"

// While a pane with a list has the keys, the entry that is marked there, or none; else the selected one.
CTreeEntry* GetMeant();

template <class... Kinds>
void EnableFor(CCmdUI& state) {
    const CTreeEntry* entry = GetMeant();
    state.Enable(entry && (entry->IsA<Kinds>() || ...));
}

// Only in a command that is enabled for no other kind.
template <class Kind = CTreeEntry>
Kind& GetMeantAs() {
    return static_cast<Kind&>(*GetMeant());
}

// The same with what is being typed in the form, but without the form's last checks. Null when that is refused, or no
// project is open.
CTreeEntry* GetMeantAsTyped();

// Whoever follows the selection does so once more.
void SelectAgain();
