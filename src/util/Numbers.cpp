#include "util/Numbers.h"

#include <charconv>
#include <cmath>
#include <limits>

#include "platform/Regional.h"
#include "util/Strings.h"

namespace {

// Beyond these 90 trillion a double no longer tells two cents apart.
constexpr double LargestBetrag = 9e13;

char GroupSeparator(char decimal) { return decimal == ',' ? '.' : ','; }

// The later one of "." and ",", or none (0) when it groups thousands as in "1.234.567".
char FindDecimalSeparator(std::string_view digits) {
    size_t last = digits.find_last_of(".,");
    if (last == std::string_view::npos) return 0;
    bool groups = digits.find(digits[last]) != last && digits.size() - last == 4;
    return groups ? 0 : digits[last];
}

// The number at the start of the text, or 0.
double ReadNumber(std::string_view text, std::optional<char> decimal = {}) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n\v\f"), text.size()));
    std::string number;
    if (text.starts_with('-')) number = '-';
    if (text.starts_with('-') || text.starts_with('+')) text.remove_prefix(1);
    std::string_view digits = text.substr(0, text.find_first_not_of("0123456789.,"));
    if (!decimal) decimal = FindDecimalSeparator(digits);
    bool fraction = false;
    for (char character : digits) {
        bool separator = character == '.' || character == ',';
        if (separator && fraction) break;
        fraction |= character == *decimal;
        if (!separator || fraction) number += separator ? '.' : character;
    }
    std::string_view rest = text.substr(digits.size(), 5);
    if (rest.starts_with('e') || rest.starts_with('E')) number += rest;
    double value = 0;
    std::from_chars(number.data(), number.data() + number.size(), value);
    return value;
}

bool IsDigit(char character) { return character >= '0' && character <= '9'; }

// Takes the word from the front of the text, with the blanks around it.
bool Skip(std::string_view& text, std::string_view word) {
    auto skipBlanks = [&] { text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n\u00A0"), text.size())); };
    skipBlanks();
    if (!CString(text.substr(0, word.size())).EqualsNoCase(word)) return false;
    text.remove_prefix(word.size());
    skipBlanks();
    return true;
}

// Digits, points and commas from the front of the text, without the blanks or apostrophes that group thousands.
CString TakeDigits(std::string_view& text) {
    CString digits;
    for (;;) {
        const size_t length = std::min(text.find_first_not_of("0123456789.,"), text.size());
        digits += text.substr(0, length);
        text.remove_prefix(length);
        const bool groups = length > 0 && std::ranges::all_of(digits, IsDigit) &&
                            text.find_first_of(" \u00A0'’") == 0 &&
                            std::min(text.find_first_not_of("0123456789", 1), text.size()) == 4;
        if (!groups) return digits;
        text.remove_prefix(1);
    }
}

// The separator in "1.080", which can be 1.08 as well as a thousand. "0.125" and "1234.567" are clear.
size_t FindUnclearSeparator(const CString& number) {
    const size_t first = number.find_first_not_of("+-"), mark = number.find_first_of(".,");
    const bool isUnclear = mark != CString::npos && number.size() == mark + 4 && mark > first && mark <= first + 3 &&
                           number[first] != '0' && number.find_last_of(".,") == mark;
    return isUnclear ? mark : CString::npos;
}

}  // namespace

CString IntStr(int value) { return std::to_string(value); }

CString IntStrPadded(int value, int width) {
    CString text = IntStr(value);
    return RepeatStr("0", width - text.GetLength()) + text;
}

CString DoubleStr(const CString& separator, int decimals, double value) {
    constexpr int MaxDecimals = 30;
    std::array<char, std::numeric_limits<double>::max_exponent10 + MaxDecimals + 4> buffer;
    auto end = std::to_chars(buffer.begin(), buffer.end(), value, std::chars_format::fixed,
                             std::clamp(decimals, 0, MaxDecimals))
                   .ptr;
    CString text(buffer.begin(), end);
    if (text.starts_with('-') && text.find_first_not_of("-0.") == CString::npos) text.erase(0, 1);
    if (separator != ".") text.Replace(".", separator.IsEmpty() ? GetDecimalSeparator() : separator);
    return text;
}

CString DoubleStrGrouped(const CString& separator, int decimals, double value) {
    CString text = DoubleStr(separator, decimals, value);
    char decimal = separator.IsEmpty() ? GetLocaleDecimalSeparator() : separator == "," ? ',' : '.';
    const int first = text.starts_with('-') ? 1 : 0, point = text.Find(decimal);
    for (int i = (point < 0 ? text.GetLength() : point) - 3; i > first; i -= 3)
        text.insert(i, 1, GroupSeparator(decimal));
    return text;
}

CString BetragStr(double value) { return DoubleStrGrouped({}, 2, value); }

CString BetragStrOrEmpty(double value) { return ToCents(value) == 0 ? CString() : BetragStr(value); }

bool IsBetrag(double value) { return std::abs(value) < LargestBetrag; }

double RoundBetrag(double value) {
    if (IsBetrag(value)) return FromCents(ToCents(value));
    return std::isnan(value) ? 0 : value;
}

int64_t ToCents(double value) {
    // The product must be exact, or what lies just beside half a cent rounds to the wrong side.
    static_assert(std::numeric_limits<long double>::digits >= std::numeric_limits<double>::digits + 7);
    if (IsBetrag(value)) return std::llrint(value * 100.0L);
    return std::isnan(value) ? 0 : static_cast<int64_t>(std::copysign(LargestBetrag * 100, value));
}

double StrToDouble(const CString& text) { return ReadNumber(text); }

double StrToBetrag(CString number, char group) {
    if (const size_t mark = FindUnclearSeparator(number); mark != CString::npos && number[mark] == group)
        number.erase(mark, 1);
    return ReadNumber(number);
}

char FindDecimal(std::string_view amount) {
    if (!Skip(amount, "-")) Skip(amount, "+");
    const CString number = TakeDigits(amount);
    const size_t mark = number.find_last_of(".,");
    if (mark == CString::npos || FindUnclearSeparator(number) == mark) return 0;
    // "200.-" and "31.12.2026" show none.
    return mark + 1 < number.size() && number.find(number[mark]) == mark ? number[mark] : 0;
}

void MakeClear(CString& amount, char decimal) {
    const size_t first = std::min(amount.find_first_of("0123456789"), amount.size());
    const size_t end = std::min(amount.find_first_not_of("0123456789.,", first), amount.size());
    const size_t mark = FindUnclearSeparator(amount.substr(first, end - first));
    if (mark == CString::npos) return;
    if (amount[first + mark] == decimal)
        amount.insert(end, 1, '0');
    else
        amount.erase(first + mark, 1);
}

std::optional<double> ParseBetrag(std::string_view text, bool alone) {
    bool negative = Skip(text, "-");
    if (!negative) Skip(text, "+");
    CString number = TakeDigits(text);
    if (std::ranges::none_of(number, IsDigit)) return {};
    // The dashes of "50,-" and "50,--" stand for the cents.
    if (!IsDigit(number.back())) text.remove_prefix(std::min(text.find_first_not_of('-'), text.size()));
    // As in "1,5E+06", but not in "12EUR".
    if (text.find_first_of("eE") == 0 && !alone)
        if (auto exponent = text.substr(0, text.find_first_not_of("+-0123456789", 1)); IsDigit(exponent.back()))
            number += exponent;

    auto skipCurrency = [&] {
        return std::ranges::any_of(Currencies, [&](auto currency) { return Skip(text, currency); });
    };
    skipCurrency();
    const bool minusBehind = Skip(text, "-");
    if (!minusBehind) Skip(text, "+");
    skipCurrency();
    if (alone && !text.empty()) return {};
    // In front of more text the minus is a dash.
    negative |= minusBehind && text.empty();
    const double value = StrToBetrag(number, number.Contains(".") ? '.' : GetLocaleGroupSeparator());
    return negative && value != 0 ? -value : value;
}

double ParseLocaleNumber(const CString& text, bool userLocale) {
    return ReadNumber(text, userLocale ? GetLocaleDecimalSeparator() : '.');
}

bool IsNumber(const CString& text) {
    if (text.IsEmpty() || text == "-") return false;
    CString digits = text.Trimmed();
    char decimal = IsGermanLanguage() ? ',' : '.';
    return digits.find_first_not_of("0123456789+-.,") == CString::npos &&
           digits.Find(decimal) == digits.ReverseFind(decimal);
}

char GetLocaleDecimalSeparator() { return GetRegionalSettings().DecimalSeparator; }

char GetLocaleGroupSeparator() { return GroupSeparator(GetLocaleDecimalSeparator()); }

CString GetDecimalSeparator() { return CString(1, GetLocaleDecimalSeparator()); }

CString GetUserLocaleName() { return GetRegionalSettings().LocaleName; }
