// Estimates: an empty group is filled with bookings for the twelve months behind the project's date range. Each account
// says by which method.
#pragma once

#include "groups/CBuchungsgruppe.h"

// Shown before the estimate begins; the user can change none of it.
struct CSchatzung {
    static const ValueType Type;
    COleDateTime Startmonat, Endemonat;
    CString Info;
};

// The whole command. Cancelled, it leaves the group empty.
void Estimate(CBuchungsgruppe& group);
