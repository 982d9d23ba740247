#include "util/RegEx.h"

#include <regex>

#include "util/Strings.h"

CString PrepareRegExPattern(CString pattern) {
    pattern.Replace(":slash:", "\\/");
    pattern.Replace(":backslash:", "\\\\");
    pattern.Replace(":minus:", "\\-");
    pattern.Remove('\r');
    return pattern;
}

CString RegExReplace(CString text, const CString& pattern, const CString& format, bool onlyMatches) try {
    using namespace std::regex_constants;
    text.Remove('\r');
    return std::regex_replace(text, std::regex(PrepareRegExPattern(pattern)), format,
                              onlyMatches ? format_no_copy : format_default);
} catch (const std::regex_error& error) {
    return FormatStr("regex_error caught: %1", error.what());
}

bool RegExFind(CString text, const CString& pattern, std::vector<CString>& matches) try {
    text.Remove('\r');
    const std::regex expression(PrepareRegExPattern(pattern));
    std::smatch match;
    for (auto rest = text.cbegin(); std::regex_search(rest, text.cend(), match, expression) && match.length() > 0;
         rest = match[0].second)
        matches.push_back(match.str());
    return !matches.empty();
} catch (const std::regex_error&) {
    return false;
}
