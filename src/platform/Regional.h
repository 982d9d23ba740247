// How numbers and dates are written where the user lives. Read once from the system; tests set their own.
#pragma once

#include "platform/CString.h"

struct RegionalSettings {
    char DecimalSeparator = ',';
    // "%d" and "%m" with two digits, "%e" day and "%n" month without leading zero, "%Y" the year with four digits.
    CString ShortDate = "%d.%m.%Y";
    CString Time = "%H:%M:%S";
    CString LocaleName = "de-DE";
    int FirstDayOfWeek = 0;  // 0 Monday to 6 Sunday
    int FirstWeekRule = 2;   // 0: the week of 1 January, 1: the first full week, 2: the first with at least four days

    static RegionalSettings German() { return {}; }
    static RegionalSettings American() { return Of("en-US"); }
    static RegionalSettings British() { return Of("en-GB"); }
    // What people use in a language and country, as "de-DE" names them.
    static RegionalSettings Of(const CString& localeName);
    static RegionalSettings FromSystem();
};

const RegionalSettings& GetRegionalSettings();
void SetRegionalSettings(const RegionalSettings& settings);
