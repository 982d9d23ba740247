#include "bookings/Postenubersicht.h"

#include "bookings/CBuchung.h"
#include "resources/strings/account_panes.h"
#include "resources/strings/overviews.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Strings.h"

// As in the report: in whole cents, and empty where it can't be read.
static Cell GetAmount(const CBuchung& booking) {
    const auto amount = booking.TryGetBetrag();
    return amount ? Cell(BetragStr(RoundBetrag(*amount)), *amount) : Cell();
}

std::span<const Postenubersicht::Column> Postenubersicht::GetColumns() {
    static constexpr Column Columns[] = {
        {Str::ListDate, [](const CBuchung& b) { return Cell(DateStr(b.GetDatum()), b.GetDatum()); }},
        {Str::ListId, [](const CBuchung& b) { return Cell(IntStr(b.ID), b.ID); }},
        {Str::ListText, [](const CBuchung& b) { return Cell(b.GetBuchungstextAufgeloest()); }},
        {Str::OverviewAmount, GetAmount, true},
    };
    return Columns;
}

std::vector<Cell> Postenubersicht::GetRowOfThoseBefore(const Hauptbuch& ledger) {
    const auto before = ledger.GetOffenePosten(true);
    if (before.empty()) return {};
    int64_t sum = 0;
    for (auto& item : before) sum += item.Betrag.value_or(0);
    const int count = static_cast<int>(before.size());
    const bool isWhole = std::ranges::all_of(before, [](auto& item) { return item.Betrag.has_value(); });
    return {{},
            {},
            FormatStr(LoadStr(Str::OpenItemsBeforeRange), {IntStr(count)}),
            isWhole ? BetragStr(FromCents(sum)) : CString()};
}
