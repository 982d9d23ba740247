// The months of the month overview and of the chart.
#pragma once

#include "bookings/Hauptbuch.h"

// Where each month of the project's date range begins, oldest first and empty ones too, and then the one after them;
// without months, none. The first begins with the range. Without a range, or on an open side of it, they go from the
// first or to the last booking in the filter.
std::vector<COleDateTime> GetMonatsgrenzen(CTreeDocument& document);
