// Conversions between code page 1252, UTF-16 and UTF-8, and the one-line form in which XML files hold texts.
#pragma once

#include <string>

#include "platform/CString.h"

CString WideToAnsi(const std::u16string& text);
std::u16string AnsiToWide(const CString& text);
std::string ConvertUnicodeToUTF8(const std::u16string& text);
// Empty for bytes that are no UTF-8.
std::u16string ConvertUTF8ToUnicode(const std::string& utf8);
std::string ConvertMultiByteToUTF8(const CString& text);
CString ConvertUTF8ToMultiByte(const std::string& utf8);

// One line of printable ASCII that UnescapeText turns back; line breaks come back as "\r\n".
CString EscapeText(const CString& text);
CString UnescapeText(const CString& text);
