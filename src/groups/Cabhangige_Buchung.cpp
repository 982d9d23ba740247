#include "groups/Cabhangige_Buchung.h"

#include "bookings/CBuchung.h"

// clang-format off
const EntryType Cabhangige_Buchung::Type = Describe<Cabhangige_Buchung>("abhangige_Buchung")
    .displayName("abhängige Buchung")
    .record(1).noNoteInRecord();
// clang-format on

CBuchung* Cabhangige_Buchung::GetBuchung() const { return FindParent<CBuchung>(); }

CBuchung* Cabhangige_Buchung::GetObersteBuchung() const {
    auto booking = GetBuchung();
    return booking ? &booking->GetObersteBuchung() : nullptr;
}

bool Cabhangige_Buchung::CanChange() const {
    auto booking = GetBuchung();
    return !booking || booking->IsEditierbar();
}
