#include "util/TextFiles.h"

#include "util/Encoding.h"
#include "util/Files.h"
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
    CString text(std::move(utf8));
    for (auto blank : {"\xE2\x80\x87", "\xE2\x80\x89", "\xE2\x80\xAF"}) text.Replace(blank, "\xC2\xA0");
    text.Replace("\xE2\x88\x92", "-");
    return FromUtf8(text, '#');
}

bool ReadTextFileEx(const CString& path, CString& text, bool utf8) {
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
    } else {
        text = utf8 || IsUtf8(bytes) ? Decode(std::move(bytes)) : CString(std::move(bytes));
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
