#include "accounts/Monate.h"

#include "accounts/CKonto.h"
#include "project/CProjekt.h"
#include "util/Dates.h"

std::vector<Monat> GetMonate(const CKonto& account) {
    CTreeDocument* document = account.GetDocument();
    const CProjekt* project = document ? document->GetRootEntry().As<CProjekt>() : nullptr;
    if (!project) return {};
    Hauptbuch& ledger = Hauptbuch::Get(*document);
    auto [from, to] = ledger.GetDatumsbereich();
    if (project->Datumsbereich && project->min__Datum.IsValid()) from = project->min__Datum;
    if (project->Datumsbereich && project->max__Datum.IsValid()) to = project->max__Datum;

    std::vector<Monat> months;
    if (!from.IsValid() || !to.IsValid()) return months;
    constexpr double Second = 2 * COleDateTime::HalfSecond;
    std::vector<COleDateTime> bounds = {TruncatedToDay(from)};
    while (bounds.back() <= to) bounds.push_back(FirstDayOfNextMonth(bounds.back()));
    // The calendar ends with the year 9999.
    if (!bounds.back().IsValid()) bounds.back() = COleDateTime(COleDateTime(9999, 12, 31).GetValue() + 1);
    const auto sums = ledger.GetSummen(account, bounds);
    for (size_t i = 0; i < sums.size(); ++i) months.push_back({bounds[i], bounds[i + 1] - Second, sums[i]});
    return months;
}
