// The folder of the booking batches, the newest first. The first batch of a project's first folder is the current one.
#pragma once

#include "groups/CBuchungsstapel.h"

class COrdner_Buchungsstapel : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    ChildList<CTreeEntry> Buchungsstapel;  // and further folders, in files that have them

    // Starts a new batch and selects it, if the user agrees to lock the bookings of the current one. While the current
    // batch has faulty bookings, it says so and selects the first of them.
    void OnNeuerBuchungsstapel();

    bool CanDelete() override { return false; }
    // The folder has none of the commands that entries share: a batch must not come past the check for faulty bookings.
    bool OnCommand(int command) override;
    bool OnUpdateCommandUI(CCmdUI& command) override;
};
