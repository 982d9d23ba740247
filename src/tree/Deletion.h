// Asked before an entry is deleted or leaves its place.
#pragma once

#include <unordered_set>

#include "platform/Resources.h"
#include "tree/Spider.h"

struct CttLoeschfrage : CToTop {
    CTreeEntry* Entry = nullptr;  // those above it are asked too
    bool Unausgefullt = false;    // nobody has filled it in: it is deleted without a question
    CString Hindernis = {};       // what keeps it there, as a line for the user
};

// What is lost with an entry, or through it.
struct CspLoeschfolgen : CSpider {
    static constexpr bool Evaluates = false;
    const CTreeEntry& Eintrag;
    int Unterhalb = 0;                             // bookings that go with it
    std::unordered_set<const CTreeEntry*> Darauf;  // bookings that use an account or a classification that goes
    bool Gefragt = false;                          // the first account or classification has answered for all
};
CspLoeschfolgen GetLoeschfolgen(CTreeEntry& entry);

// The entry is deleted because it moves to another project, into which this copy of it has just come.
struct CttProjektwechsel : CToTop {
    CTreeEntry* Entry = nullptr;  // those above it get the message too
    CTreeEntry* Copy = nullptr;
};

// Asks the entry and then the user, who is told what is lost.
bool MayDelete(CTreeEntry& entry);
// Tells what can't be done with the entry, and why.
void RefuseFor(CTreeEntry& entry, StringId what);
