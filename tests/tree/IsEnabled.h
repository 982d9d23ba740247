#pragma once

#include "tree/CTreeEntry.h"

// As its menu would show the command.
inline bool IsEnabled(CTreeEntry& entry, int command) {
    CCmdUI state(command);
    return entry.OnUpdateCommandUI(state) && state.IsEnabled();
}
