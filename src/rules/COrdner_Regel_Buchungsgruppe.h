// The rules for the bookings of a group, and of all groups below it.
#pragma once

#include "tree/EntryType.h"

class CEingeschrankter_Datumsbereich;
class CKonto_ausschliesen;
class CSoll__Habenkonto_ubernehmen;

class COrdner_Regel_Buchungsgruppe : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    ChildList<CEingeschrankter_Datumsbereich> DatumsbereichRegeln;
    ChildList<CSoll__Habenkonto_ubernehmen> UbernahmeRegeln;
    ChildList<CKonto_ausschliesen> AusschlussRegeln;
};
