// How values stand in edits, and how what was typed is read.
#pragma once

#include "platform/COleDateTime.h"
#include "platform/CString.h"

struct Field;

// Any field of a table. Flags are "1" and "0", as check boxes read them.
CString ShowField(const Field& field, const void* object);
void TakeField(const Field& field, void* object, const CString& text);

// The day alone; nothing for a date that is not valid. An empty text is an invalid date.
CString ShowDate(const COleDateTime& date);
COleDateTime ReadDate(const CString& text);

CString ShowDateTime(const COleDateTime& date);
COleDateTime ReadDateTime(const CString& text);

// Never refuses a text: nothing is 0.
CString ShowDouble(double value, int decimals);
double ReadDouble(const CString& text);

// A time of day as "hh:mm". "7", "730" and "0730" are read too; what names no time leaves the value as it was.
CString ReadTime(const CString& text, const CString& before);
