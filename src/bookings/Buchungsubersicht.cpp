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
    return BetragStr(booking.GetBetrag()) == text || DoubleStr(".", 2, booking.GetBetrag()) == amount;
}

const auto g_booking = Extend<CBuchung>().onSpider([](CBuchung& b, CspUbersicht_Buchungen& m) {
    bool done = (m.Status == m.NichtUberpruft && b.uberpruft) || (m.Status == m.NichtAngenommen && b.angenommen);
    if (b.IstImFilter && !done && Matches(b, m.Suchtext)) m.Buchungen.push_back(&b);
});

}  // namespace
