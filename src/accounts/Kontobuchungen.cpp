#include "accounts/Kontobuchungen.h"

#include "accounts/Kontojournal.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "resources/strings/account_panes.h"
#include "resources/strings/wording.h"
#include "util/Dates.h"
#include "util/Numbers.h"

namespace {

using Row = Kontobuchungen::Row;

CString GetKontoText(const Row& row, Kontorolle side) {
    if (row.Umbuchung) return row.Umbuchung->GetKontoText(side);
    if (IsSollseite(row.Rolle) == IsSollseite(side)) return row.Buchung->GetKontoText(row.Rolle);
    const CString main = row.Buchung->GetKontoText(side), split = row.Buchung->GetKontoText(GetSplit(side));
    return row.Gegen == Row::Main ? main : row.Gegen == Row::SplitPart ? split : main + ", " + split;
}

Cell GetBookingCell(const Row& row, Kontobuchungen::Column column) {
    using enum Kontobuchungen::Column;
    const CBuchung& booking = *row.Buchung;
    const auto umbuchung = row.Umbuchung.get();
    switch (column) {
        case Date: {
            const COleDateTime date = umbuchung ? umbuchung->GetBuchungsdatum() : booking.GetDatum();
            // Within a day the balance runs by the bookings' numbers, not by their time.
            return {DateStr(date), TruncatedToDay(date)};
        }
        case Key:
            return {booking.GetProperty("Datumkey"), booking.GetSortKey()};
        case Id:
            return umbuchung ? IntStr(booking.ID) : booking.GetBelegnummer();
        case Text:
            if (!umbuchung) return booking.GetBuchungstextAufgeloest();
            return CString(umbuchung->Bezeichnung + "(" + booking.GetBuchungstext() + ")");
        case State:
            return booking.GetProperty("Status");
        case Folder:
            return booking.GetBuchungsordnerString();
        default:
            return GetKontoText(row, column == DebitAccount ? Soll : Haben);
    }
}

}  // namespace

Kontobuchungen::Kontobuchungen(const CKonto& account, const COleDateTime& until, bool splitDetails) {
    auto document = account.GetDocument();
    if (!document) return;
    auto& ledger = Hauptbuch::Get(*document);
    Alt = ledger.GetSalden(account).Alt.GetSaldo();
    Unlesbare = ledger.CountUnlesbareAlt(account);
    const auto journal = ledger.GetJournal(account, until);
    Rows.reserve(journal.size());
    ForEachBuchung(journal, [&](Postings postings) {
        // Bookings lie far apart in memory: waiting for each in turn would take half of the time.
        if (const auto ahead = postings.data() - journal.data() + 16; ahead < std::ssize(journal)) {
            __builtin_prefetch(journal[ahead].Buchung);
            __builtin_prefetch(&journal[ahead].Buchung->Split);
        }
        auto& booking = const_cast<CBuchung&>(*postings[0].Buchung);
        const auto amount = postings[0].Betrag;
        if (!amount) ++Unlesbare;
        for (auto& posting : postings)
            if (auto umbuchung = const_cast<CUmbuchung__prozentual_*>(posting.Umbuchung))
                Add({&booking.GetObersteBuchung(), umbuchung, posting.Rolle, Row::Main, posting.Cents, 0});
        for (auto& posting : postings) {
            if (posting.Umbuchung) continue;
            const Kontorolle role = posting.Rolle, other = GetGegenseite(role);
            auto add = [&](Row::Against against, int64_t cents) {
                if (cents || !amount) Add({&booking, {}, role, against, cents, 0});
            };
            // What the other side splits off, seen from one of the main accounts.
            const int64_t split =
                IsSplit(role) ? 0 : CBuchung::SplitCents(amount.value_or(0), booking.Split[other], GetSplit(other));
            if (split && splitDetails)
                add(Row::Main, posting.Cents - split), add(Row::SplitPart, split);
            else
                add(split ? Row::Both : Row::Main, posting.Cents);
        }
    });
}

void Kontobuchungen::Add(Row row) {
    (IsSollseite(row.Rolle) ? SollSumme : HabenSumme) += row.Cents;
    row.Saldo = SollSumme - HabenSumme;
    Rows.push_back(std::move(row));
}

Cell Kontobuchungen::GetCell(const Row& row, Column column) const {
    switch (column) {
        case Debit:
        case Credit:
            return GetBetragCell(IsSollseite(row.Rolle) == (column == Debit) ? row.Cents : 0);
        case Movement:
            return GetBetragCell(row.Saldo);
        case Balance:
            return GetBetragCell(Alt + row.Saldo);
        default:
            return row.Buchung && !row.Umbuchung.IsGone() ? GetBookingCell(row, column) : Cell();
    }
}

std::vector<Cell> Kontobuchungen::GetAltRow() const {
    std::vector<Cell> cells(Folder + 1);
    cells[Text] = LoadStr(Str::OldBalance);
    cells[Movement] = GetBetragCell(Alt);
    return cells;
}

std::vector<Cell> Kontobuchungen::GetSummeRow() const {
    std::vector<Cell> cells(Folder + 1);
    cells[Text] = LoadStr(Str::Total);
    cells[Debit] = GetBetragCell(SollSumme);
    cells[Credit] = GetBetragCell(HabenSumme);
    cells[Movement] = GetBetragCell(SollSumme - HabenSumme);
    cells[Balance] = GetBetragCell(Alt + SollSumme - HabenSumme);
    return cells;
}

Cell GetBetragCell(int64_t cents) { return {BetragStrOrEmpty(FromCents(cents)), FromCents(cents)}; }
