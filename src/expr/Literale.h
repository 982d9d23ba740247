// The smallest parts of the languages: numbers, quoted texts and names.
#pragma once

#include "expr/CSprachelement.h"

// «-1.5». A comma ends the number, unlike in an amount formula.
struct Cnum_double : CSprachelement {
    double Value = 0;
};
std::unique_ptr<Cnum_double> ParseNumDouble(CScanner& scanner);

// A whole number without a sign.
struct Cnum : CSprachelement {
    int Value = 0;
};
std::unique_ptr<Cnum> ParseNum(CScanner& scanner);

// A text in quotes. There are no escapes, and without its closing quote the text runs to the end.
struct Cstring_expression : CSprachelement {
    const CString& Evaluate() const { return Text; }
    CString Text;
};
std::unique_ptr<Cstring_expression> ParseQuotedString(CScanner& scanner, char quote = '"');

struct Cid : CSprachelement {
    CString Name;
};
std::unique_ptr<Cid> ParseId(CScanner& scanner);

// The name of a script: between double quotes, between vertical bars, or left out. Never null.
struct CZeichenkette : Cstring_expression {
    enum class Art { Normal, NichtZuUebersetzen, Leer };
    Art Kind = Art::Leer;
};
std::unique_ptr<CZeichenkette> ParseZeichenketteAlternative(CScanner& scanner);
