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

// For a booking: its own accounts, then those of its re-postings and of the bookings below it, in the filter or not.
// For a re-posting: its two accounts.
std::vector<Buchungskonto> GetBuchungskonten(const CTreeEntry& entry);

// Shows the accounts of this booking or re-posting in their pane, until the entry is deselected.
void ShowAbhaengigeKonten(CTreeEntry& entry);
