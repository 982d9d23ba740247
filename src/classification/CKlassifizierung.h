// One class of a classification folder; classes nest.
#pragma once

#include "tree/EntryType.h"

class CKlassifizierung : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;
    void OnChanged(const CTreeEntry& before) override;

    CString ID, Bezeichnung, Kommentar;
    ChildList<CKlassifizierung> Klassifizierungen;
};
