// Dates as texts, as the user types them, and by the calendar.
#pragma once

#include "platform/COleDateTime.h"
#include "platform/CString.h"

// Dates and times as the user's settings write them.
CString DateStr(const COleDateTime& date);
CString TimeStr(const COleDateTime& date);
CString DateTimeStr(const COleDateTime& date);
CString NowTimeStr();
CString DateKeyStr(const COleDateTime& date);
CString WeekdayStr(const COleDateTime& date);
CString GetDateFormatPattern();
CString DateStrShortYear(const COleDateTime& date);
CString MonthNameDateToStr(const CString& text);

// A date as files hold it, whatever the settings: day.month.year, and " hour:minute:second" where there is a time of
// day.
CString DateFileStr(const COleDateTime& date);
// Reads that form first, then year-month-day, then all that ParseDate reads.
COleDateTime ParseDateFile(const CString& text);

COleDateTime ParseDate(const CString& text);
// What is typed into a date field: also "5", "15", "1504", "150422", "15042022", "+3", "-3".
COleDateTime ParseDateInput(const CString& text);
COleDateTime ParseDateTimeStr(const CString& text);

inline bool IsValidDate(const COleDateTime& date) { return date.IsValid(); }
void InvalidDate(COleDateTime& date);
void MakeValid(COleDateTime& date);
void TruncateToDay(COleDateTime& date);
COleDateTime TruncatedToDay(COleDateTime date);

bool IsEqualDate(const COleDateTime& a, const COleDateTime& b);
bool IsSameDay(const COleDateTime& a, const COleDateTime& b);
// Compares to the bit, also where there is no date.
inline bool IsIdentical(const COleDateTime& a, const COleDateTime& b) {
    return a.GetStatus() == b.GetStatus() && a.GetValue() == b.GetValue();
}
bool IsOlder(const COleDateTime& a, const COleDateTime& b);
bool IsNewer(const COleDateTime& a, const COleDateTime& b);
bool IsOlderOrEqual(const COleDateTime& a, const COleDateTime& b);
bool IsNewerOrEqual(const COleDateTime& a, const COleDateTime& b);
int CompareDays(const COleDateTime& a, const COleDateTime& b);
bool IsDateInRange(const COleDateTime& date, const COleDateTime& from, const COleDateTime& to);

COleDateTime FirstDayOfNextMonth(const COleDateTime& date);
COleDateTime FirstDayOfPrevMonth(const COleDateTime& date);
COleDateTime LastDayOfMonth(const COleDateTime& date);
COleDateTime NextDay(const COleDateTime& date);
COleDateTime DateIn2022(int month, int day);
COleDateTime GetNow();
int GetCalendarWeek(const COleDateTime& date);
COleDateTime LocalToUtc(const COleDateTime& local);
