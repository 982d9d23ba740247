// For the frame's commands that work on the selected entry.
#pragma once

#include "platform/Menu.h"
#include "tree/CTreeEntry.h"
#include "tree/Session.h"

template <class... Kinds>
void EnableFor(CCmdUI& state) {
    state.Enable(g_Session.SelectedEntry && (g_Session.SelectedEntry->IsA<Kinds>() || ...));
}

// Only in a command that is enabled for no other kind.
template <class Kind = CTreeEntry>
Kind& GetSelected() {
    return static_cast<Kind&>(*g_Session.SelectedEntry);
}

// With what is being typed in its form, but without the form's last checks. Null when that is refused, or no project is
// open.
CTreeEntry* GetSelectedAsTyped();

// Whoever follows the selection does so once more.
void SelectAgain();
