#include "bookings/Postenubersicht.h"

#include "bookings/CBuchung.h"
#include "resources/strings/account_panes.h"
#include "resources/strings/overviews.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Strings.h"

// The amount as in the report: in whole cents, and empty where it can't be read.
static Cell GetAmount(const CBuchung& booking) {
    const auto amount = booking.TryGetBetrag();
    return amount ? Cell(BetragStr(RoundBetrag(*amount)), *amount) : Cell();
}

std::span<const Postenubersicht::Column> Postenubersicht::GetColumns() {
    // GetRowOfThoseBefore has a cell for each of them, in the same order.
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
    const auto [sum, unreadable] = Hauptbuch::AddUp(before);
    const CString text = FormatStr(LoadStr(Str::OpenItemsBeforeRange), IntStr(static_cast<int>(before.size())));
    return {{}, {}, text, unreadable ? CString() : BetragStr(FromCents(sum))};
}
