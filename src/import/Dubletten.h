// A statement is read twice, or begins with the last one's days: some of its rows are in the books already.
#pragma once

#include "bookings/CBuchung.h"

// The new bookings that look like bookings in the project, in the order of "rows", which is that of the file. Of two
// rows that are alike, both are found only if two such bookings are there. "group" is where the rows will lie, and
// "byRule" names the accounts that sign rules enter: the bank's, and perhaps others.
std::vector<const CBuchung*> FindDubletten(CTreeEntry& group, std::vector<const CBuchung*> rows,
                                           const std::vector<CString>& byRule);
