#include "bookings/Buchungskonten.h"

#include "bookings/Hauptbuch.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "resources/panes.h"
#include "tree/Panes.h"
#include "util/Dates.h"
#include "util/Numbers.h"

namespace {

using Rows = std::vector<Buchungskonto>;

Cell GetAmountCell(int64_t cents) { return {BetragStr(FromCents(cents)), FromCents(cents)}; }

void AddRow(Rows& rows, CKonto* konto, const COleDateTime& date, Kontorolle role, std::optional<int64_t> cents) {
    if (!konto) return;
    const Cell amount = cents ? GetAmountCell(*cents) : Cell();
    Cell balance;
    if (date.IsValid()) balance = GetAmountCell(Hauptbuch::Get(*konto->GetDocument()).GetSaldoAm(*konto, date));
    rows.push_back({konto,
                    date,
                    {Cell(DateStr(date), date), konto->GetCaption(), IsSollseite(role) ? amount : Cell(),
                     IsSollseite(role) ? Cell() : amount, std::move(balance)}});
}

void AddRows(Rows& rows, const CUmbuchung__prozentual_& umbuchung) {
    const CBuchung* booking = umbuchung.GetBuchung();
    std::optional<int64_t> cents;
    if (!booking || booking->TryGetBetrag()) cents = ToCents(umbuchung.GetUmbuchungsbetrag());
    for (Kontorolle side : {Soll, Haben})
        AddRow(rows, umbuchung.GetKonto(side), umbuchung.GetBuchungsdatum(), side, cents);
}

void AddRows(Rows& rows, const CBuchung& booking) {
    const bool readable = booking.TryGetBetrag().has_value();
    for (Kontorolle role : Kontorollen)
        AddRow(rows, booking.GetKonto(role), booking.GetDatum(), role,
               readable ? std::optional(booking.GetCents(role)) : std::nullopt);
    ForEachUmbuchung(booking, [&](const CUmbuchung__prozentual_& umbuchung) { AddRows(rows, umbuchung); });
    for (auto& below : booking.Unterbuchungen) AddRows(rows, below);
}

}  // namespace

std::vector<Buchungskonto> GetBuchungskonten(const CTreeEntry& entry) {
    Rows rows;
    if (auto booking = entry.As<CBuchung>()) AddRows(rows, *booking);
    if (auto umbuchung = entry.As<CUmbuchung__prozentual_>()) AddRows(rows, *umbuchung);
    return rows;
}

void ShowAbhaengigeKonten(CTreeEntry& entry) { Panes::Current().ShowEntry(Pane::von_Buchung_abhangige_Konten, entry); }
