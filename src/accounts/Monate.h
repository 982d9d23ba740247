// The months of the month overview and of the chart.
#pragma once

#include "bookings/Hauptbuch.h"

// Where each month of the project's date range begins, oldest first and empty months too, and then where the month
// after them begins. Without months the list is empty. The first month begins with the range. Without a range, or on an
// open side of it, the months go from the first or to the last booking in the filter.
std::vector<COleDateTime> GetMonatsgrenzen(CTreeDocument& document);
