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

// The row on top for those from before the date range, in January last year's. None where there are none.
std::vector<Cell> GetRowOfThoseBefore(const Hauptbuch& ledger);

}  // namespace Postenubersicht
