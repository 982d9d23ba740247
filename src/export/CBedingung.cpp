#include "export/CBedingung.h"

#include "resources/menus.h"
#include "util/Dates.h"
#include "util/Numbers.h"

// clang-format off
const EntryType CBedingung::Type = Describe<CBedingung>("Bedingung")
    .field("Beziehung", &CBedingung::Beziehung)
    .field("Wert", &CBedingung::Wert)
    .noNoteInRecord()
    .record(1, "Beziehung, Wert")
    .record(2, "note, Beziehung, Wert")
    .record(3).like(2)
    .record(4).like(2)
    .menu(Menu::Bedingung);
// clang-format on

namespace {

constexpr struct {
    const char* Name;
    bool Less, Equal, Greater;
} Relations[] = {{"=", false, true, false}, {"<", true, false, false}, {">", false, false, true},
                 {">=", false, true, true}, {"<=", true, true, false}, {"<>", true, false, true}};

// Compares days or amounts, if the value is written like one. "24-01-05" and "1200" are texts: the numbers of a voucher
// and of an account.
int Compare(const CString& value, const CString& limit) {
    const COleDateTime day = ParseDateFile(value), limitDay = ParseDateFile(limit);
    if (day.IsValid() && limitDay.IsValid() && DateStr(day) == value) return CompareDays(day, limitDay);
    const auto amount = ParseBetrag(value, true), limitAmount = ParseBetrag(limit, true);
    if (amount && limitAmount && value.Contains(GetDecimalSeparator()))
        return *amount < *limitAmount ? -1 : *amount > *limitAmount;
    return value.compare(limit);
}

}  // namespace

std::vector<CString> CBedingung::GetBeziehungen() {
    std::vector<CString> names;
    for (auto& relation : Relations) names.push_back(relation.Name);
    return names;
}

CBedingung::Test CBedingung::MakeTest() const {
    for (auto& relation : Relations) {
        if (Beziehung != relation.Name) continue;
        return [relation, wert = Wert](const CString& value) {
            const int order = relation.Less == relation.Greater ? value.compare(wert) : Compare(value, wert);
            return order < 0 ? relation.Less : order == 0 ? relation.Equal : relation.Greater;
        };
    }
    return {};
}
