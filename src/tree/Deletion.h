// Asked before an entry is deleted or leaves its place.
#pragma once

#include "platform/Resources.h"
#include "tree/Spider.h"

struct CttLoeschfrage : CToTop {
    CTreeEntry* Entry = nullptr;  // those above it are asked too
    bool Unausgefullt = false;    // nobody has filled it in: it goes without a question
    CString Hindernis = {};       // what keeps it there, as a line for the user
};

// Tells what can't be done with the entry, and why.
void RefuseFor(CTreeEntry& entry, StringId what);
