// Numbers and amounts as texts, and back.
#pragma once

#include <cstdint>

#include "platform/CString.h"

CString IntStr(int value);
CString IntStrPadded(int value, int width);
// An empty separator is the user's own.
CString DoubleStr(const CString& separator, int decimals, double value);
CString DoubleStrGrouped(const CString& separator, int decimals, double value);
// An amount as the user reads it: two decimals, thousands grouped.
CString BetragStr(double value);
CString BetragStrOrEmpty(const CString& separator, double value);

// Whether it can be counted in cents: a number, and not an absurdly large one.
bool IsBetrag(double value);
// Rounded to cents as "%.2f" rounds.
double RoundBetrag(double value);
// The same in whole cents, for sums.
int64_t ToCents(double value);
inline double FromCents(int64_t cents) { return static_cast<double>(cents) / 100; }

// A number as people type it: "1.234,56", "1234.5", "1.234.567".
double StrToDouble(const CString& text);
double ParseLocaleNumber(const CString& text, bool userLocale);
bool IsNumber(const CString& text);

char GetLocaleDecimalSeparator();
CString GetDecimalSeparator();
CString GetUserLocaleName();
