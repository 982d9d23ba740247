// One class of a classification folder; classes nest.
#pragma once

#include "tree/EntryType.h"

class CKlassifizierung : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    CString ID, Bezeichnung;
    bool Kommentar_in_Berichten_anzeigen = false;
    CString Kommentar;
    ChildList<CKlassifizierung> Klassifizierungen;
};
