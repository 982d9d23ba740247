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
    for (COleDateTime day = TruncatedToDay(from); day.IsValid() && day <= to; day = FirstDayOfNextMonth(day)) {
        const COleDateTime end(day.GetYear(), day.GetMonth(), LastDayOfMonth(day).GetDay(), 23, 59, 59);
        months.push_back({day, end, ledger.GetSumme(account, day, end)});
    }
    return months;
}
