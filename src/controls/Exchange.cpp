#include "controls/Exchange.h"

#include <climits>

#include "tree/EntryReference.h"
#include "tree/TypeTable.h"
#include "util/Dates.h"
#include "util/Numbers.h"

CString ShowDate(const COleDateTime& date) { return date.IsValid() ? DateStr(date) : CString(); }

COleDateTime ReadDate(const CString& text) {
    return text.Trimmed().IsEmpty() ? COleDateTime::Invalid() : ParseDateInput(text);
}

CString ShowDateTime(const COleDateTime& date) { return date.IsValid() ? DateTimeStr(date) : CString(); }

COleDateTime ReadDateTime(const CString& text) {
    if (text.Trimmed().IsEmpty()) return COleDateTime::Invalid();
    const COleDateTime date = ParseDateTimeStr(text);
    return date.IsValid() ? date : ParseDateInput(text);
}

CString ShowDouble(double value, int decimals) { return DoubleStr({}, decimals, value); }

double ReadDouble(const CString& text) {
    CString number = text.Trimmed();
    const char groups = GetLocaleDecimalSeparator() == ',' ? '.' : ',';
    const size_t first = number.find_first_not_of("+-"), mark = number.find(groups);
    // "1.234" means a thousand where a comma parts the cents: nobody types three decimals of an amount.
    if (mark != CString::npos && number.size() == mark + 4 && mark > first && mark <= first + 3 &&
        number[first] != '0' && number.find_first_not_of("0123456789", mark + 1) == CString::npos)
        number.erase(mark, 1);
    return StrToDouble(number);
}

CString ReadTime(const CString& text, const CString& before) {
    CString typed = text.Trimmed();
    if (typed.IsEmpty()) return typed;
    if (typed.Find(':') <= 0) {
        if (typed.GetLength() > 4) return before;
        typed = typed.GetLength() <= 2 ? typed + ":00" : typed.Left(typed.GetLength() - 2) + ":" + typed.Right(2);
    }
    int hour = 0, minute = 0, end = 0;
    if (sscanf(typed.c_str(), "%2d:%2d%n", &hour, &minute, &end) != 2 || end != typed.GetLength()) return before;
    if (hour < 0 || hour > 23 || minute < 0 || minute > 59) return before;
    char result[8];
    snprintf(result, sizeof result, "%02d:%02d", hour, minute);
    return result;
}

CString ShowField(const Field& field, const void* object) {
    switch (field.Kind) {
        case FieldKind::Text:
            return field.In<CString>(object);
        case FieldKind::Flag:
            return field.In<bool>(object) ? "1" : "0";
        case FieldKind::Int:
            return std::to_string(field.In<int>(object));
        case FieldKind::Number:
            return ShowDouble(field.In<double>(object), field.Decimals);
        case FieldKind::Date: {
            auto& date = field.In<COleDateTime>(object);
            return field.WithTime ? ShowDateTime(date) : ShowDate(date);
        }
        case FieldKind::Reference:
            return field.In<EntryReferenceBase>(object).GetCaption();
        case FieldKind::Values:
            break;
    }
    return {};
}

void TakeField(const Field& field, void* object, const CString& text) {
    switch (field.Kind) {
        case FieldKind::Text:
            field.In<CString>(object) = text;
            break;
        case FieldKind::Flag:
            field.In<bool>(object) = text == "1";
            break;
        case FieldKind::Int:
            field.In<int>(object) = static_cast<int>(std::clamp(ReadDouble(text), double(INT_MIN), double(INT_MAX)));
            break;
        case FieldKind::Number:
            field.In<double>(object) = ReadDouble(text);
            break;
        case FieldKind::Date:
            field.In<COleDateTime>(object) = field.WithTime ? ReadDateTime(text) : ReadDate(text);
            break;
        case FieldKind::Reference:
            field.In<EntryReferenceBase>(object).SetText(text);
            break;
        case FieldKind::Values:
            break;
    }
}
