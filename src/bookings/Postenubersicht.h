// The overview of open items, as plain data. Its rows are those of Hauptbuch::GetOffenePosten.
#pragma once

#include <span>

#include "platform/Resources.h"
#include "util/Cell.h"

class CBuchung;

namespace Postenubersicht {

struct Column {
    StringId Title;
    Cell (*GetCell)(const CBuchung& booking);
    bool IsNumber = false;
};
std::span<const Column> GetColumns();

}  // namespace Postenubersicht
