// Regular expressions in the ECMAScript grammar, with "$1", "$2" … for the groups in a format. Carriage returns are
// removed from text and pattern. For short texts: the engine takes stack for each character of a match.
#pragma once

#include <vector>

#include "platform/CString.h"

// ":slash:", ":backslash:" and ":minus:" become these characters, escaped.
CString PrepareRegExPattern(CString pattern);
// For a text that is no valid pattern, the result is "regex_error caught: " and the reason.
CString RegExReplace(CString text, const CString& pattern, const CString& format, bool onlyMatches = false);
// What the matches are replaced by, without the text between them.
inline CString RegExRebuild(const CString& text, const CString& pattern, const CString& format) {
    return RegExReplace(text, pattern, format, true);
}
// Appends the matches, up to the first empty one. True when the list is not empty afterwards and the pattern is valid.
bool RegExFind(CString text, const CString& pattern, std::vector<CString>& matches);
