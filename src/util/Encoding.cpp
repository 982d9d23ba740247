#include "util/Encoding.h"

#include <charconv>

namespace {

constexpr std::string_view EscapedBlank = "#20;";

// How files spell a character that doesn't stand for itself; empty for the others.
std::string EscapeCharacter(char character) {
    switch (character) {
        case '#':
            return "#35;";
        case '~':
            return "&#38;sim;";
        case '€':
            return "&euro;";
        case 'µ':
            return "&micro;";
        case '\\':
            return "\\\\";
    }
    bool plain =
        static_cast<unsigned char>(character) < 128 && std::string_view("&<>\"").find(character) == CString::npos;
    return plain ? "" : "&#" + std::to_string(static_cast<uint32_t>(ToUnicode(character))) + ";";
}

struct Token {
    std::string_view Escaped, Text;
};

// A token stands in front of a shorter one that it begins with.
constexpr Token Tokens[] = {{"\\\\", "\\"},     {"\\n", "\r\n"}, {EscapedBlank, " "}, {"#35;", "#"},
                            {"&#38;sim;", "~"}, {"&sim;", "~"},  {"&euro;", "€"},     {"&micro;", "µ"}};

// "&#n;" of a character that the code page has: its byte, and the length of the token.
std::optional<std::pair<char, size_t>> ReadNumberedCharacter(std::string_view text) {
    if (!text.starts_with("&#")) return {};
    uint32_t number = 0;
    auto [end, error] = std::from_chars(text.data() + 2, text.data() + text.size(), number);
    if (error != std::errc() || end == text.data() + text.size() || *end != ';' || number == 0) return {};
    int byte = FromUnicode(number);
    if (byte < 0) return {};
    return std::pair(static_cast<char>(byte), static_cast<size_t>(end + 1 - text.data()));
}

}  // namespace

CString WideToAnsi(const std::u16string& text) { return FromUtf8(ConvertUnicodeToUTF8(text)); }

std::u16string AnsiToWide(const CString& text) {
    std::u16string wide;
    for (char character : text) wide += static_cast<char16_t>(ToUnicode(character));
    return wide;
}

std::string ConvertUnicodeToUTF8(const std::u16string& text) {
    std::string utf8;
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t character = text[i];
        bool pair = (character & 0xFC00) == 0xD800 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
        if (pair) character = 0x10000 + ((character & 0x3FF) << 10 | (text[++i] & 0x3FF));
        bool half = (character & 0xFFFFF800) == 0xD800;
        AppendUtf8(utf8, half ? U'\uFFFD' : character);
    }
    return utf8;
}

std::u16string ConvertUTF8ToUnicode(const std::string& utf8) {
    std::u16string wide;
    for (size_t position = 0; position < utf8.size();) {
        auto character = NextUtf8(utf8, position);
        if (!character) return {};
        if (*character >= 0x10000) {
            wide += static_cast<char16_t>(0xD7C0 + (*character >> 10));
            wide += static_cast<char16_t>(0xDC00 | (*character & 0x3FF));
        } else {
            wide += static_cast<char16_t>(*character);
        }
    }
    return wide;
}

std::string ConvertMultiByteToUTF8(const CString& text) { return ToUtf8(text); }

CString ConvertUTF8ToMultiByte(const std::string& utf8) { return FromUtf8(utf8); }

CString EscapeText(const CString& text) {
    static const auto escaped = [] {
        std::array<std::string, 256> table;
        for (int i = 0; i < 256; ++i) table[i] = EscapeCharacter(static_cast<char>(i));
        return table;
    }();
    auto isBreak = [](char character) { return character == '\n' || character == '\r'; };
    auto isBlank = [&](char character) { return static_cast<unsigned char>(character) <= ' ' && !isBreak(character); };

    CString result;
    result.reserve(text.size() + 16);
    for (size_t i = 0; i < text.size(); ++i) {
        char character = text[i];
        if (isBreak(character)) {
            if (character == '\r' && i + 1 < text.size() && text[i + 1] == '\n') ++i;
            result += "\\n";
        } else if (isBlank(character)) {
            // XML loses blanks at the edges and runs of them: these are escaped, the edges singly, the others in pairs.
            size_t start = i;
            while (i + 1 < text.size() && isBlank(text[i + 1])) ++i;
            size_t count = i + 1 - start, first = start == 0, last = i + 1 == text.size() && count > first;
            size_t paired = (count - first - last) / 2 * 2;
            for (size_t k = 0; k < first + paired; ++k) result += EscapedBlank;
            if (first + paired + last < count) result += ' ';
            if (last) result += EscapedBlank;
        } else if (const std::string& token = escaped[static_cast<unsigned char>(character)]; !token.empty()) {
            result += token;
        } else {
            result += character;
        }
    }
    return result;
}

CString UnescapeText(const CString& text) {
    CString result;
    result.reserve(text.size());
    for (size_t position = 0; position < text.size();) {
        size_t found = std::min(text.find_first_of("\\#&", position), text.size());
        result.append(text, position, found - position);
        position = found;
        std::string_view rest = std::string_view(text).substr(position);
        if (rest.empty()) break;
        auto token = std::find_if(std::begin(Tokens), std::end(Tokens),
                                  [&](const Token& token) { return rest.starts_with(token.Escaped); });
        if (token != std::end(Tokens)) {
            result += token->Text;
            position += token->Escaped.size();
        } else if (auto numbered = ReadNumberedCharacter(rest)) {
            result += numbered->first;
            position += numbered->second;
        } else {
            result += rest[0];
            ++position;
        }
    }
    return result;
}
