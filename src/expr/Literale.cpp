#include "expr/Literale.h"

#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

// Letters behind the digits belong to the word, and the error lies behind it.
bool AppendDigits(CScanner& scanner, CString& number, Syntaxerror error) {
    const CString word = scanner.GetWord();
    number += word;
    if (CScanner::IsDigit(word[0])) return true;
    OfferError(scanner, error);
    return false;
}

}  // namespace

std::unique_ptr<Cnum_double> ParseNumDouble(CScanner& scanner) {
    return Rule::Parse<Cnum_double>(scanner, Syntaxerror::None, [&](Cnum_double& literal) {
        const bool negative = scanner.Match("-");
        if (!negative) scanner.Match("+");
        CString number;
        if (!AppendDigits(scanner, number, Syntaxerror::Number)) return false;
        if (scanner.Match(".")) {
            number += '.';
            if (!AppendDigits(scanner, number, Syntaxerror::Decimals)) return false;
        }
        literal.Value = (negative ? -1 : 1) * StrToDouble(number);
        return true;
    });
}

std::unique_ptr<Cnum> ParseNum(CScanner& scanner) {
    return Rule::Parse<Cnum>(scanner, Syntaxerror::None, [&](Cnum& literal) {
        CString number;
        if (!AppendDigits(scanner, number, Syntaxerror::WholeNumber)) return false;
        literal.Value = StrToInt(number);
        return true;
    });
}

std::unique_ptr<Cstring_expression> ParseQuotedString(CScanner& scanner, char quote) {
    return Rule::Parse<Cstring_expression>(scanner, Syntaxerror::Missing, [&](Cstring_expression& literal) {
        if (!scanner.Match(CString(1, quote))) return false;
        scanner.ReadUntil(literal.Text, quote);
        return true;
    });
}

std::unique_ptr<Cid> ParseId(CScanner& scanner) {
    return Rule::Parse<Cid>(scanner, Syntaxerror::Name, [&](Cid& id) {
        const int start = scanner.ReadWord(id.Name);
        const char first = ToUpper(id.Name[0]);
        if ((first >= 'A' && first <= 'Z') || first == '_') return true;
        scanner.Pos = start;
        return false;
    });
}

std::unique_ptr<CZeichenkette> ParseZeichenketteAlternative(CScanner& scanner) {
    using Art = CZeichenkette::Art;
    auto text = std::make_unique<CZeichenkette>();
    text->SourcePos = scanner.SkipSeparators();
    for (const auto& [quote, kind] : {std::pair('"', Art::Normal), std::pair('|', Art::NichtZuUebersetzen)}) {
        if (const auto quoted = ParseQuotedString(scanner, quote)) {
            text->Text = quoted->Text;
            text->Kind = kind;
            break;
        }
    }
    return text;
}
