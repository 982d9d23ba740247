// Text as the project files hold it: one byte a character, in code page 1252.
//
// All of std::string is there; the operations added here clamp what lies outside the text instead of failing, and
// count positions as int with -1 for "not found". Text from outside (Qt, file names, XML) is converted at the border.
#pragma once

#include <concepts>
#include <iosfwd>
#include <optional>
#include <string>
#include <string_view>

class CString : public std::string {
public:
    using std::string::string;
    CString() = default;
    CString(const std::string& text) : std::string(text) {}
    CString(std::string&& text) noexcept : std::string(std::move(text)) {}
    CString(std::string_view text) : std::string(text) {}

    bool IsEmpty() const { return empty(); }
    int GetLength() const { return static_cast<int>(size()); }

    CString Left(int count) const;
    CString Right(int count) const;
    CString Mid(int start) const;
    CString Mid(int start, int count) const;

    int Find(std::string_view part, int start = 0) const;
    int Find(char character, int start = 0) const;
    int ReverseFind(char character) const;
    bool Contains(std::string_view part) const { return find(part) != npos; }

    // Replaces every occurrence, never looking at what it has put in; returns how many there were.
    int Replace(std::string_view from, std::string_view to);
    int Remove(char character);

    // White space, or the given characters.
    CString& Trim(std::string_view characters = " \t\r\n\v\f");
    CString& TrimLeft(std::string_view characters = " \t\r\n\v\f");
    CString& TrimRight(std::string_view characters = " \t\r\n\v\f");
    CString Trimmed() const { return CString(*this).Trim(); }

    // By the case pairs of code page 1252.
    CString& MakeUpper();
    CString& MakeLower();
    CString Upper() const { return CString(*this).MakeUpper(); }
    CString Lower() const { return CString(*this).MakeLower(); }

    // Folds ASCII letters only. Negative, 0 or positive.
    int CompareNoCase(std::string_view other) const;
    bool EqualsNoCase(std::string_view other) const { return size() == other.size() && CompareNoCase(other) == 0; }
};

// Joins a CString with texts and characters of any kind on either side; the result is a CString.
template <class T>
concept IsCString = std::derived_from<std::remove_cvref_t<T>, CString>;
template <class T>
concept IsText = std::convertible_to<T, std::string_view>;

template <IsCString A, IsText B>
CString operator+(A&& a, B&& b) {
    CString result = std::forward<A>(a);
    result.append(std::string_view(b));
    return result;
}
template <IsText A, IsCString B>
requires(!IsCString<A>) CString operator+(A&& a, B&& b) {
    CString result{std::string_view(a)};
    result.append(b);
    return result;
}
template <IsCString A>
CString operator+(A&& a, char b) {
    CString result = std::forward<A>(a);
    result.push_back(b);
    return result;
}
template <IsCString B>
CString operator+(char a, B&& b) {
    return CString(1, a) + b;
}

template <>
struct std::hash<CString> {
    size_t operator()(const CString& text) const noexcept { return std::hash<std::string_view>()(text); }
};

// Lets a failed test show the text, which else would be a list of characters.
void PrintTo(const CString& text, std::ostream* out);

// One character of code page 1252, and back: -1 for a character that the page lacks.
char32_t ToUnicode(char character);
int FromUnicode(char32_t character);

char ToUpper(char character);
char ToLower(char character);

// UTF-8 at the border to XML, file names and the terminal. Characters that the code page lacks become the
// replacement; FromUtf8 reads bytes that are no UTF-8 as single characters.
std::string ToUtf8(std::string_view text);
CString FromUtf8(std::string_view utf8, char replacement = '?');

// Single characters: NextUtf8 moves behind the one it read, and stays where there is no valid one.
void AppendUtf8(std::string& utf8, char32_t character);
std::optional<char32_t> NextUtf8(std::string_view utf8, size_t& position);
