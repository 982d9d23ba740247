// The overview of open items, as plain data. Its rows are those of Hauptbuch::GetOffenePosten.
#pragma once

#include <span>

#include "bookings/Hauptbuch.h"
#include "platform/Resources.h"
#include "util/Cell.h"

namespace Postenubersicht {

struct Column {
    StringId Title;
    Cell (*GetCell)(const CBuchung& booking);
    bool IsNumber = false;
};
std::span<const Column> GetColumns();

// The first row, which sums up the open items from before the date range. Empty when there are none.
std::vector<Cell> GetRowOfThoseBefore(const Hauptbuch& ledger);

}  // namespace Postenubersicht
