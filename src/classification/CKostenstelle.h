// A cost centre, as old projects have them; cost centres nest. Opening such a project makes classifications of them.
#pragma once

#include "tree/EntryType.h"

class CKostenstelle : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return ID + " " + Bezeichnung; }

    CString ID, Bezeichnung, Kommentar;
    ChildList<CKostenstelle> Kostenstellen;
};
