#include "accounts/Monate.h"

#include "accounts/CKonto.h"
#include "project/CProjekt.h"
#include "util/Dates.h"

std::vector<COleDateTime> GetMonatsgrenzen(CTreeDocument& document) {
    const CProjekt* project = document.GetRootEntry().As<CProjekt>();
    if (!project) return {};
    auto [from, to] = Hauptbuch::Get(document).GetDatumsbereich();
    if (project->Datumsbereich && project->min__Datum.IsValid()) from = project->min__Datum;
    if (project->Datumsbereich && project->max__Datum.IsValid()) to = project->max__Datum;
    if (!from.IsValid() || !to.IsValid() || to < TruncatedToDay(from)) return {};

    std::vector<COleDateTime> bounds = {TruncatedToDay(from)};
    while (bounds.back() <= to) bounds.push_back(FirstDayOfNextMonth(bounds.back()));
    // The calendar ends with the year 9999.
    if (!bounds.back().IsValid()) bounds.back() = COleDateTime(COleDateTime(9999, 12, 31).GetValue() + 1);
    return bounds;
}
