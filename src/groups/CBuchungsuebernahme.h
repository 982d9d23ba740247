// Which bookings a group takes over from the one around it.
#pragma once

#include "bookings/CBuchung.h"

struct CBuchungsuebernahme {
    CBuchungsuebernahme();
    static const ValueType Type;

    bool Datumsbereich = false;
    COleDateTime min__Datum, max__Datum;  // whole days
    bool Kontonummerbereich = false;
    int min__Kontonummer = 0, max__Kontonummer = 0;
    bool Buchungstext_enthalt___ = false;
    CString Text;
    // Also takes bookings whose number comes right before that of a booking in the group.
    bool Folgebuchungen_vorhandener_Buchungen = false;

    // Whether the booking meets the conditions. An account in the interval lets a booking pass whatever its date; the
    // text alone decides when it is asked for.
    bool Passt(const CBuchung& booking) const;
};
