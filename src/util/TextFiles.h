// Whole text files of any encoding, as texts in code page 1252.
#pragma once

#include "platform/CString.h"

constexpr int CodePageUtf8 = 65001;

// A byte-order mark decides, else the code page (0: the program's own). Every line ends with "\r\n", also the last.
// Characters that the program's code page lacks become "#". False when the file is not there.
bool ReadTextFileEx(const CString& path, CString& text, int codePage = 0);
// Byte for byte, with "\n" as line end.
bool ReadTextFile(const CString& path, CString& text);
