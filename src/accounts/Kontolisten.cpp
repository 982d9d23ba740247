#include "accounts/Kontolisten.h"

#include "accounts/Kontobuchungen.h"
#include "accounts/Monate.h"
#include "resources/strings/account_panes.h"
#include "resources/strings/wording.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Strings.h"

Kontoliste GetGegenkonten(const CKonto& account) {
    auto document = account.GetDocument();
    if (!document) return {};
    auto [records, unreadable] = Hauptbuch::Get(*document).GetGegenkonten(account);
    // In the order of the numbers' values: 0420, 900, 1000.
    std::ranges::stable_sort(records, {}, [](auto& record) {
        const std::string_view number = record.Nummer;
        const auto digits = number.substr(std::min(number.find_first_not_of('0'), number.size()));
        return std::tuple(digits.size(), digits, number);
    });
    Kontoliste list{{}, unreadable};
    for (auto& record : records) {
        const CString name = record.Konto            ? record.Konto->GetCaption()
                             : record.Nummer.empty() ? LoadStr(Str::WithoutAccountNumber)
                                                     : record.Nummer;
        list.Rows.push_back({{name, Cell(IntStr(record.Anzahl), record.Anzahl), GetBetragCell(record.Umsatz.Soll),
                              GetBetragCell(record.Umsatz.Haben), Cell(DateStr(record.Erstes), record.Erstes),
                              Cell(DateStr(record.Letztes), record.Letztes)},
                             record.Konto});
    }
    return list;
}

Kontoliste GetMonatsubersicht(const CKonto& account) {
    auto document = account.GetDocument();
    if (!document) return {};
    auto& ledger = Hauptbuch::Get(*document);
    const int64_t old = ledger.GetSalden(account).Alt.GetSaldo();
    const CString names = LoadStr(Str::MonthNames);
    Hauptbuch::Summe total;
    auto makeCells = [&](Cell title, const Hauptbuch::Summe& sum) {
        return std::vector<Cell>{std::move(title), GetBetragCell(sum.Soll), GetBetragCell(sum.Haben),
                                 GetBetragCell(sum.GetSaldo()), GetBetragCell(old + total.GetSaldo())};
    };

    Kontoliste list{{}, ledger.CountUnlesbareAlt(account) + ledger.CountUnlesbareBewegung(account)};
    list.Rows.push_back({makeCells(LoadStr(Str::OldBalance), {}), nullptr, true});
    const auto bounds = GetMonatsgrenzen(*document);
    const auto sums = ledger.GetSummen(account, bounds);
    for (size_t i = 0; i < sums.size(); ++i) {
        total += sums[i];
        const CString title = GetField(names, ';', bounds[i].GetMonth() - 1) + " " + IntStr(bounds[i].GetYear());
        list.Rows.push_back({makeCells({title, bounds[i]}, sums[i])});
    }
    list.Rows.insert(list.Rows.begin() + 1, {makeCells(LoadStr(Str::Total), total), nullptr, true});
    return list;
}
