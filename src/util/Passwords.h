// Passwords are kept as salted hashes (yescrypt) of their UTF-8 form.
#pragma once

#include "platform/CString.h"

// False for a password that is too long, or of which only a part would count.
bool CanHashPassword(const CString& password);
// Another text each time, and slow on purpose. An empty password stays empty; one that can't be hashed is a CException.
CString HashPassword(const CString& password);
// A whole hash, not just a text that begins like one.
bool IsPasswordHash(const CString& text);
