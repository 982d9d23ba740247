// The overview of accounts, as plain data: a row for every account of every level, in the order of the tree.
#pragma once

#include <array>

#include "accounts/CKonto.h"

namespace Kontenubersicht {

struct Column {
    int Title;  // string resource
    bool IsNumber = false;
};
inline constexpr std::array Columns = {
    Column{11013},        // Id
    Column{11014},        // External ID
    Column{11015},        // Text
    Column{11016, true},  // Bookings
    Column{11017, true},  // Old
    Column{11018, true},  // New
    Column{11019, true},  // Movement
    Column{11020, true},  // Debit
    Column{11021, true},  // Credit
};

struct Row {
    CKonto* Konto;
    std::vector<CString> Texts;  // by column
};
// The accounts whose number, external number or name contains the text; all when it is empty.
std::vector<Row> GetRows(CTreeDocument& document, const CString& search = {});

}  // namespace Kontenubersicht
