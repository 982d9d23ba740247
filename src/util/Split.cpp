#include "util/Split.h"

static std::vector<CString> Split(const CString& text, char separator, int maximum, bool withQuotes) {
    std::vector<CString> fields(1);
    bool quoted = false;
    for (char character : text) {
        CString& field = fields.back();
        if (quoted) {
            if (character == '"') {
                quoted = false;
            } else {
                field += character;
            }
        } else if (character == separator || (character == ' ' && field.GetLength() > maximum)) {
            fields.emplace_back();
        } else if (withQuotes && character == '"' && field.IsEmpty()) {
            quoted = true;
        } else {
            field += character;
        }
    }
    return fields;
}

std::vector<CString> SplitQuoted(const CString& text, char separator, int maximum) {
    return Split(text, separator, maximum, true);
}

std::vector<CString> SplitLines(const CString& text, int maximum) { return Split(text, '\n', maximum, false); }

CString RemoveHtmlElement(const CString& html, const CString& tag) {
    CString result = html, opening = "<" + tag, closing = "</" + tag + ">";
    for (int start = result.Find(opening); start >= 0; start = result.Find(opening, start)) {
        int end = result.Find(closing, start);
        // An element like "meta" is never closed: its tag goes alone.
        if (end < 0) end = result.Find('>', start);
        if (end < 0) break;
        result.erase(start, result.Find('>', end) + 1 - start);
    }
    return result;
}

CString GetHtmlBody(const CString& html) {
    CString text = html;
    for (CString tag : {"body", "BODY"}) {
        int start = text.Find("<" + tag);
        if (start < 0) continue;
        text = text.Mid(start);
        text = text.Mid(text.Find('>') + 1);
        if (int end = text.Find("</" + tag + ">"); end >= 0) text = text.Left(end);
        break;
    }
    text = RemoveHtmlElement(text, "meta");
    text.Replace(" style=\"MARGIN-RIGHT: 0px\"", "");
    text.Replace("<P>&nbsp;</P>", "\r\n");
    return text.Trim();
}
