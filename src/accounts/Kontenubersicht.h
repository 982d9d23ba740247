// The overview of accounts, as plain data: a row for every account of every level, in the order of the tree.
#pragma once

#include <array>

#include "accounts/CKonto.h"
#include "resources/strings/accounts.h"
#include "util/Cell.h"

namespace Kontenubersicht {

struct Column {
    StringId Title;
    bool IsNumber = false;
};
inline constexpr std::array Columns = {
    Column{Str::ColumnId},
    Column{Str::ColumnExternalId},
    Column{Str::ColumnText},
    Column{Str::ColumnBookings, true},
    Column{Str::ColumnOld, true},
    Column{Str::ColumnNew, true},
    Column{Str::ColumnMovement, true},
    Column{Str::ColumnDebit, true},
    Column{Str::ColumnCredit, true},
};

struct Row {
    CKonto* Konto;
    std::vector<Cell> Cells;  // by column
};
// The accounts whose number, external number or name contains the text; all when it is empty.
std::vector<Row> GetRows(CTreeDocument& document, const CString& search = {});

}  // namespace Kontenubersicht
