#include "platform/CString.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <ostream>

namespace {

// What code page 1252 holds from 0x80 to 0x9F; all other bytes are their own Unicode number.
constexpr std::array<char16_t, 32> SpecialCharacters = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                                        0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                                        0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                                        0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

using CaseTable = std::array<char, 256>;

struct CaseTables {
    CaseTable Upper{}, Lower{};
};

constexpr CaseTables Cases = [] {
    CaseTables tables;
    for (int i = 0; i < 256; ++i) tables.Upper[i] = tables.Lower[i] = static_cast<char>(i);
    auto pair = [&](int upper, int lower) {
        tables.Upper[lower] = static_cast<char>(upper);
        tables.Lower[upper] = static_cast<char>(lower);
    };
    for (int upper = 'A'; upper <= 'Z'; ++upper) pair(upper, upper + 0x20);
    for (int upper = 0xC0; upper <= 0xDE; ++upper) {
        if (upper != 0xD7) pair(upper, upper + 0x20);  // × and ÷ are no letters
    }
    pair(0x8A, 0x9A);  // Š
    pair(0x8C, 0x9C);  // Œ
    pair(0x8E, 0x9E);  // Ž
    pair(0x9F, 0xFF);  // Ÿ
    return tables;
}();

char FoldAscii(char character) {
    return character >= 'A' && character <= 'Z' ? static_cast<char>(character + 0x20) : character;
}

}  // namespace

CString CString::Left(int count) const { return Mid(0, count); }

CString CString::Right(int count) const { return Mid(GetLength() - std::clamp(count, 0, GetLength())); }

CString CString::Mid(int start) const { return Mid(start, GetLength()); }

CString CString::Mid(int start, int count) const {
    start = std::clamp(start, 0, GetLength());
    return CString(std::string_view(*this).substr(start, std::max(count, 0)));
}

int CString::Find(std::string_view part, int start) const {
    size_t found = find(part, std::max(start, 0));
    return found == npos ? -1 : static_cast<int>(found);
}

int CString::Find(char character, int start) const { return Find(std::string_view(&character, 1), start); }

int CString::ReverseFind(char character) const {
    size_t found = rfind(character);
    return found == npos ? -1 : static_cast<int>(found);
}

int CString::Replace(std::string_view from, std::string_view to) {
    size_t found = from.empty() ? npos : find(from);
    if (found == npos) return 0;
    std::string result;
    result.reserve(size());
    int count = 0;
    size_t position = 0;
    for (; found != npos; found = find(from, position)) {
        result.append(*this, position, found - position).append(to);
        position = found + from.size();
        ++count;
    }
    result.append(*this, position);
    swap(result);
    return count;
}

int CString::Remove(char character) { return static_cast<int>(std::erase(*this, character)); }

CString& CString::Trim(std::string_view characters) { return TrimRight(characters).TrimLeft(characters); }

CString& CString::TrimLeft(std::string_view characters) {
    erase(0, find_first_not_of(characters));
    return *this;
}

CString& CString::TrimRight(std::string_view characters) {
    erase(find_last_not_of(characters) + 1);
    return *this;
}

CString& CString::MakeUpper() {
    std::transform(begin(), end(), begin(), ToUpper);
    return *this;
}

CString& CString::MakeLower() {
    std::transform(begin(), end(), begin(), ToLower);
    return *this;
}

int CString::CompareNoCase(std::string_view other) const {
    size_t common = std::min(size(), other.size());
    for (size_t i = 0; i < common; ++i) {
        auto a = static_cast<unsigned char>(FoldAscii((*this)[i])), b = static_cast<unsigned char>(FoldAscii(other[i]));
        if (a != b) return a < b ? -1 : 1;
    }
    return size() == other.size() ? 0 : size() < other.size() ? -1 : 1;
}

char ToUpper(char character) { return Cases.Upper[static_cast<unsigned char>(character)]; }

char ToLower(char character) { return Cases.Lower[static_cast<unsigned char>(character)]; }

char32_t ToUnicode(char character) {
    auto byte = static_cast<unsigned char>(character);
    return byte >= 0x80 && byte < 0xA0 ? SpecialCharacters[byte - 0x80] : byte;
}

int FromUnicode(char32_t character) {
    if (character < 0x80 || (character >= 0xA0 && character <= 0xFF)) return static_cast<int>(character);
    auto found = std::find(SpecialCharacters.begin(), SpecialCharacters.end(), character);
    return found == SpecialCharacters.end() ? -1 : static_cast<int>(found - SpecialCharacters.begin()) + 0x80;
}

void AppendUtf8(std::string& utf8, char32_t character) {
    auto append = [&](int first, int shift) {
        utf8 += static_cast<char>(first | (character >> shift));
        while (shift > 0) utf8 += static_cast<char>(0x80 | ((character >> (shift -= 6)) & 0x3F));
    };
    if (character < 0x80) {
        append(0, 0);
    } else if (character < 0x800) {
        append(0xC0, 6);
    } else if (character < 0x10000) {
        append(0xE0, 12);
    } else {
        append(0xF0, 18);
    }
}

std::optional<char32_t> NextUtf8(std::string_view utf8, size_t& position) {
    auto byte = [&](size_t index) { return static_cast<unsigned char>(utf8[index]); };
    char32_t first = byte(position);
    if (first < 0x80) return ++position, first;
    int length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    if (first < 0xC2 || first > 0xF4 || position + length > utf8.size()) return {};
    char32_t character = first & (0x7F >> length);
    for (int i = 1; i < length; ++i) {
        char32_t next = byte(position + i);
        if ((next & 0xC0) != 0x80) return {};
        character = character << 6 | (next & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    bool surrogate = character >= 0xD800 && character < 0xE000;
    if (character < smallest[length] || character > 0x10FFFF || surrogate) return {};
    position += length;
    return character;
}

std::string ToUtf8(std::string_view text) {
    std::string utf8;
    utf8.reserve(text.size() + text.size() / 8);
    for (char character : text) AppendUtf8(utf8, ToUnicode(character));
    return utf8;
}

CString FromUtf8(std::string_view utf8, char replacement) {
    CString text;
    text.reserve(utf8.size());
    for (size_t position = 0;;) {
        // Nearly all of a text is ASCII, which is the same in both.
        const auto other = std::find_if(utf8.begin() + position, utf8.end(), [](char byte) { return byte & 0x80; });
        const size_t end = other - utf8.begin();
        text.append(utf8, position, end - position);
        if ((position = end) == utf8.size()) return text;
        if (auto character = NextUtf8(utf8, position)) {
            int byte = FromUnicode(*character);
            text += byte < 0 ? replacement : static_cast<char>(byte);
        } else {
            text += utf8[position++];
        }
    }
}

void PrintTo(const CString& text, std::ostream* out) { *out << '"' << ToUtf8(text) << '"'; }
