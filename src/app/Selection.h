// The entry that a command is for.
#pragma once

#include "platform/Menu.h"
#include "tree/CTreeEntry.h"
#include "tree/Session.h"

// While a pane with a list has the focus, the entry that is marked there, or none; else the selected entry.
CTreeEntry* GetMeant();

template <class... Kinds>
void EnableFor(CCmdUI& state) {
    const CTreeEntry* entry = GetMeant();
    state.Enable(entry && (entry->IsA<Kinds>() || ...));
}

// Call it only in a command that is enabled for no other kind.
template <class Kind = CTreeEntry>
Kind& GetMeantAs() {
    return static_cast<Kind&>(*GetMeant());
}

// Like GetMeant, with what is being typed in the form but without the form's last checks. Null when the input is
// refused, or no project is open.
CTreeEntry* GetMeantAsTyped();

// Tells all that follows the selection about the selected entry once more.
void SelectAgain();
