#pragma once

#include "tree/CTreeEntry.h"

// Whether the entry's menu would show the command as enabled.
inline bool IsEnabled(CTreeEntry& entry, int command) {
    CCmdUI state(command);
    return entry.OnUpdateCommandUI(state) && state.IsEnabled();
}
