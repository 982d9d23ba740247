// A booking on one line: date, amount, voucher number and text. Where the options want columns, Spaltenbreiten says how
// wide they are, in letters.
#pragma once

#include "platform/CString.h"

class CBuchung;
class CTreeEntry;

struct Spaltenbreiten {
    int Datum = 13, Belegnummer = 8;
};
CString MakeBuchungszeile(const CBuchung& booking, const Spaltenbreiten& widths);

// An entry's caption in the project tree. There the columns of a booking are only as wide as the bookings beside it
// need, so that more of its text is in sight.
CString GetTreeCaption(const CTreeEntry& entry);
