// What the five kinds of entries of the web interface have in common.
#pragma once

#include "tree/CTreeEntry.h"

class WebEntry : public CTreeEntry {
public:
    // These entries are copied, deleted and pasted by the commands of their own menus, not by the general ones.
    bool OnCommand(int command) override;
    bool OnUpdateCommandUI(CCmdUI& command) override;
    void Serialize(CArchive& archive) override;

    // Properties only: which version is written follows from what the entry holds.
    int CurrentVersion = 0, StoreVersion = 1;
};
