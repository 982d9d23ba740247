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
        text = FromUtf8(ConvertUnicodeToUTF8(wide), '#');
    } else if (bytes.starts_with("\xEF\xBB\xBF")) {
        text = FromUtf8(std::string_view(bytes).substr(3), '#');
    } else {
        text = utf8 || IsUtf8(bytes) ? FromUtf8(bytes, '#') : CString(std::move(bytes));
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
