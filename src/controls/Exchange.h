// How values stand in edits, and how what was typed is read.
#pragma once

#include <optional>

#include "platform/COleDateTime.h"
#include "platform/CString.h"

struct Field;

// The value of any field of a type table as a text, and back. Flags are "1" and "0", as check boxes read them.
// TakeField expects a text that has passed its edit: see ControlSheet::GetValue.
CString ShowField(const Field& field, const void* object);
void TakeField(const Field& field, void* object, const CString& text);

// The day alone; nothing for a date that is not valid. An empty text is an invalid date.
CString ShowDate(const COleDateTime& date);
COleDateTime ReadDate(const CString& text);

CString ShowDateTime(const COleDateTime& date);
COleDateTime ReadDateTime(const CString& text);

CString ShowDouble(double value, int decimals);
// ReadDouble, ReadAmount and ReadInteger give nothing for a text that is not wholly a number. ReadDouble reads a
// percentage, a length or a factor: a point or a comma parts the decimals, "%" may follow, and an empty text is 0.
std::optional<double> ReadDouble(const CString& text);
// Like ReadDouble, but a currency may follow, and "1.234" is a thousand where a comma parts the cents.
std::optional<double> ReadAmount(const CString& text);
std::optional<int> ReadInteger(const CString& text);

// A time of day as "hh:mm". "7", "730" and "0730" are read too. An empty text stays empty; for any other text that
// names no time the result is `before`.
CString ReadTime(const CString& text, const CString& before);
