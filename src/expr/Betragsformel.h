// The amount formula of bookings, templates and report texts: numbers, + - * /, parentheses, ROUND, values of the entry
// it belongs to, and account balances.
#pragma once

#include <optional>

#include "platform/CString.h"

// What a formula asks of its surroundings.
class Formelkontext {
public:
    virtual ~Formelkontext() = default;
    // A value of the entry by the name of its property ("Betrag als Zahl", "DBetrag", "Summe" …).
    virtual double GetWert(const CString& property) = 0;
    // The balance of the account that the text names, over the project's date range; or the one carried into it.
    virtual double GetSaldo(const CString& account, bool carriedIn) = 0;
};

// Nothing when the text is no formula. A division by zero has a value that no amount has (see IsMarker).
std::optional<double> BerechneFormel(const CString& formula, Formelkontext& context);
constexpr double DivisionByZero = 99999999999.0;
