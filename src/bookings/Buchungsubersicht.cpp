#include "bookings/Buchungsubersicht.h"

#include "util/Dates.h"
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

std::vector<CString> GetUbersichtszeile(const CBuchung& booking) {
    return {booking.GetProperty("Datumkey"),     DateStr(booking.GetDatum()),    booking.GetBelegnummer(),
            booking.GetBuchungstextAufgeloest(), BetragStr(booking.GetBetrag()), booking.GetKontoText(Soll),
            booking.GetKontoText(Haben),         booking.GetProperty("Status"),  booking.GetBuchungsordnerString()};
}
