// A report that lists the open items in the filter, and their sum.
#pragma once

#include "output/CBericht_Vorschau.h"

// Whether the report has a column for a classification folder.
class COPklassifizierung {
public:
    static const ValueType Type;
    CString Klassifizierung;  // the folder's name
    bool ausgeben = false;
    int maximale_Zeichenanzahl = 0;
};

class CBericht_offene_Posten : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;
    void EnsureDefaults() override;

    // Files hold these two; the report has no column for them.
    bool Kostenstelle_ausgeben = false;
    int maximale_Zeichenanzahl_Kostenstelle = 10;
    std::vector<COPklassifizierung> OPklassifizierungpArray;
    ChildList<CBericht_Vorschau> Vorschauen;

    void BuildBericht(CBericht& bericht) const;
};
