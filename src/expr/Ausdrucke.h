// Number expressions, text expressions and conditions. A tree can be evaluated any number of times, and that never
// fails. None of them reads variables. The amounts of bookings have a grammar of their own: expr/Betragsformel.h.
#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "expr/Literale.h"

class CStringAusdruck;
class CVergleich;
class CZahlAusdruck;

// «2 + 3 * SQRT(16)»
std::unique_ptr<CZahlAusdruck> ParseZahlAusdruck(CScanner& scanner);
// «"Day [DAY]" & LEFT('abc', 2)». Never null: a text expression may consist of nothing.
std::unique_ptr<CStringAusdruck> ParseStringAusdruck(CScanner& scanner);
// «(1 < 2 AND TRUE) OR "a" IN ["A", "b"]». It takes one AND or OR; a second one stays unread.
std::unique_ptr<CVergleich> ParseVergleich(CScanner& scanner);

// Cuts off the fraction. What is no number counts as 0; numbers out of range stop at the largest or smallest integer.
int CutToInt(double value);

// The operands between the keywords of a rule, each kind in its order.
class Operanden {
public:
    // Reads by a syntax such as "LEFT ( t , n )". Its words are keywords, except for:
    //   n  number expression    t  text expression    c  condition    tt  one text expression or more, with commas
    //   #  number literal       "" '' ||  a text between these quotes
    bool Read(CScanner& scanner, std::string_view syntax, Syntaxerror error);

    // Each call evaluates its operand, so what is not asked for is not computed.
    double Number(int index) const;
    int Int(int index) const { return CutToInt(Number(index)); }
    CString Text(int index) const;
    int GetTextCount() const { return static_cast<int>(m_texts.size()); }
    bool Condition() const;
    double NumberLiteral() const { return m_numberLiteral->Value; }
    const CString& TextLiteral() const { return m_textLiteral->Text; }

private:
    bool ReadPart(CScanner& scanner, std::string_view part);

    std::vector<std::unique_ptr<CZahlAusdruck>> m_numbers;
    std::vector<std::unique_ptr<CStringAusdruck>> m_texts;
    std::unique_ptr<CVergleich> m_condition;
    std::unique_ptr<Cnum_double> m_numberLiteral;
    std::unique_ptr<Cstring_expression> m_textLiteral;
};

// One of the alternatives in a table, with its operands.
template <class Value>
class Faktor {
public:
    struct Alternative {
        std::string_view Syntax;
        Value (*Compute)(const Operanden&);
    };

    // The first alternative that matches is taken, even where a later one would read more.
    bool Read(CScanner& scanner, std::span<const Alternative> alternatives) {
        return Rule::Try(scanner, Syntaxerror::NoAlternative, [&] {
            for (const Alternative& alternative : alternatives) {
                m_compute = alternative.Compute;
                if (m_operands.Read(scanner, alternative.Syntax, Syntaxerror::Missing)) return true;
            }
            return false;
        });
    }
    Value Evaluate() const { return m_compute(m_operands); }

private:
    Value (*m_compute)(const Operanden&) = nullptr;
    Operanden m_operands;
};

// Operands with operators of one rank between them, computed from left to right.
template <class Operand>
class Kette {
public:
    struct Operator {
        const char* Sign;
        double (*Apply)(double left, double right);
    };

    template <class ReadOperand>
    bool Read(CScanner& scanner, std::span<const Operator> operators, ReadOperand read) {
        const auto readMore = [&](const Operator& with) {
            return Rule::Try(scanner, Syntaxerror::Missing, [&] {
                if (!scanner.Match(with.Sign)) return false;
                Operand right;
                if (!read(right)) return false;
                m_more.emplace_back(&with, std::move(right));
                return true;
            });
        };
        if (!read(m_first)) return false;
        while (std::ranges::any_of(operators, readMore)) {
        }
        return true;
    }
    double Evaluate() const {
        double value = m_first.Evaluate();
        for (const auto& [with, right] : m_more) value = with->Apply(value, right.Evaluate());
        return value;
    }

private:
    Operand m_first;
    std::vector<std::pair<const Operator*, Operand>> m_more;
};

class CZahlAusdruck : public CSprachelement {
public:
    using Term = Kette<Faktor<double>>;
    double Evaluate() const { return Terms.Evaluate(); }
    Kette<Term> Terms;
};

class CStringAusdruck : public CSprachelement {
public:
    // The text with [DATE], [TIME], [DAY], [MONTH], [YEAR], [HOUR] and [MINUTE] filled in.
    CString Evaluate() const;
    std::vector<Faktor<CString>> Factors;
};

class CVergleich : public CSprachelement {
public:
    bool Evaluate() const;
    enum { Alone, Or, And } Link = Alone;
    Faktor<bool> Left, Right;
};
