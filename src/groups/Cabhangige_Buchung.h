// What hangs below a booking and derives further postings from it. Below a rule or a template it is a pattern, and
// posts nothing.
#pragma once

#include "tree/EntryType.h"

class CBuchung;

class Cabhangige_Buchung : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return {}; }
    // An entry of this type alone comes only from files, and has nothing to show.
    bool IsShownInTree() const override { return &GetType() != &Type; }

    // The booking that the entry hangs below, and the outermost one above that. Null for a pattern.
    CBuchung* GetBuchung() const;
    CBuchung* GetObersteBuchung() const;

    // The entry moves the figures of its booking, and so it shares that booking's edit lock.
    bool CanChange() const override;
    bool CanDelete() override { return CanChange() && CTreeEntry::CanDelete(); }
};
