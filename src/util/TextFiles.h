// Whole text files of any encoding, as texts in code page 1252.
#pragma once

#include "platform/CString.h"

// A byte-order mark decides. Without one it is UTF-8 where it is valid as that or the caller says so, else code page
// 1252. Every line ends with "\r\n", also the last. Characters that the code page lacks become "#". False when the file
// can't be read.
bool ReadTextFileEx(const CString& path, CString& text, bool utf8 = false);
// Byte for byte, with "\n" as line end.
bool ReadTextFile(const CString& path, CString& text);
