#include "groups/CBuchungsuebernahme.h"

#include "platform/Clock.h"
#include "util/Dates.h"

// clang-format off
const ValueType CBuchungsuebernahme::Type = DescribeValue<CBuchungsuebernahme>("Buchungsuebernahme")
    .field("Datumsbereich", &CBuchungsuebernahme::Datumsbereich)
    .field("min. Datum", &CBuchungsuebernahme::min__Datum)
    .field("max. Datum", &CBuchungsuebernahme::max__Datum)
    .field("Kontonummerbereich", &CBuchungsuebernahme::Kontonummerbereich)
    .field("min. Kontonummer", &CBuchungsuebernahme::min__Kontonummer)
    .field("max. Kontonummer", &CBuchungsuebernahme::max__Kontonummer)
    .field("Buchungstext enthält...", &CBuchungsuebernahme::Buchungstext_enthalt___)
    .field("Text", &CBuchungsuebernahme::Text)
    .field("Folgebuchungen vorhandener Buchungen", &CBuchungsuebernahme::Folgebuchungen_vorhandener_Buchungen);
// clang-format on

namespace {

// The digits of an account number; -1 when it has none.
int64_t GetZahl(const CBuchung& booking, Kontorolle role) {
    int64_t number = -1;
    auto account = booking.GetKonto(role);
    for (char c : account ? account->ID : CString())
        if (c >= '0' && c <= '9' && number < INT64_MAX / 100) number = std::max<int64_t>(number, 0) * 10 + (c - '0');
    return number;
}

}  // namespace

CBuchungsuebernahme::CBuchungsuebernahme() : min__Datum(TruncatedToDay(GetCurrentTime())), max__Datum(min__Datum) {}

bool CBuchungsuebernahme::Passt(const CBuchung& booking) const {
    if (Buchungstext_enthalt___) return booking.GetBuchungstext().Contains(Text);
    if (Kontonummerbereich)
        for (auto role : {Soll, Haben}) {
            auto number = GetZahl(booking, role);
            if (number >= min__Kontonummer && number <= max__Kontonummer) return true;
        }
    auto date = TruncatedToDay(booking.GetDatum());
    return Datumsbereich && IsNewerOrEqual(date, min__Datum) && IsOlderOrEqual(date, max__Datum);
}
