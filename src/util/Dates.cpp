#include "util/Dates.h"

#include <ctime>
#include <initializer_list>

#include "platform/Clock.h"
#include "platform/Regional.h"
#include "resources/strings/dates.h"
#include "util/Numbers.h"
#include "util/Scanner.h"
#include "util/Split.h"
#include "util/Strings.h"

namespace {

constexpr int DaysPerWeek = 7;

// Writes a date by a pattern of Regional.h, which also knows the year with two digits ("%y") and strftime's times.
CString Format(const CString& pattern, const COleDateTime& date) {
    CString text;
    for (size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] != '%' || i + 1 == pattern.size()) {
            text += pattern[i];
            continue;
        }
        switch (pattern[++i]) {
            case 'd':
                text += IntStrPadded(date.GetDay(), 2);
                break;
            case 'e':
                text += IntStrPadded(date.GetDay(), 0);
                break;
            case 'm':
                text += IntStrPadded(date.GetMonth(), 2);
                break;
            case 'n':
                text += IntStrPadded(date.GetMonth(), 0);
                break;
            case 'Y':
                text += IntStrPadded(date.GetYear(), 4);
                break;
            case 'y':
                text += IntStrPadded(date.GetYear() % 100, 2);
                break;
            case 'H':
                text += IntStrPadded(date.GetHour(), 2);
                break;
            case 'I':
                text += IntStrPadded((date.GetHour() + 11) % 12 + 1, 2);
                break;
            case 'M':
                text += IntStrPadded(date.GetMinute(), 2);
                break;
            case 'S':
                text += IntStrPadded(date.GetSecond(), 2);
                break;
            case 'p':
                text += date.GetHour() < 12 ? "AM" : "PM";
                break;
        }
    }
    return text;
}

enum class Order { DayMonth, MonthDay, YearMonth };

Order UserOrder() {
    const CString& pattern = GetRegionalSettings().ShortDate;
    const size_t day = pattern.find_first_of("de"), month = pattern.find_first_of("mn"), year = pattern.find('Y');
    return year < month ? Order::YearMonth : month < day ? Order::MonthDay : Order::DayMonth;
}

// A date with points begins with its day, unless the user's own dates have points too.
Order GetOrder(const CString& text) {
    return text.Contains(".") && !GetRegionalSettings().ShortDate.Contains(".") ? Order::DayMonth : UserOrder();
}

// The numbers in a typed date or time, with what stands between them.
struct NumberGroups {
    int Count = 0;
    int Value[3] = {};
    size_t Digits[3] = {};

    // Reads up to three numbers, each behind one of the separators; blanks may stand around them. Advances to what
    // follows.
    NumberGroups(std::string_view& text, std::string_view separators) {
        while (true) {
            const size_t digits = std::min(text.find_first_not_of("0123456789"), text.size());
            if (digits == 0 || digits > 4) return;
            Digits[Count] = digits;
            for (char digit : text.substr(0, digits)) Value[Count] = Value[Count] * 10 + digit - '0';
            ++Count;
            text.remove_prefix(digits);
            SkipBlanks(text);
            if (text.empty() || separators.find(text.front()) == separators.npos || Count == 3) return;
            text.remove_prefix(1);
            SkipBlanks(text);
        }
    }

    static void SkipBlanks(std::string_view& text) {
        text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    }
};

int FullYear(int year, size_t digits) {
    if (digits > 2) return digits == 4 ? year : -1;
    return year + (year < 50 ? 2000 : 1900);
}

// Reads date and time. A date without a year gets "missingYear".
COleDateTime ParseRegional(std::string_view text, Order first, int missingYear = -1) {
    NumberGroups::SkipBlanks(text);
    const NumberGroups date(text, "./-");
    if (date.Count < 2 || (date.Count == 2 && missingYear < 0)) return COleDateTime::Invalid();

    NumberGroups time(text, ":");
    if (time.Count == 1) return COleDateTime::Invalid();
    if (text.size() >= 2 && time.Count > 0) {
        const CString half = CString(text.substr(0, 2)).MakeUpper();
        if ((half == "AM" || half == "PM") && time.Value[0] >= 1 && time.Value[0] <= 12) {
            time.Value[0] = time.Value[0] % 12 + (half == "PM" ? 12 : 0);
            text.remove_prefix(2);
            NumberGroups::SkipBlanks(text);
        }
    }
    if (!text.empty()) return COleDateTime::Invalid();

    const auto build = [&](int year, int month, int day) {
        return COleDateTime(year, month, day, time.Value[0], time.Value[1], time.Value[2]);
    };
    const auto& [a, b, c] = date.Value;
    if (date.Digits[0] > 2) {
        return date.Count == 3 && date.Digits[1] <= 2 && date.Digits[2] <= 2 ? build(FullYear(a, date.Digits[0]), b, c)
                                                                             : COleDateTime::Invalid();
    }
    if (date.Digits[1] > 2) return COleDateTime::Invalid();

    const int year = date.Count == 3 ? FullYear(c, date.Digits[2]) : missingYear;
    // A date that makes no sense in the user's order is read in the others.
    for (Order order : {first, Order::DayMonth, Order::MonthDay}) {
        COleDateTime result = COleDateTime::Invalid();
        if (order == Order::DayMonth) result = build(year, b, a);
        if (order == Order::MonthDay) result = build(year, a, b);
        if (order == Order::YearMonth && date.Count == 3 && date.Digits[2] <= 2) result = build(FullYear(a, 2), b, c);
        if (result.IsValid()) return result;
    }
    return COleDateTime::Invalid();
}

// The same; or else the day of a year-month-day with anything behind it, as other programs write
// "2022-03-31T10:00:00Z".
COleDateTime Parse(const CString& text, Order first, int missingYear = -1) {
    const COleDateTime date = ParseRegional(text, first, missingYear);
    if (date.IsValid()) return date;
    // The time may bring a "-" of its own, before its zone.
    const auto parts = SplitQuoted(text.substr(0, text.find('T')), '-');
    if (parts.size() != 3 || StrToInt(parts[0]) <= 1000) return date;
    return {StrToInt(parts[0]), StrToInt(parts[1]), StrToInt(parts[2])};
}

// 00:00 of its day; a date that is not valid stays so.
COleDateTime DayOf(const COleDateTime& date) {
    return date.IsValid() ? COleDateTime(std::floor(date.Linear() + COleDateTime::HalfSecond)) : date;
}

COleDateTime WeekStart(const COleDateTime& date) {
    const int daysSinceMonday = date.GetDayOfWeek() + DaysPerWeek - 2;
    return date - (daysSinceMonday + DaysPerWeek - GetRegionalSettings().FirstDayOfWeek) % DaysPerWeek;
}

}  // namespace

CString DateStr(const COleDateTime& date) {
    if (date.GetStatus() == COleDateTime::null) return {};
    return date.GetYear() < 0 ? CString("??.??.????") : Format(GetRegionalSettings().ShortDate, date);
}

CString TimeStr(const COleDateTime& date) { return date.GetYear() < 0 ? CString() : Format("%H:%M:%S", date); }

CString DateTimeStr(const COleDateTime& date) { return DateStr(date) + " " + TimeStr(date); }

CString NowTimeStr() { return Format(GetRegionalSettings().Time, GetCurrentTime()); }

CString DateKeyStr(const COleDateTime& date) {
    return date.GetYear() < 0 ? CString("00000000") : Format("%Y%m%d", date);
}

CString WeekdayStr(const COleDateTime& date) {
    constexpr StringId Names[] = {Str::Saturday,  Str::Sunday,   Str::Monday, Str::Tuesday,
                                  Str::Wednesday, Str::Thursday, Str::Friday};
    const int day = date.GetDayOfWeek();
    return day < 0 ? CString() : LoadStr(Names[day % DaysPerWeek]);
}

CString GetDateFormatPattern() {
    CString pattern = GetRegionalSettings().ShortDate;
    // "%e" in it tells that a date may have a single digit for the day or the month.
    if (pattern.Replace("%n", "%m") > 0) pattern.Replace("%d", "%e");
    return pattern;
}

CString DateStrShortYear(const COleDateTime& date) {
    if (date.GetYear() < 0) return DateStr(date);
    CString pattern = GetRegionalSettings().ShortDate;
    pattern.Replace("%Y", "%y");
    return Format(pattern, date);
}

CString MonthNameDateToStr(const CString& text) {
    static constexpr const char* Months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                             "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    CScanner scanner(text + " ");
    CString month = scanner.GetWord();
    const CString day = scanner.GetWord(), year = scanner.GetWord();
    const auto found = std::find(std::begin(Months), std::end(Months), month);
    if (found != std::end(Months)) month = IntStr(static_cast<int>(found - Months) + 1);
    return day + "." + month + "." + year;
}

CString DateFileStr(const COleDateTime& date) {
    if (date.GetYear() < 0) return {};
    const bool hasTime = !(date == DayOf(date));
    return Format(hasTime ? "%d.%m.%Y %H:%M:%S" : "%d.%m.%Y", date);
}

COleDateTime ParseDateFile(const CString& text) { return Parse(text, GetOrder(text)); }

COleDateTime ParseDateTimeStr(const CString& text) { return ParseRegional(text, UserOrder()); }

COleDateTime ParseDate(const CString& text) { return DayOf(Parse(text, UserOrder())); }

COleDateTime ParseDateInput(const CString& text) {
    const COleDateTime today = DayOf(GetCurrentTime());
    const COleDateTime date = DayOf(Parse(text, GetOrder(text), today.GetYear()));
    if (date.IsValid()) return date;

    const CString input = text.Trimmed();
    if (input.find_first_not_of("0123456789") == CString::npos) {
        const int number = StrToInt(input);
        const size_t digits = input.size();
        if (digits == 1 || digits == 2) return COleDateTime(today.GetYear(), today.GetMonth(), number);
        if (digits != 4 && digits != 6 && digits != 8) return COleDateTime::Invalid();

        // In the user's order, with or without the year.
        const Order order = UserOrder();
        int year = today.GetYear(), days = number;
        if (digits > 4) {
            const int years = digits == 8 ? 10000 : 100;
            year = order == Order::YearMonth ? number / 10000 : number % years;
            days = order == Order::YearMonth ? number % 10000 : number / years;
            if (digits == 6) year += 2000;
            // Another order than the user's: "20221231" is no day of the year 1231.
            if (year < 1900) return COleDateTime::Invalid();
        }
        const int first = days / 100, second = days % 100;
        return order == Order::DayMonth ? COleDateTime(year, second, first) : COleDateTime(year, first, second);
    }

    // "-" alone is yesterday, and each day more counts from there.
    const double days = StrToInt(input.Mid(1).Trimmed());
    COleDateTime result = COleDateTime::Invalid();
    if (input[0] == '+') result = today + days;
    if (input[0] == '-') result = today - (days + 1);
    return result.GetYear() < 0 ? COleDateTime::Invalid() : result;
}

void InvalidDate(COleDateTime& date) { date = COleDateTime::Invalid(); }

void MakeValid(COleDateTime& date) {
    if (date.GetStatus() == COleDateTime::invalid) date = COleDateTime(1999, 1, 1);
}

void TruncateToDay(COleDateTime& date) {
    if (date.GetStatus() == COleDateTime::null) return InvalidDate(date);
    date = DayOf(date);
    MakeValid(date);
}

COleDateTime TruncatedToDay(COleDateTime date) {
    TruncateToDay(date);
    return date;
}

bool IsEqualDate(const COleDateTime& a, const COleDateTime& b) { return a.IsValid() && a == b; }

bool IsSameDay(const COleDateTime& a, const COleDateTime& b) {
    return a.GetStatus() == b.GetStatus() && (!a.IsValid() || DayOf(a) == DayOf(b));
}

bool IsOlder(const COleDateTime& a, const COleDateTime& b) { return b.IsValid() && (!a.IsValid() || a < b); }

bool IsNewer(const COleDateTime& a, const COleDateTime& b) { return IsOlder(b, a); }

bool IsOlderOrEqual(const COleDateTime& a, const COleDateTime& b) { return b.IsValid() && (!a.IsValid() || a <= b); }

bool IsNewerOrEqual(const COleDateTime& a, const COleDateTime& b) { return IsOlderOrEqual(b, a); }

int CompareDays(const COleDateTime& a, const COleDateTime& b) {
    const COleDateTime dayA = TruncatedToDay(a), dayB = TruncatedToDay(b);
    return dayA == dayB ? 0 : dayA > dayB ? 1 : -1;
}

bool IsDateInRange(const COleDateTime& date, const COleDateTime& from, const COleDateTime& to) {
    const COleDateTime day = TruncatedToDay(date);
    return (!from.IsValid() || day >= DayOf(from)) && (!to.IsValid() || day <= DayOf(to));
}

COleDateTime FirstDayOfNextMonth(const COleDateTime& date) {
    const int year = date.GetYear(), month = date.GetMonth();
    return month == 12 ? COleDateTime(year + 1, 1, 1) : COleDateTime(year, month + 1, 1);
}

COleDateTime FirstDayOfPrevMonth(const COleDateTime& date) {
    const int year = date.GetYear(), month = date.GetMonth();
    return month == 1 ? COleDateTime(year - 1, 12, 1) : COleDateTime(year, month - 1, 1);
}

COleDateTime LastDayOfMonth(const COleDateTime& date) {
    const COleDateTime next = FirstDayOfNextMonth(date);
    return next.IsValid() ? next - 1 : next;
}

COleDateTime NextDay(const COleDateTime& date) { return date + 1; }

COleDateTime DateIn2022(int month, int day) { return COleDateTime(2022, month, day); }

COleDateTime GetNow() { return GetCurrentTime(); }

int GetCalendarWeek(const COleDateTime& date) {
    const int year = date.GetYear();
    if (year < 0) return 0;
    // How many days of a week must lie in the new year for it to be the first one, by rule.
    static constexpr int NeededDays[] = {1, DaysPerWeek, 4};
    const int needed = NeededDays[GetRegionalSettings().FirstWeekRule];

    const COleDateTime week = WeekStart(DayOf(date));
    for (int y : {year + 1, year, year - 1}) {
        const COleDateTime newYear(y, 1, 1);
        if (!newYear.IsValid()) continue;
        COleDateTime firstWeek = WeekStart(newYear);
        if (DaysPerWeek - (newYear - firstWeek).GetDays() < needed) firstWeek = firstWeek + DaysPerWeek;
        if (week >= firstWeek) return (week - firstWeek).GetDays() / DaysPerWeek + 1;
    }
    return 0;
}

COleDateTime LocalToUtc(const COleDateTime& local) {
    if (local.GetYear() < 0) return local;
    std::tm time = {};
    time.tm_year = local.GetYear() - 1900;
    time.tm_mon = local.GetMonth() - 1;
    time.tm_mday = local.GetDay();
    time.tm_hour = local.GetHour();
    time.tm_min = local.GetMinute();
    time.tm_sec = local.GetSecond();
    time.tm_isdst = -1;
    std::mktime(&time);
    return local - time.tm_gmtoff / 86400.0;
}
