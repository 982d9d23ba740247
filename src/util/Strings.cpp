#include "util/Strings.h"

#include <array>
#include <charconv>
#include <cstdlib>

#include "resources/strings/dates.h"

CString FormatStr(const CString& pattern, std::initializer_list<CString> arguments, FormatStyle style) {
    CString result;
    size_t inOrder = 0;  // the "%s" met so far
    for (size_t i = 0; i < pattern.size(); ++i) {
        std::string_view rest = std::string_view(pattern).substr(i);
        size_t index = arguments.size(), length = 2;
        if (rest.size() > 1 && rest[0] == '%' && rest[1] >= '1' && rest[1] <= '9') {
            index = std::min(rest[1] - '1', 6);  // the seventh argument stands for "%8" and "%9" too
        } else if (style == FormatStyle::Printf &&
                   (rest.starts_with("%s") || rest.starts_with("% s") || rest.starts_with("%i"))) {
            index = inOrder++;
            length = rest[1] == ' ' ? 3 : 2;
        }
        if (index < arguments.size()) {
            result += arguments.begin()[index];
            i += length - 1;
        } else {
            result += pattern[i];
        }
    }
    return result;
}

CString RepeatStr(const CString& text, int count) {
    CString result;
    result.reserve(text.size() * std::max(count, 0));
    for (int i = 0; i < count; ++i) result += text;
    return result;
}

CString TruncateStr(const CString& text, int length) {
    return text.GetLength() <= length ? text : length > 0 ? text.Left(length - 1) + "…" : CString();
}

CString PadLeft(const CString& text, int length) {
    return CString(std::max(length - text.GetLength(), 0), ' ') + text.Left(length);
}

CString PadRight(const CString& text, int length) {
    CString result = text;
    result.resize(std::max(length, 0), ' ');
    return result;
}

CString AppendSpaceIfNotEmpty(const CString& text) { return text.IsEmpty() ? text : text + ' '; }

bool StartsWith(const CString& text, const CString& prefix, bool ignoreCase) {
    return ignoreCase ? text.Left(prefix.GetLength()).Upper() == prefix.Upper() : text.starts_with(prefix);
}

bool ContainsNoCase(const CString& text, const CString& part) { return text.Upper().Contains(part.Upper()); }

bool IsYes(const CString& text) {
    CString upper = text.Upper();
    return upper == "J" || upper == "JA" || upper == "Y" || upper == "YES" || upper == "1";
}

bool IsGermanLanguage() { return LoadStr(Str::DateFormat) == "Datumsformat"; }

CString ChooseStr(const CString& first, const CString& second, bool takeFirst) { return takeFirst ? first : second; }

CString MakeIdentifier(const CString& text) {
    CString result;
    result.reserve(text.size());
    for (char character : text) {
        switch (character) {
            case 'ä':
                result += "ae";
                break;
            case 'ö':
                result += "oe";
                break;
            case 'ü':
                result += "ue";
                break;
            case 'ß':
                result += "ss";
                break;
            case 'Ä':
                result += "Ae";
                break;
            case 'Ö':
                result += "Oe";
                break;
            case 'Ü':
                result += "ue";
                break;  // identifiers in stored formulas are spelled so
            case '\\':
                break;
            default:
                result += std::string_view(" .,()&%:\t-+*/").find(character) != CString::npos ? '_' : character;
        }
    }
    return result;
}

CString MakeKey(const CString& text, int length) { return PadRight(MakeIdentifier(text).MakeUpper(), length); }

int CountFields(const CString& text, char separator) {
    return 1 + static_cast<int>(std::count(text.begin(), text.end(), separator));
}

CString GetField(const CString& text, char separator, int index) {
    bool quoted = false;
    size_t start = 0;
    for (size_t i = 0; i <= text.size(); ++i) {
        if (i < text.size() && text[i] == '"') quoted = !quoted;
        if (quoted || (i < text.size() && text[i] != separator)) continue;
        if (index-- == 0) return text.substr(start, i - start);
        start = i + 1;
    }
    return {};
}

bool SplitAt(const CString& text, const CString& separator, CString& left, CString& right) {
    int found = text.Find(separator);
    if (found < 0) return false;
    CString before = text.Left(found);  // either side may be the text itself
    right = text.Mid(found + 1);
    left = std::move(before);
    return true;
}

bool ReadQuotedLine(std::string_view text, size_t& position, CString& line) {
    line.clear();
    bool quoted = false;
    while (position < text.size()) {
        size_t end = std::min(text.find('\n', position), text.size());
        std::string_view next = text.substr(position, end - position);
        position = end + 1;
        if (next.ends_with('\r')) next.remove_suffix(1);
        line += next;
        if (std::count(next.begin(), next.end(), '"') % 2) quoted = !quoted;
        if (!quoted) return true;
        if (position < text.size()) line += '\n';
    }
    return false;
}

int FindOutsideBrackets(const CString& text, const CString& wanted, const CString& brackets, int start) {
    if (wanted.IsEmpty() || brackets.GetLength() < 2) return text.Find(wanted, start);
    int depth = 0;
    for (int i = std::max(start, 0); i < text.GetLength(); ++i) {
        if (text[i] == brackets[0]) {
            ++depth;
        } else if (depth > 0) {
            if (text[i] == brackets[1]) --depth;
        } else if (text.compare(i, wanted.size(), wanted) == 0) {
            return i;
        }
    }
    return -1;
}

CString TrimTrailingBlanks(const CString& text) {
    CString result;
    result.reserve(text.size());
    for (char character : text) {
        if (character == '\n' || character == '\r') result.TrimRight(" ");
        result += character;
    }
    return result;
}

CString ShiftLines(const CString& text, int blanks) {
    CString indent = RepeatStr(" ", blanks), lineEnd = text.Contains("\r") ? "\r\n" : "\n";
    CString result = indent + text;
    result.Replace(lineEnd, lineEnd + indent);
    if (result.ends_with(indent)) result.resize(result.size() - indent.size());
    return result;
}

CString ExcelColumnStr(int index) {
    CString result;
    for (int value = index + 1; value > 0; value = (value - 1) / 26) {
        result.insert(result.begin(), static_cast<char>('A' + (value - 1) % 26));
    }
    return result;
}

int HexToColor(const CString& text) {
    auto part = [](CString digits) {
        digits.Remove(' ');
        int value = 0;
        auto end = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16).ptr;
        return end == digits.data() + digits.size() ? std::max(value, 0) : 0;
    };
    return part(text.Left(2)) + part(text.Mid(2, 2)) * 256 + part(text.Right(2)) * 65536;
}

CString HtmlString(const CString& text, bool lineBreaks, bool quotes) {
    CString result = text;
    if (lineBreaks) result.Replace("\r\n", "<BR>");
    static constexpr std::pair<const char*, const char*> entities[] = {
        {"ä", "&auml;"}, {"Ä", "&Auml;"}, {"ö", "&ouml;"}, {"Ö", "&Ouml;"},
        {"ü", "&uuml;"}, {"Ü", "&Uuml;"}, {"ß", "&szlig;"}};
    for (auto [character, entity] : entities) result.Replace(character, entity);
    if (quotes) result.Replace("\"", "&quot;");
    return result;
}

CString RtfString(const CString& text) {
    CString result;
    result.reserve(text.size() + 16);
    for (size_t i = 0; i < text.size(); ++i) {
        char character = text[i];
        if (character == '\r' || character == '\n') {
            if (character == '\r' && i + 1 < text.size() && text[i + 1] == '\n') ++i;
            result += "\\par ";
        } else if (character == '\\' || character == '{' || character == '}') {
            result += '\\';
            result += character;
        } else if (auto byte = static_cast<unsigned char>(character); byte >= 128) {
            static constexpr char digits[] = "0123456789abcdef";
            result += "\\'";
            result += digits[byte / 16];
            result += digits[byte % 16];
        } else {
            result += character;
        }
    }
    return result;
}

CString GetEnvVar(const CString& name) {
    const char* value = std::getenv(name.c_str());
    return value ? FromUtf8(value) : CString();
}

int StrToInt(const CString& text) {
    const char *begin = text.data() + std::min(text.find_first_not_of(" \t\r\n\v\f"), text.size()),
               *end = text.data() + text.size();
    if (begin != end && *begin == '+' && begin + 1 != end && begin[1] != '-') ++begin;
    int value = 0;
    if (std::from_chars(begin, end, value).ec == std::errc::result_out_of_range) {
        return *begin == '-' ? std::numeric_limits<int>::min() : std::numeric_limits<int>::max();
    }
    return value;
}
