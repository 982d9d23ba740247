// The list of bookings that can be searched.
#pragma once

#include "bookings/CBuchung.h"

// Collects the bookings in the filter that are still to be reviewed or accepted and that the text finds: in their own
// text or voucher number, or as the whole of their number or amount. An empty text finds all.
struct CspUbersicht_Buchungen : CSpider {
    enum Offen { Alle, NichtUberpruft, NichtAngenommen } Status = Alle;
    CString Suchtext;
    std::vector<CBuchung*> Buchungen;
};
