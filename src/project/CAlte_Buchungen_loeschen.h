// The year end: the bookings before a day go, a full copy of the project lies beside it, and on request opening
// bookings keep every balance.
#pragma once

#include "groups/CBuchungsgruppe.h"

struct CAlte_Buchungen_loeschen {
    static const ValueType Type;
    const CBuchungsgruppe* Gruppe = nullptr;  // for which the question is asked
    COleDateTime Stichtag = COleDateTime::Invalid();
    bool Eroeffnungsbuchungen_erstellen = false;
    CString Eroeffnungskonto;
};

// The whole command: asks, checks, saves the copy, and only then changes the project. The group takes the opening
// bookings.
void DeleteOldBookings(CBuchungsgruppe& group);

// The last step of the year end, which can't be taken back. Without an account there are no opening bookings. Answers
// how many bookings went.
int RemoveBookingsBefore(const COleDateTime& day, CBuchungsgruppe& group, CKonto* openingAccount);
