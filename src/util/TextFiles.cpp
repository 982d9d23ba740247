#include "util/TextFiles.h"

#include <iconv.h>

#include <map>

#include "platform/Unicode.h"
#include "util/Encoding.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Paths.h"

static bool IsUtf8(std::string_view bytes) {
    for (size_t position = 0; position < bytes.size();)
        if (!(bytes[position] & 0x80))
            ++position;
        else if (!NextUtf8(bytes, position))
            return false;
    return true;
}

// The code page has no narrow blanks and no minus sign; as "#" they would cut an amount short or lose its sign.
static CString Decode(std::string utf8) {
    // Accents of their own begin with these bytes. Bytes that are no UTF-8 would be lost.
    if (utf8.find_first_of("\xCC\xCD") != utf8.npos && IsUtf8(utf8)) utf8 = ComposeLetters(utf8);
    CString text(std::move(utf8));
    for (auto blank : {"\xE2\x80\x87", "\xE2\x80\x89", "\xE2\x80\xAF"}) text.Replace(blank, "\xC2\xA0");
    text.Replace("\xE2\x88\x92", "-");
    return FromUtf8(text, '#');
}

// The name that the C library has for the code page.
static CString GetCodePageName(int codePage) {
    static const std::map<int, const char*> names = {
        {1200, "UTF-16LE"},  {1201, "UTF-16BE"},     {10000, "MACINTOSH"},        {12000, "UTF-32LE"},
        {12001, "UTF-32BE"}, {20127, "ASCII"},       {20866, "KOI8-R"},           {20932, "EUC-JP"},
        {21866, "KOI8-U"},   {50220, "ISO-2022-JP"}, {51932, "EUC-JP"},           {51949, "EUC-KR"},
        {54936, "GB18030"},  {65000, "UTF-7"},       {10029, "MAC-CENTRALEUROPE"}};
    if (const auto found = names.find(codePage); found != names.end()) return found->second;
    if (codePage > 28590 && codePage <= 28606) return "ISO-8859-" + IntStr(codePage - 28590);
    return "CP" + IntStrPadded(codePage, 3);
}

// A byte that means nothing in the code page becomes "#". Nothing for an unknown code page.
static std::optional<std::string> ConvertToUtf8(std::string bytes, int codePage) {
    const iconv_t converter = iconv_open("UTF-8", GetCodePageName(codePage).c_str());
    if (converter == reinterpret_cast<iconv_t>(-1)) return {};
    std::string utf8;
    char* in = bytes.data();
    size_t left = bytes.size();
    // False at a byte that means nothing. Without input, the converter brings the letter that it has held back for an
    // accent.
    const auto convert = [&](char** from) {
        char block[4096], *out = block;
        size_t room = sizeof block;
        const bool understood = iconv(converter, from, &left, &out, &room) != size_t(-1) || errno == E2BIG;
        utf8.append(block, out);
        return understood;
    };
    while (left > 0) {
        if (convert(&in)) continue;
        convert(nullptr);
        utf8 += '#';
        if (left > 0) ++in, --left;
    }
    convert(nullptr);
    iconv_close(converter);
    return utf8;
}

bool ReadTextFileEx(const CString& path, CString& text, int codePage) {
    text.clear();
    std::string bytes;
    try {
        bytes = ReadWholeFile(ToRealPath(path));
    } catch (const CFileException&) {
        return false;
    }
    if (bytes.starts_with("\xFF\xFE")) {
        std::u16string wide((bytes.size() - 2) / 2, u'\0');
        bytes.copy(reinterpret_cast<char*>(wide.data()), wide.size() * 2, 2);
        text = Decode(ConvertUnicodeToUTF8(wide));
    } else if (bytes.starts_with("\xEF\xBB\xBF")) {
        text = Decode(bytes.substr(3));
    } else if (codePage == Utf8CodePage || (codePage == 0 && IsUtf8(bytes))) {
        text = Decode(std::move(bytes));
    } else if (codePage == 0 || codePage == 1252) {
        text = std::move(bytes);
    } else if (auto utf8 = ConvertToUtf8(std::move(bytes), codePage)) {
        text = Decode(std::move(*utf8));
    } else {
        return false;
    }
    text.Replace("\r\n", "\n");
    if (!text.IsEmpty() && text.back() != '\n') text += '\n';
    text.Replace("\n", "\r\n");
    return true;
}

bool ReadTextFile(const CString& path, CString& text) {
    try {
        text = ReadWholeFile(ToRealPath(path));
    } catch (const CFileException&) {
        return false;
    }
    text.Replace("\r\n", "\n");
    text.Replace("\n\r", "\n");
    text.Replace("\r", "\n");
    return true;
}
