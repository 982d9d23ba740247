#include "groups/CUmbuchung__prozentual_.h"

#include "bookings/Buchungskonten.h"
#include "resources/menus.h"
#include "util/Numbers.h"

using Umbuchung = CUmbuchung__prozentual_;

// clang-format off
const EntryType Umbuchung::Type = Describe<Umbuchung, Cabhangige_Buchung>("Umbuchung__prozentual_")
    .displayName("Umbuchung (prozentual)")
    .field("Bezeichnung", &Umbuchung::Bezeichnung)
    .field("Prozentsatz", &Umbuchung::Prozentsatz).exactInXml()
    .fieldAt("Soll", [](Umbuchung& u) -> auto& { return u.Konten[Soll].Ref; })
    .fieldAt("SollId", [](Umbuchung& u) -> auto& { return u.Konten[Soll].Id; }).recordOnly()
    .fieldAt("Haben", [](Umbuchung& u) -> auto& { return u.Konten[Haben].Ref; })
    .fieldAt("HabenId", [](Umbuchung& u) -> auto& { return u.Konten[Haben].Id; }).recordOnly()
    .record(1, "base, note, Bezeichnung, Prozentsatz, Soll, SollId, Haben, HabenId")
    .menu(Menu::Umbuchung__prozentual_);
// clang-format on

void Umbuchung::OnSelected() {
    ShowAbhaengigeKonten(*this);
    CTreeEntry::OnSelected();
}

double Umbuchung::GetUmbuchungsbetrag() const {
    auto booking = GetBuchung();
    return booking ? FromCents(GetAnteilCents(booking->TryGetBetrag().value_or(0))) : 0;
}

int64_t Umbuchung::GetAnteilCents(double amount) const {
    if (Prozentsatz == -100) return 0;
    // Computed in this order: another one rounds some amounts to the cent beside.
    const double rate = Prozentsatz / 100;
    return ToCents(rate * amount / (rate + 1));
}

COleDateTime Umbuchung::GetBuchungsdatum() const {
    auto booking = GetBuchung();
    return booking ? booking->GetDatum() : COleDateTime::Invalid();
}
