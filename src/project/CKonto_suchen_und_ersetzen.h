// One account takes the place of another in bookings, templates and their re-postings. Rules and formulas stay as they
// are.
#pragma once

#include "tree/CTreeEntry.h"
#include "tree/TypeTable.h"

struct CKonto_suchen_und_ersetzen {
    static const ValueType Type;
    CString Suchtext;    // the number of the account to replace
    CString Ersatztext;  // names the new one
    bool Nur_unterhalb = false;
    const CTreeEntry* Ausgewahlt = nullptr;  // for which the question is asked
};

// The whole command: asks, refuses where an accepted booking would change, and tells how much was replaced.
void ReplaceAccount(CTreeEntry& selected);
