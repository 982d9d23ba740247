// A rule of a group: a booking with only one account gets the other from the rule, and every booking has to use the
// rule's account on one of its sides.
#pragma once

#include "bookings/CBuchung.h"

struct CspCheckRegelBuchungsgruppe;

class CSoll__Habenkonto_ubernehmen : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    std::array<Kontoverweis, 2> Konten;  // by side
    bool Automatische_Ubernahme = true;  // into new bookings; applying the rules does so in any case
    bool Fur_Uberprufung_verwenden = true;
    bool untergeordnete_Konten_zulassen = true;

    CString GetKontonummer(Kontorolle side) const { return Konten[side].GetKontonummer(*this); }
    // Changes the booking even when it is locked.
    void ApplyToBuchung(CBuchung& booking) const;

private:
    void CheckBuchung(CspCheckRegelBuchungsgruppe& check) const;
    bool IsEingehalten(const CBuchung& booking, Kontorolle side) const;
};
