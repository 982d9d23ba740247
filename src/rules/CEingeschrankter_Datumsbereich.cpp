#include "rules/CEingeschrankter_Datumsbereich.h"

#include "platform/Clock.h"
#include "resources/menus.h"
#include "resources/strings/group_rules.h"
#include "rules/Regeln.h"
#include "tree/Changes.h"
#include "util/Dates.h"
#include "util/Strings.h"

using Regel = CEingeschrankter_Datumsbereich;

// clang-format off
const EntryType Regel::Type = Describe<Regel>("Eingeschrankter_Datumsbereich")
    .displayName("Eingeschränkter Datumsbereich")
    .field("Min. Datum", &Regel::Min__Datum).missingIsNow().emptyIsNull().invalidInXml("Invalid DateTime")
    .field("Max. Datum", &Regel::Max__Datum).missingIsNow().emptyIsNull().invalidInXml("Invalid DateTime")
    .record(1, "Min__Datum, Max__Datum")
    .onSpider([](Regel& r, CspCheckRegelBuchungsgruppe& m) { r.CheckBuchung(m); })
    .menu(Menu::Eingeschrankter_Datumsbereich);
// clang-format on

Regel::CEingeschrankter_Datumsbereich() : Min__Datum(TruncatedToDay(GetCurrentTime())), Max__Datum(Min__Datum) {}

CString Regel::GetCaption() const { return DateStr(Min__Datum) + "-" + DateStr(Max__Datum); }

void Regel::SetDatum(const COleDateTime& date) {
    ChangeEntry(*this, [&] { Min__Datum = TruncatedToDay(date); });
}

void Regel::CheckBuchung(CspCheckRegelBuchungsgruppe& check) const {
    // A new rule demands nothing yet: its form wants two days.
    if (IsNewEntry() && Min__Datum == Max__Datum) return;
    const COleDateTime date = check.Buchung->GetDatum();
    // Whole days are compared: bounds from files may carry a time that nobody sees.
    if (!date.IsValid() || IsDateInRange(date, Min__Datum, Max__Datum)) return;
    check.Beanstande(
        FormatStr(LoadStr(Str::OutsideDateRange), {DateStr(Min__Datum), DateStr(Max__Datum)}, FormatStyle::Printf));
}
