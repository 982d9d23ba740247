#include "controls/Exchange.h"

#include <QRegularExpression>
#include <span>

#include "controls/QtText.h"
#include "tree/EntryReference.h"
#include "tree/TypeTable.h"
#include "util/Dates.h"
#include "util/Numbers.h"

using namespace Qt::StringLiterals;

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

// The number without the unit that may follow it.
static std::optional<CString> FindNumber(const CString& text, std::span<const std::string_view> units) {
    // Thousands are grouped by three or not at all. Beyond 13 digits a double loses the cents.
    static const QRegularExpression pattern(
        uR"(^[+-]?(?=[.,]?\d)(\d{0,13}([.,]\d*)?)"
        uR"(|[1-9]\d{0,2}(\.\d{3}){1,3}(,\d*)?)"
        uR"(|[1-9]\d{0,2}(,\d{3}){1,3}(\.\d*)?)$)"_s);
    QString number = ToQt(text).trimmed();
    if (number.isEmpty()) return "0";
    const auto unit =
        std::ranges::find_if(units, [&](auto u) { return number.endsWith(ToQt(u), Qt::CaseInsensitive); });
    if (unit != units.end()) number = number.chopped(unit->size()).trimmed();
    if (!pattern.match(number).hasMatch()) return {};
    return FromQt(number);
}

std::optional<double> ReadDouble(const CString& text) {
    const auto number = FindNumber(text, std::array{std::string_view("%")});
    return number ? std::optional(StrToDouble(*number)) : std::nullopt;
}

std::optional<double> ReadAmount(const CString& text) {
    const auto number = FindNumber(text, Currencies);
    return number ? std::optional(StrToBetrag(*number, GetLocaleGroupSeparator())) : std::nullopt;
}

std::optional<int> ReadInteger(const CString& text) {
    bool read = false;
    const int number = ToQt(text).toInt(&read);
    return read ? std::optional(number) : std::nullopt;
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
            field.In<int>(object) = ReadInteger(text).value();
            break;
        case FieldKind::Number:
            field.In<double>(object) = StrToDouble(text);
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
