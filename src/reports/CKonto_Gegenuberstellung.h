// Two elements of a report, and the first less the second. No command makes one: it comes with a file.
#pragma once

#include "reports/CBerichtelement.h"

class CKonto_Gegenuberstellung : public CBerichtelement {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }
    int GetImage() const override;

    CString Bezeichnung;
    ChildList<CBerichtelement> Berichteintraege;

private:
    bool AddComparison(CBericht_erstellen& request);
};
