#include "util/CDateRange.h"

#include <algorithm>

#include "util/Dates.h"
#include "util/Strings.h"

CString CDateRange::ToString() const { return FormatStr("%1-%2", {DateStr(From), DateStr(To)}); }

int CDateRange::GetMonthCount() const {
    if (!IsValid() || CompareDays(From, To) > 0) return 0;
    return (To.GetYear() - From.GetYear()) * 12 + To.GetMonth() - From.GetMonth() + 1;
}

CDateRange CDateRange::Intersect(const CDateRange& other) const {
    if (!IsValid() || !other.IsValid()) return {};
    const CDateRange common(std::max(From, other.From), std::min(To, other.To));
    return common.From > common.To ? CDateRange() : common;
}
