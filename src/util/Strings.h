// Small operations on texts: placeholders, padding, separated fields, keys.
#pragma once

#include <initializer_list>
#include <string_view>

#include "platform/CString.h"

// "%1", "%2" … replaced by the arguments. In the style of printf, each "%s", "% s" or "%i" takes the next argument too.
// The arguments are put in as they are, never read as patterns.
enum class FormatStyle { Numbered, Printf };
CString FormatStr(const CString& pattern, std::initializer_list<CString> arguments,
                  FormatStyle style = FormatStyle::Numbered);
inline CString FormatStr(const CString& pattern, const CString& argument, FormatStyle style = FormatStyle::Numbered) {
    return FormatStr(pattern, {argument}, style);
}

CString RepeatStr(const CString& text, int count);
// Cuts the text to this length, if it is longer; it then ends with "…".
CString TruncateStr(const CString& text, int length);
// Cut or filled up with blanks to exactly this length: right-aligned, left-aligned.
CString PadLeft(const CString& text, int length);
CString PadRight(const CString& text, int length);
CString AppendSpaceIfNotEmpty(const CString& text);

bool StartsWith(const CString& text, const CString& prefix, bool ignoreCase = false);
bool ContainsNoCase(const CString& text, const CString& part);
bool IsYes(const CString& text);
bool IsGermanLanguage();
CString ChooseStr(const CString& first, const CString& second, bool takeFirst);

CString MakeIdentifier(const CString& text);
// The form under which names are looked up.
CString MakeKey(const CString& text, int length);

// Separated texts; a separator between double quotes does not count, and the quotes stay.
int CountFields(const CString& text, char separator);
CString GetField(const CString& text, char separator, int index);
bool SplitAt(const CString& text, const CString& separator, CString& left, CString& right);
// Takes one record from the text at the position: lines are joined while a double quote is open. False at the end, and
// also when the text ends inside a quote: the unfinished record is then in the line.
bool ReadQuotedLine(std::string_view text, size_t& position, CString& line);
int FindOutsideBrackets(const CString& text, const CString& wanted, const CString& brackets, int start = 0);

CString TrimTrailingBlanks(const CString& text);
CString ShiftLines(const CString& text, int blanks);

CString ExcelColumnStr(int index);
// Red + green × 256 + blue × 65536.
int HexToColor(const CString& text);
CString HtmlString(const CString& text, bool lineBreaks, bool quotes);
// How every rich text of the program begins; "}" ends it. Font 1 has a fixed pitch.
inline constexpr char RtfStart[] =
    "{\\rtf1\\ansi\\ansicpg1252\\deff0\\deflang1031{\\fonttbl{\\f0\\fnil\\fcharset0 Times New Roman;}"
    "{\\f1\\fmodern\\fcharset0 Courier New;}}"
    "\\viewkind4\\uc1\\pard\\f0\\fs20\\tx3408";
// The text as it stands inside a rich text, with "\\par " for line breaks.
CString RtfString(const CString& text);
CString GetEnvVar(const CString& name);
// The leading whole number, else 0; a number too large stops at the largest.
int StrToInt(const CString& text);
