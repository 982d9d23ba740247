#include "bookings/Buchungsubersicht.h"

#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

bool Matches(const CBuchung& booking, const CString& text) {
    if (text.empty() || ContainsNoCase(booking.GetBuchungstextAufgeloest(), text) ||
        ContainsNoCase(booking.GetBelegnummer(), text) || IntStr(booking.ID) == text)
        return true;
    CString amount = text;
    amount.Replace(",", ".");
    return DoubleStr(".", 2, booking.GetBetrag()) == amount;
}

}  // namespace

void CspUbersicht_Buchungen::Add(CBuchung& booking) {
    bool done = (Status == NichtUberpruft && booking.uberpruft) || (Status == NichtAngenommen && booking.angenommen);
    if (booking.IstImFilter && !done && Matches(booking, Suchtext)) Buchungen.push_back(&booking);
}
