#include "bookings/Buchungsexport.h"

#include "groups/CUmbuchung__prozentual_.h"
#include "util/Numbers.h"
#include "util/Options.h"

namespace {

// How many accounts a row needs: the values of g_Options.Exportoption.
enum Exportoption { BothAccounts, AnyAccount, OneAccount };

int CountKonten(const CBuchung& booking) {
    return (booking.GetKonto(Soll) != nullptr) + (booking.GetKonto(Haben) != nullptr);
}

bool HasAccounts(const CBuchung& booking) {
    const int count = CountKonten(booking);
    switch (g_Options.Exportoption) {
        case BothAccounts:
            return count == 2;
        case AnyAccount:
            return count > 0;
        case OneAccount:
            return count == 1;
        default:
            return false;
    }
}

// A booking that only heads those below it needs no account.
bool LacksAccount(const CBuchung& booking, double amount) {
    return amount != 0 && CountKonten(booking) < 2 &&
           (booking.NenntKonto() || (booking.Unterbuchungen.IsEmpty() && booking.AbhaengigeBuchungen.IsEmpty()));
}

// The row gets the booking's place in the tree, so that it takes the same values from above.
std::unique_ptr<CBuchung> MakeRow(const CBuchung& booking, int64_t cents) {
    std::unique_ptr<CBuchung> row(static_cast<CBuchung*>(booking.CloneForPaste().release()));
    row->SetDocumentPointer(booking.GetDocument(), booking.GetParent());
    row->IstImFilter = true;
    row->Formel = false;
    row->Betrag_als_Zahl = FromCents(cents);
    return row;
}

// Writes the booking with the amount that its split parts leave, then a row for each part.
void WriteSplitRows(const CBuchung& booking, int64_t rest, const std::function<bool(const CBuchung&)>& passes,
                    const std::function<void(const CBuchung&)>& write) {
    std::vector<std::unique_ptr<CBuchung>> parts;
    for (Kontorolle role : {SollSplit, HabenSplit}) {
        if (booking.Konten[role].Ref.GetText().Trimmed().empty()) continue;
        int64_t cents = booking.GetCents(role);
        auto part = MakeRow(booking, cents);
        part->Konten[GetSeite(role)] = booking.Konten[role];
        part->Konten[SollSplit] = part->Konten[HabenSplit] = {};
        // A part for which the options leave no row stays in the amount of the booking's own row.
        if (!HasAccounts(*part)) continue;
        rest -= cents;
        parts.push_back(std::move(part));
    }
    // Most bookings can be written as they are, and a copy costs more than all cells of the row.
    if (!booking.Formel && booking.Betrag_als_Zahl == FromCents(rest))
        write(booking);
    else
        write(*MakeRow(booking, rest));
    for (auto& part : parts)
        if (passes(*part)) write(*part);
}

}  // namespace

Exportmangel WriteExportzeilen(const CBuchung& booking, bool splitRows,
                               const std::function<bool(const CBuchung&)>& passes,
                               const std::function<void(const CBuchung&)>& write) {
    using enum Exportmangel;
    if (!booking.IstImFilter) return Keiner;
    auto amount = booking.TryGetBetrag();
    if (!amount) return HasAccounts(booking) || !booking.AbhaengigeBuchungen.IsEmpty() ? Betrag : Keiner;
    Exportmangel lack = Keiner;
    if (!HasAccounts(booking)) {
        if (LacksAccount(booking, *amount) && passes(booking)) lack = Konto;
    } else if (passes(booking)) {
        if (splitRows)
            WriteSplitRows(booking, ToCents(*amount), passes, write);
        else
            write(booking);
    }
    ForEachUmbuchung(booking, [&](const CUmbuchung__prozentual_& umbuchung) {
        if (umbuchung.GetKontoText(Haben).Trimmed().empty()) return;
        auto row = MakeRow(booking, umbuchung.GetAnteilCents(*amount));
        row->SBetrag.clear();
        row->Konten = {umbuchung.Konten[Soll], umbuchung.Konten[Haben]};
        // The booking's percentages don't apply to the share, but whoever imports the row would split it by them.
        row->Split = {};
        if (HasAccounts(*row) && passes(*row)) write(*row);
    });
    return lack;
}
