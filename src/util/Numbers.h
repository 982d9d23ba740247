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
// The same, and nothing for 0.00.
CString BetragStrOrEmpty(double value);

// Whether the value can be counted in cents: a number, and not an absurdly large one.
bool IsBetrag(double value);
// Rounded to cents as "%.2f" rounds.
double RoundBetrag(double value);
// The same in whole cents, for sums.
int64_t ToCents(double value);
inline double FromCents(int64_t cents) { return static_cast<double>(cents) / 100; }

// A number as people type it: "1.234,56", "1234.5", "1.234.567".
double StrToDouble(const CString& text);
// The same for an amount, which has no three decimals: a lone "group" in front of three digits groups thousands.
double StrToBetrag(CString number, char group);
// An amount as files bring it, whatever the language: also "-1.080", "1 250,50" and "12,50-". Reads the amount that the
// text begins with or, with "alone", the one that it consists of, beside a currency.
std::optional<double> ParseBetrag(std::string_view text, bool alone = false);
// The decimal separator that an amount of a file shows. 0 for "1080", and for "1.080", which can be read in two ways.
char FindDecimal(std::string_view amount);
// Makes "1.0800" or "1080" of "1.080", once other amounts of the file have shown its decimal separator.
void MakeClear(CString& amount, char decimal);
inline constexpr std::string_view Currencies[] = {"€", "EUR", "$", "£", "CHF"};
double ParseLocaleNumber(const CString& text, bool userLocale);
bool IsNumber(const CString& text);

char GetLocaleDecimalSeparator();
char GetLocaleGroupSeparator();
CString GetDecimalSeparator();
CString GetUserLocaleName();
