// Whole text files of any encoding, as texts in code page 1252.
#pragma once

#include "platform/CString.h"

constexpr int Utf8CodePage = 65001;

// A byte-order mark decides, else the code page. With code page 0, the file is UTF-8 where it is valid as that, else
// code page 1252. Every line ends with "\r\n", also the last. Characters that code page 1252 lacks become "#". False
// when the file can't be read, or the system does not know its code page.
bool ReadTextFileEx(const CString& path, CString& text, int codePage = 0);
// Byte for byte, with "\n" as line end.
bool ReadTextFile(const CString& path, CString& text);
