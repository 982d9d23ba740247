#include "accounts/Kontenubersicht.h"

#include "accounts/Kontobuchungen.h"
#include "bookings/Hauptbuch.h"
#include "util/Numbers.h"
#include "util/Strings.h"

std::vector<Kontenubersicht::Row> Kontenubersicht::GetRows(CTreeDocument& document, const CString& search) {
    auto& ledger = Hauptbuch::Get(document);
    const auto amount = GetBetragCell;
    std::vector<Row> rows;
    for (auto entry : document.GetNamedEntries(CKonto::Type)) {
        auto& konto = static_cast<CKonto&>(*entry);
        if (!ContainsNoCase(konto.Bezeichnung, search) && !ContainsNoCase(konto.Externe_ID, search) &&
            !ContainsNoCase(konto.ID, search))
            continue;
        auto [old, movement] = ledger.GetSalden(konto);
        int bookings = ledger.GetBuchungsanzahl(konto);
        rows.push_back({&konto,
                        {konto.ID, konto.Externe_ID, konto.Bezeichnung,
                         Cell(bookings > 0 ? IntStr(bookings) : CString(), bookings), amount(old.GetSaldo()),
                         amount(old.GetSaldo() + movement.GetSaldo()), amount(movement.GetSaldo()),
                         amount(movement.Soll), amount(movement.Haben)}});
    }
    return rows;
}
