// A way to classify bookings, with its classes, and the filter that lets only bookings of one class count.
#pragma once

#include "classification/CKlassifizierung.h"

class COrdner_Klassifizierung : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    CString Bezeichnung;
    bool Filtern = false;
    CString Auswahl;  // the title of the class that the filter lets pass
    // The class that Auswahl names; null when there is none.
    CKlassifizierung* GetAuswahl();
    // Of all its classes, in the order of the tree: what a picker offers.
    std::vector<CString> GetTitles();

    ChildList<CKlassifizierung> Klassifizierungen;
};
