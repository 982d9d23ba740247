// A sum in a report: its name, the rows of its elements, and their total.
#pragma once

#include "reports/CBerichtelement.h"

class CKonto_Summe : public CBerichtelement {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }

    CString Bezeichnung;
    ChildList<CBerichtelement> Elemente;

private:
    bool AddBlock(CBericht_erstellen& request);
    bool AddToSumme(CspKontoSumme& sum);
};
