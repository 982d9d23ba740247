#include "expr/Betragsformel.h"

#include <cmath>
#include <tuple>
#include <utility>

#include "expr/Formeltiefe.h"
#include "util/Numbers.h"
#include "util/Scanner.h"
#include "util/Strings.h"

namespace {

constexpr double MaxWidth = 1000;

// Behind "{": whether the balance carried in is meant. The account's text comes next.
bool MatchCarriedIn(CScanner& text) {
    const int start = text.Pos;
    const bool carriedIn = text.Match("O") && text.Match(",");
    if (!carriedIn) text.Pos = start;
    return carriedIn;
}

// Reads and computes in one go. Each rule gives its value, or nothing and takes back what it has read.
class Formelleser {
public:
    Formelleser(const CString& text, Formelkontext& context) : m_text(text), m_context(context) {}

    // A whole formula.
    std::optional<double> Read() {
        const auto value = ReadAnySize();
        return value && IsBetrag(*value) ? value : std::nullopt;
    }
    // The same, also for a formula whose value is too large for an amount.
    std::optional<double> ReadAnySize() {
        Value value;
        auto read = [&] { value = ReadSum(); };
        // Where another formula asks for this one, going too deep breaks that one off as well.
        if (Formeltiefe::IsEvaluating())
            read();
        else
            Formeltiefe::TryEvaluate(read);
        return m_readable ? value : std::nullopt;
    }
    std::optional<double> ReadFormat() {
        return Rule([&] { return m_text.Match(":") ? Read() : std::nullopt; });
    }
    bool IsMereNumber() { return ReadNumber() && IsAtEnd(); }
    bool IsAtEnd() {
        m_text.SkipSeparators();
        return m_text.IsEnd();
    }
    int GetPosition() const { return m_text.Pos; }

    Formelbefunde* Befunde = nullptr;  // gets the findings about its numbers

private:
    using Value = std::optional<double>;

    template <class F>
    Value Rule(F read) {
        auto state = std::tie(m_text.Pos, m_readable, m_context.Vollstandig);
        const std::tuple<int, bool, bool> before = state;
        Value value = read();
        if (!value) state = before;
        return value;
    }

    // Operands with one of two operators between them, from left to right.
    template <class F>
    Value ReadChain(Value (Formelleser::*readOperand)(), char first, char second, F combine) {
        Value value = (this->*readOperand)();
        while (value) {
            char sign = 0;
            Value right = Rule([&] {
                m_text.ReadChar(sign);
                return sign == first || sign == second ? (this->*readOperand)() : std::nullopt;
            });
            if (!right) break;
            combine(*value, sign, *right);
        }
        return value;
    }

    Value ReadSum() {
        return ReadChain(&Formelleser::ReadProduct, '+', '-',
                         [](double& left, char sign, double right) { left += sign == '+' ? right : -right; });
    }

    Value ReadProduct() {
        return ReadChain(&Formelleser::ReadFactor, '*', '/', [this](double& left, char sign, double right) {
            if (sign == '/' && right == 0) m_context.Vollstandig = false;
            left = sign == '*' ? left * right : right == 0 ? DivisionByZero : left / right;
        });
    }

    Value ReadFactor() {
        const Formeltiefe::Level level;
        if (Value number = Rule([&] { return ReadNumber(); })) return number;
        if (Value inner = ReadParentheses("(")) return inner;
        // The first keyword that matches is taken, also at the start of a longer word.
        static constexpr std::pair<const char*, const char*> Properties[] = {
            {"$", "DBetrag"}, {"SUMH", "Summe Haben"},  {"SUMS", "Summe Soll"},
            {"SUM", "Summe"}, {"B", "Betrag als Zahl"},
        };
        for (auto& [keyword, property] : Properties)
            if (m_text.Match(keyword)) return m_context.GetWert(property);
        if (Value operand = Rule([&] { return m_text.Match("-") ? ReadFactor() : std::nullopt; })) return -*operand;
        // ROUND goes up from the half, and then towards zero: -2.7 becomes -2.
        if (Value inner = ReadParentheses("ROUND")) return std::trunc(*inner + 0.5);
        if (m_text.Match("{")) return ReadBalance();
        return {};
    }

    Value ReadNumber() {
        double sign = m_text.Match("-") ? -1 : 1;
        if (sign > 0) m_text.Match("+");
        auto readDigits = [&](CString& number) {
            CString word = m_text.GetWord();
            number += word;
            return !word.empty() && CScanner::IsDigit(word[0]);
        };
        const int begin = m_text.Pos;
        CString number;
        if (!readDigits(number)) return {};
        if (m_text.Match(".") || m_text.Match(",")) {
            number += '.';
            if (!readDigits(number)) return {};
        }
        // "1.234,56" is not 1.234 with a text behind it.
        bool readable = true;
        while (SkipSecondMark()) {
            m_text.SkipWord();
            readable = false;
        }
        const double value = StrToDouble(number);
        // "1e400" is beyond all numbers, not 0.
        const size_t significant = number.find_first_not_of("0.");
        if (value == 0 && significant != CString::npos && CScanner::IsDigit(number[significant])) readable = false;
        m_readable &= readable;
        if (Befunde) NoteNumber(m_text.Mid(begin, m_text.Pos - begin), value, readable);
        return sign * value;
    }

    void NoteNumber(CString typed, double value, bool readable) const {
        std::erase_if(typed, [this](char character) { return m_text.IsSeparator(character); });
        if (!readable)
            Befunde->Ungelesen = typed;
        else if (typed.find_first_not_of("0123456789.,") != CString::npos ||
                 StrToBetrag(typed, GetLocaleGroupSeparator()) != value)
            Befunde->Zahlen.emplace_back(typed, value);
    }

    bool SkipSecondMark() {
        const CString next = m_text.Mid(m_text.Pos, 2);
        const bool found = next.size() == 2 && (next[0] == '.' || next[0] == ',') && CScanner::IsDigit(next[1]);
        if (found) ++m_text.Pos;
        return found;
    }

    Value ReadParentheses(const CString& opening) {
        return Rule([&]() -> Value {
            if (!m_text.Match(opening) || (opening != "(" && !m_text.Match("("))) return {};
            Value inner = ReadSum();
            return m_text.Match(")") ? inner : std::nullopt;
        });
    }

    double ReadBalance() {
        const bool carriedIn = MatchCarriedIn(m_text);
        CString account;
        m_text.ReadUntil(account, '}');
        return m_context.GetSaldo(account, carriedIn);
    }

    CScanner m_text;
    Formelkontext& m_context;
    bool m_readable = true;  // false once a number was taken that means nothing
};

}  // namespace

std::optional<double> BerechneFormel(const CString& formula, Formelkontext& context) {
    return Formelleser(formula, context).Read();
}

std::optional<CString> FormatiereFormel(const CString& formula, Formelkontext& context) {
    Formelleser reader(formula, context);
    auto value = reader.Read();
    if (!value) return {};
    auto width = reader.ReadFormat();
    auto decimals = width ? reader.ReadFormat() : std::nullopt;
    if (!context.Vollstandig) return {};
    auto toInt = [](double number) { return static_cast<int>(std::clamp(number, 0.0, MaxWidth)); };
    const int room = toInt(width.value_or(12)), places = toInt(decimals.value_or(2));
    // An amount is written as everywhere. In a sentence, with a width of 1, it takes the room that it needs. Where
    // amounts are lined up and the room is short, the separators of its groups go first.
    CString text = places == 2 ? BetragStr(*value) : DoubleStr({}, places, *value);
    if (room == 1) return text;
    if (text.GetLength() > room) text = DoubleStr({}, places, *value);
    const size_t whole = std::min(text.find_first_not_of("-0123456789"), text.size());
    return room > 0 && std::cmp_less(room, whole) ? text : PadLeft(text, room);
}

Textformel LiesTextformel(const CString& text) {
    class : public Formelkontext {
        double GetWert(const CString&) override { return 1; }
        double GetSaldo(const CString&, bool) override { return 1; }
    } context;
    Formelleser reader(text, context);
    if (Formelleser(text, context).IsMereNumber() || !reader.ReadAnySize()) return Textformel::Keine;
    const auto width = reader.ReadFormat();
    if (width) reader.ReadFormat();
    if (!reader.IsAtEnd()) return Textformel::Keine;
    return width.value_or(0) > 1 ? Textformel::Ausgerichtet : Textformel::Einzeln;
}

CString TauscheSeiten(const CString& formula) {
    CString result = formula;
    for (size_t i = 0; i < formula.size(); ++i) {
        if (formula[i] == '{') i = std::min(formula.find('}', i), formula.size());
        const CString word = formula.Mid(static_cast<int>(i), 4).Upper();
        if (word == "SUMS" || word == "SUMH") result[i += 3] = word == "SUMS" ? 'H' : 'S';
    }
    return result;
}

Formelbefunde PrufeFormel(const CString& formula) {
    class : public Formelkontext {
    public:
        std::vector<CString> Konten;
        double GetWert(const CString&) override { return 1; }
        double GetSaldo(const CString& account, bool) override { return Konten.push_back(account), 1; }
    } context;
    Formelleser whole(formula, context);
    whole.Read();
    // Only the part that was read is looked at: numbers and accounts that were tried behind it don't belong to the
    // formula.
    const int end = whole.GetPosition();
    Formelleser part(formula.Left(end), context);
    Formelbefunde found;
    part.Befunde = &found;
    context.Konten.clear();
    part.Read();
    found.Konten = std::move(context.Konten);
    if (found.Ungelesen.empty()) found.Ungelesen = formula.Mid(end).Trimmed();
    return found;
}

CString BenenneKontenUm(const CString& formula, const std::function<CString(const CString&)>& rename) {
    CString result;
    size_t done = 0;
    for (size_t open; (open = formula.find('{', done)) != CString::npos;) {
        CScanner text(formula);
        text.Pos = static_cast<int>(open) + 1;
        MatchCarriedIn(text);
        const auto begin = static_cast<size_t>(text.Pos), end = std::min(formula.find('}', begin), formula.size());
        result += formula.substr(done, begin - done) + rename(formula.substr(begin, end - begin));
        done = end;
    }
    return result + formula.substr(done);
}
