// How values stand in edits, and how what was typed is read.
#pragma once

#include <optional>

#include "platform/COleDateTime.h"
#include "platform/CString.h"

struct Field;

// Any field of a table. Flags are "1" and "0", as check boxes read them. The text that is taken has
// passed its edit: see ControlSheet::GetValue.
CString ShowField(const Field& field, const void* object);
void TakeField(const Field& field, void* object, const CString& text);

// The day alone; nothing for a date that is not valid. An empty text is an invalid date.
CString ShowDate(const COleDateTime& date);
COleDateTime ReadDate(const CString& text);

CString ShowDateTime(const COleDateTime& date);
COleDateTime ReadDateTime(const CString& text);

CString ShowDouble(double value, int decimals);
// These three give nothing for a text that is not wholly a number. A percentage, a length, a factor: either mark parts
// the decimals, "%" may follow, and an empty text is 0.
std::optional<double> ReadDouble(const CString& text);
// The same, but a currency may follow, and "1.234" is a thousand where a comma parts the cents.
std::optional<double> ReadAmount(const CString& text);
std::optional<int> ReadInteger(const CString& text);

// A time of day as "hh:mm". "7", "730" and "0730" are read too; what names no time leaves the value as it was.
CString ReadTime(const CString& text, const CString& before);
