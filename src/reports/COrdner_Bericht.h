// The folder of the reports that the user defines. It holds the header and footer of their pages.
#pragma once

#include "tree/EntryType.h"

class CBericht_;
class CBericht_offene_Posten;
class CKonto_Journal;

class COrdner_Bericht : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    CString Bezeichnung;
    CString Kopfzeile_links = "[Mandantenname], Steuernummer [Steuernummer]", Kopfzeile_rechts = "[Druckdatum]";
    CString Fuszeile_links, Fuszeile_rechts = "[Seite] von [Seiten]";
    ChildList<CBericht_> Berichte;
    ChildList<CKonto_Journal> KontoJournale;
    ChildList<CBericht_offene_Posten> BerichteOffenePosten;
};
