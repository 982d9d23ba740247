// Quoted splitting, and taking HTML texts apart.
#pragma once

#include <limits>
#include <vector>

#include "platform/CString.h"

// Fields without their quotes. Behind more than "maximum" characters a blank ends a field too.
std::vector<CString> SplitQuoted(const CString& text, char separator, int maximum = std::numeric_limits<int>::max());
// The same at line feeds, for prose: its quotes stay.
std::vector<CString> SplitLines(const CString& text, int maximum);
CString GetHtmlBody(const CString& html);
CString RemoveHtmlElement(const CString& html, const CString& tag);
