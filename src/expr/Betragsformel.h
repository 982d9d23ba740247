// The amount formula of bookings, templates and report texts: numbers, + - * /, parentheses, ROUND, values of the entry
// it belongs to, and account balances.
#pragma once

#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "platform/CString.h"

// What a formula asks of its surroundings.
class Formelkontext {
public:
    virtual ~Formelkontext() = default;
    // False once something was divided by zero, or read that has no value itself: the result is no amount then.
    bool Vollstandig = true;

    // A value of the entry by the name of its property: "Betrag als Zahl" (B), "DBetrag" ($), "Summe" (SUM),
    // "Summe Soll" (SUMS), "Summe Haben" (SUMH).
    virtual double GetWert(const CString& property) = 0;
    // The balance of the account that the text names, over the project's date range; or the one carried into it.
    virtual double GetSaldo(const CString& account, bool carriedIn) = 0;
};

// Nothing when the text does not begin with a formula; what stands behind one is ignored. Nothing either for a formula
// that goes too deep (Formeltiefe.h), holds a number like "1.234,56", or gives what is too large for an amount.
std::optional<double> BerechneFormel(const CString& formula, Formelkontext& context);
// What a division by zero gives.
constexpr double DivisionByZero = 99999999999.0;

// The formula's value as report texts show it, with the width and the number of decimals behind the formula: "B:10:1".
// The width cuts decimals only: an amount that it would falsify is written in full. Nothing also where the result is no
// amount.
std::optional<CString> FormatiereFormel(const CString& formula, Formelkontext& context);

// What a text between two "$" means in a report: "800 a month for " is no formula, and neither is "800". Only a text
// that can be read as a formula to its end counts, with or without width and decimals. With a width of more than one,
// amounts are lined up.
enum class Textformel { Keine, Einzeln, Ausgerichtet };
Textformel LiesTextformel(const CString& text);

// The formula for a booking whose debit and credit are exchanged, as in all bookings below it: SUMS and SUMH change
// places.
CString TauscheSeiten(const CString& formula);

// Where a formula may be meant otherwise than it is computed.
struct Formelbefunde {
    CString Ungelesen;  // what the amount leaves out, or why there is none
    // Numbers that a field for an amount reads otherwise or not at all, with their values here: 1.25 for "1.250".
    std::vector<std::pair<CString, double>> Zahlen;
    std::vector<CString> Konten;  // all accounts that the formula names
};
Formelbefunde PrufeFormel(const CString& formula);

// The formula with other texts for the accounts that it names.
CString BenenneKontenUm(const CString& formula, const std::function<CString(const CString&)>& rename);
