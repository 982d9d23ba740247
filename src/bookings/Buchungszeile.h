// A booking on one line: date, amount, voucher number and text. Where the options want columns, they are as wide as
// these say, in letters.
#pragma once

#include "platform/CString.h"

class CBuchung;
class CTreeEntry;

struct Spaltenbreiten {
    int Datum = 13, Belegnummer = 8;
};
CString MakeBuchungszeile(const CBuchung& booking, const Spaltenbreiten& widths);

// An entry's caption in the project tree. The blanks that none of the bookings around a booking needs are left out
// there, so that more of its text is in sight.
CString GetTreeCaption(const CTreeEntry& entry);
