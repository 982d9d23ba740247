#include "expr/Ausdrucke.h"

#include <climits>
#include <cmath>
#include <ranges>

#include "platform/Clock.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Strings.h"

int CutToInt(double value) {
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp<double>(value, INT_MIN, INT_MAX));
}

bool Operanden::Read(CScanner& scanner, std::string_view syntax, Syntaxerror error) {
    const bool matched = Rule::Try(scanner, error, [&] {
        return std::ranges::all_of(std::views::split(syntax, ' '), [&](const auto& part) {
            return ReadPart(scanner, std::string_view(part.begin(), part.end()));
        });
    });
    if (!matched) *this = {};
    return matched;
}

bool Operanden::ReadPart(CScanner& scanner, std::string_view part) {
    if (part == "n") return m_numbers.emplace_back(ParseZahlAusdruck(scanner)) != nullptr;
    if (part == "c") return (m_condition = ParseVergleich(scanner)) != nullptr;
    if (part == "#") return (m_numberLiteral = ParseNumDouble(scanner)) != nullptr;
    if (part == "\"\"" || part == "''" || part == "||")
        return (m_textLiteral = ParseQuotedString(scanner, part[0])) != nullptr;
    if (part == "t" || part == "tt") {
        do m_texts.push_back(ParseStringAusdruck(scanner));
        while (part == "tt" && scanner.Match(","));
        return true;
    }
    if (!scanner.Match(part)) return false;
    if (part == ")") Rule::Ascend();
    return part != "(" || Rule::Descend();
}

double Operanden::Number(int index) const { return m_numbers[index]->Evaluate(); }
CString Operanden::Text(int index) const { return m_texts[index]->Evaluate(); }
bool Operanden::Condition() const { return m_condition->Evaluate(); }

namespace {

using Ops = const Operanden&;

// Numbers

// Stands for a result that does not exist.
constexpr double Impossible = 99999999999.0;

// A whole number from 1 to the limit, and one more at the highest draw.
double Random(double limit) {
    constexpr int Highest = 32767;
    return 1.0 + CutToInt(std::rand() % (Highest + 1) * limit / Highest);
}

constexpr Faktor<double>::Alternative ZahlFaktoren[] = {
    {"#", [](Ops o) { return o.NumberLiteral(); }},
    {"( n )", [](Ops o) { return o.Number(0); }},
    {"SQRT ( n )", [](Ops o) { return std::sqrt(o.Number(0)); }},
    {"SQR ( n )", [](Ops o) { return std::pow(o.Number(0), 2); }},
    {"ABS ( n )", [](Ops o) { return std::abs(o.Number(0)); }},
    {"RND ( n )", [](Ops o) { return Random(o.Number(0)); }},
};

// A power binds no tighter than a product.
constexpr CZahlAusdruck::Term::Operator Punktrechnung[] = {
    {"*", [](double left, double right) { return left * right; }},
    {"/", [](double left, double right) { return right == 0 ? Impossible : left / right; }},
    {"^", [](double left, double right) { return left >= 0 ? std::pow(left, right) : Impossible; }},
};

constexpr Kette<CZahlAusdruck::Term>::Operator Strichrechnung[] = {
    {"+", [](double left, double right) { return left + right; }},
    {"-", [](double left, double right) { return left - right; }},
};

// Texts

CString Replaced(CString text, std::initializer_list<std::pair<const char*, CString>> replacements) {
    for (const auto& [from, to] : replacements) text.Replace(from, to);
    return text;
}

CString WithoutUmlauts(const CString& text) {
    return Replaced(text, {{"Ä", "Ae"}, {"Ü", "Ue"}, {"Ö", "Oe"}, {"ä", "ae"}, {"ü", "ue"}, {"ö", "oe"}, {"ß", "ss"}});
}

CString CamelCase(const CString& words) {
    CString text = WithoutUmlauts(words);
    for (size_t i = 1; i < text.size(); ++i)
        if (text[i - 1] == ' ' && text[i] >= 'a' && text[i] <= 'z') text[i] = ToUpper(text[i]);
    text.Remove(' ');
    return MakeIdentifier(text);
}

CString Reversed(const CString& text) { return {text.rbegin(), text.rend()}; }
CString SpanIncluding(const CString& text, const CString& set) { return text.substr(0, text.find_first_not_of(set)); }
CString SpanExcluding(const CString& text, const CString& set) { return text.substr(0, text.find_first_of(set)); }
CString Literal(Ops o) { return o.TextLiteral(); }

constexpr Faktor<CString>::Alternative StringFaktoren[] = {
    {"\"\"", Literal},
    {"''", Literal},
    {"||", Literal},
    {"NUMBERSTR ( n , n )", [](Ops o) { return DoubleStr({}, o.Int(1), o.Number(0)); }},
    {"MAKEUPPER ( t )",
     [](Ops o) {
         return Replaced(o.Text(0).Upper(), {{"ß", "S"}});
     }},
    {"MAKELOWER ( t )", [](Ops o) { return o.Text(0).Lower(); }},
    {"MAKEREVERSE ( t )", [](Ops o) { return Reversed(o.Text(0)); }},
    {"MID ( t , n , n )", [](Ops o) { return o.Text(0).Mid(o.Int(0), o.Int(1)); }},
    {"RIGHT ( t , n )", [](Ops o) { return o.Text(0).Right(o.Int(0)); }},
    {"LEFT ( t , n )", [](Ops o) { return o.Text(0).Left(o.Int(0)); }},
    {"TRIM ( t )", [](Ops o) { return o.Text(0).Trim(" \t\r\n"); }},
    {"CAMELCASE ( t )", [](Ops o) { return CamelCase(o.Text(0)); }},
    {"IDENTIFER ( t )", [](Ops o) { return MakeIdentifier(WithoutUmlauts(o.Text(0))); }},
    {"SPANINCLUDING ( t , t )", [](Ops o) { return SpanIncluding(o.Text(0), o.Text(1)); }},
    {"SPANEXCLUDING ( t , t )", [](Ops o) { return SpanExcluding(o.Text(0), o.Text(1)); }},
};

// Conditions

// Whether one of the other texts equals the first, without regard to case and to white space at the ends.
bool TextsMatch(Ops o) {
    const CString left = o.Text(0).Upper().Trim();
    for (int i = 1; i < o.GetTextCount(); ++i)
        if (o.Text(i).Upper().Trim() == left) return true;
    return false;
}

bool TextsDiffer(Ops o) { return !TextsMatch(o); }

// Numbers come first: a text expression may be empty, so a comparison of texts needs only its operator to match.
constexpr Faktor<bool>::Alternative VergleichFaktoren[] = {
    {"n = n", [](Ops o) { return o.Number(0) == o.Number(1); }},
    {"( c )", [](Ops o) { return o.Condition(); }},
    {"TRUE", [](Ops) { return true; }},
    {"FALSE", [](Ops) { return false; }},
    {"NOT ( c )", [](Ops o) { return !o.Condition(); }},
    {"n <> n", [](Ops o) { return o.Number(0) != o.Number(1); }},
    {"n > n", [](Ops o) { return o.Number(0) > o.Number(1); }},
    {"n >= n", [](Ops o) { return o.Number(0) >= o.Number(1); }},
    {"n < n", [](Ops o) { return o.Number(0) < o.Number(1); }},
    {"n <= n", [](Ops o) { return o.Number(0) <= o.Number(1); }},
    {"t $= t", TextsMatch},
    {"t $<> t", TextsDiffer},
    {"t = t", TextsMatch},
    {"t <> t", TextsDiffer},
    {"t IN [ tt ]", TextsMatch},
};

}  // namespace

std::unique_ptr<CZahlAusdruck> ParseZahlAusdruck(CScanner& scanner) {
    const auto readFactor = [&](Faktor<double>& factor) { return factor.Read(scanner, ZahlFaktoren); };
    const auto readTerm = [&](CZahlAusdruck::Term& term) { return term.Read(scanner, Punktrechnung, readFactor); };
    return Rule::Parse<CZahlAusdruck>(scanner, Syntaxerror::Missing, [&](CZahlAusdruck& expression) {
        return expression.Terms.Read(scanner, Strichrechnung, readTerm);
    });
}

std::unique_ptr<CStringAusdruck> ParseStringAusdruck(CScanner& scanner) {
    auto text = Rule::Parse<CStringAusdruck>(scanner, Syntaxerror::None, [&](CStringAusdruck& expression) {
        do {
            Faktor<CString> factor;
            if (!factor.Read(scanner, StringFaktoren)) break;
            expression.Factors.push_back(std::move(factor));
        } while (scanner.Match("&"));
        return true;
    });
    // Of a text expression that goes too deep nothing is read.
    return text ? std::move(text) : std::make_unique<CStringAusdruck>();
}

CString CStringAusdruck::Evaluate() const {
    CString text;
    for (const auto& factor : Factors) text += factor.Evaluate();
    if (!text.Contains("[")) return text;
    const COleDateTime now = GetCurrentTime();
    return Replaced(text, {{"[DATE]", DateStr(now)},
                           {"[TIME]", TimeStr(now)},
                           {"[DAY]", IntStrPadded(now.GetDay(), 2)},
                           {"[MONTH]", IntStrPadded(now.GetMonth(), 2)},
                           {"[YEAR]", IntStrPadded(now.GetYear(), 4)},
                           {"[HOUR]", IntStrPadded(now.GetHour(), 2)},
                           {"[MINUTE]", IntStrPadded(now.GetMinute(), 2)}});
}

std::unique_ptr<CVergleich> ParseVergleich(CScanner& scanner) {
    return Rule::Parse<CVergleich>(scanner, Syntaxerror::Missing, [&](CVergleich& condition) {
        const auto readRight = [&](const char* keyword) {
            return Rule::Try(scanner, Syntaxerror::Missing, [&] {
                return scanner.Match(keyword) && condition.Right.Read(scanner, VergleichFaktoren);
            });
        };
        if (!condition.Left.Read(scanner, VergleichFaktoren)) return false;
        condition.Link = readRight("OR") ? CVergleich::Or : readRight("AND") ? CVergleich::And : CVergleich::Alone;
        return true;
    });
}

bool CVergleich::Evaluate() const {
    if (Link == Or) return Left.Evaluate() || Right.Evaluate();
    if (Link == And) return Left.Evaluate() && Right.Evaluate();
    return Left.Evaluate();
}
