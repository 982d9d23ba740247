// Bookings under a name, with nested groups. A group that is not evaluated keeps its bookings out of every figure.
#pragma once

#include "bookings/CBuchung.h"

class CBuchungsgruppe : public CTreeEntry {
public:
    CBuchungsgruppe();
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }
    bool IsEvaluated() const override { return auswerten; }

    CString Bezeichnung;
    bool auswerten = true;
    CString Beleg_Unterverzeichnis;
    bool Belegnummer_aus_Belegdateinamen_ubernehmen = false;
    CString Kommentar;
    CString Dokument;  // of old records
    bool fixiert = false;
    COleDateTime fixiert_am;

    ChildList<CBuchung> Buchungen;
    ChildList<CBuchungsgruppe> Buchungsgruppen;
};
