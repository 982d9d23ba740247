// The border between the program's texts and those of the windows: code page 1252 with "\r\n" on one side, Unicode with
// "\n" on the other.
#pragma once

#include <QString>

#include "platform/CString.h"

QString ToQt(const CString& text);

// A character that the code page lacks becomes its letter without the accent, else "?".
CString FromQt(const QString& text);

// The text as it reads after it has been stored: the edits show that at once.
inline QString AsStored(const QString& text) { return ToQt(FromQt(text)); }
