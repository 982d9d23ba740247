// Names a classification folder and a classification. Only files bring one, and no figure depends on it.
#pragma once

#include "classification/COrdner_Klassifizierung.h"
#include "tree/EntryReference.h"

class CKlassifizierungsverweis : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    bool filtern = false;
    EntryReference<COrdner_Klassifizierung> Ordner;
    EntryReference<CKlassifizierung> Klassifizierung;  // of any folder, not only of the one named
    int OrdnerId = 0, KlassifizierungId = 0;           // as the file had them; nothing is found by these
};
