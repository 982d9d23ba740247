// A range of days; both ends belong to it. A range with an end that is not valid counts no months and no days.
#pragma once

#include "platform/COleDateTime.h"
#include "platform/CString.h"

class CDateRange {
public:
    CDateRange() = default;
    CDateRange(const COleDateTime& from, const COleDateTime& to) : From(from), To(to) {}

    COleDateTime From = COleDateTime::Invalid(), To = COleDateTime::Invalid();

    bool IsValid() const { return From.IsValid() && To.IsValid(); }
    // The range from the day after this one's end.
    CDateRange Following(const COleDateTime& to) const { return {To + 1, to}; }
    CString ToString() const;
    // The number of calendar months that the range touches.
    int GetMonthCount() const;
    int GetDayCount() const { return IsValid() ? (To - From).GetDays() + 1 : 0; }
    // Not valid where the ranges have nothing in common.
    CDateRange Intersect(const CDateRange& other) const;
    int GetCommonMonthCount(const CDateRange& other) const { return Intersect(other).GetMonthCount(); }
    int GetCommonDayCount(const CDateRange& other) const { return Intersect(other).GetDayCount(); }
};
