// An account month by month: the figures of the month overview and of the chart.
#pragma once

#include "bookings/Hauptbuch.h"

struct Monat {
    // From its first moment to its last. The first month of a date range begins with the range.
    COleDateTime Von, Bis;
    Hauptbuch::Summe Summe;  // with the accounts below
};

// The months of the project's date range, oldest first and empty ones too. Without a range, or on an open side of it,
// they go from the first or to the last booking in the filter.
std::vector<Monat> GetMonate(const CKonto& account);
// Where each of these months begins, and then the one after them: the same for all accounts. Without months, none.
std::vector<COleDateTime> GetMonatsgrenzen(CTreeDocument& document);
