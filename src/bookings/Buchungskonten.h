// The accounts that a booking touches, as plain data, and how their pane is told.
#pragma once

#include <vector>

#include "accounts/CKonto.h"
#include "util/Cell.h"

struct Buchungskonto {
    CKonto* Konto;
    COleDateTime Datum;
    std::vector<Cell> Cells;  // date, account, debit, credit, the balance at the end of that day
};

// Of a booking its own, then those of its re-postings and of the bookings below it, in the filter or not. Of a
// re-posting its two.
std::vector<Buchungskonto> GetBuchungskonten(const CTreeEntry& entry);

// The pane shows those of this booking or re-posting, until it is left.
void ShowAbhaengigeKonten(CTreeEntry& entry);
