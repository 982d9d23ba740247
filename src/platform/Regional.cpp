#include "platform/Regional.h"

#include <QLocale>

namespace {

// Qt's "dd.MM.yy" as "%d.%m.%Y": years are always written in full. Empty when the month is a word.
CString ToPattern(const QString& format) {
    CString pattern;
    for (qsizetype i = 0; i < format.size();) {
        const QChar letter = format[i];
        qsizetype end = i;
        while (end < format.size() && format[end] == letter) ++end;
        const qsizetype count = end - i;
        i = end;
        if (letter == u'd')
            pattern += count == 1 ? "%e" : "%d";
        else if (letter == u'M' && count > 2)
            return {};
        else if (letter == u'M')
            pattern += count == 1 ? "%n" : "%m";
        else if (letter == u'y')
            pattern += "%Y";
        else if (const int character = FromUnicode(letter.unicode()); letter != u'\'' && character > 0)
            pattern.append(count, static_cast<char>(character));
    }
    // "31. 12. 2022." is typed and read without the last point.
    return pattern.TrimRight(" .");
}

RegionalSettings FromLocale(const QLocale& locale) {
    RegionalSettings settings;
    // "C" says nothing about where the user lives.
    if (locale.language() == QLocale::C) return settings;

    settings.DecimalSeparator = locale.decimalPoint() == u"." ? '.' : ',';
    settings.ShortDate = ToPattern(locale.dateFormat(QLocale::ShortFormat));
    if (settings.ShortDate.IsEmpty()) settings.ShortDate = "%Y-%m-%d";
    const bool halfDays = locale.timeFormat(QLocale::ShortFormat).contains(u'a', Qt::CaseInsensitive);
    if (halfDays) settings.Time = "%I:%M:%S %p";
    settings.LocaleName = CString(locale.name().replace(u'_', u'-').toStdString());
    settings.FirstDayOfWeek = locale.firstDayOfWeek() - Qt::Monday;
    // Where weeks begin on Monday they are counted as ISO 8601 does.
    settings.FirstWeekRule = settings.FirstDayOfWeek == 0 ? 2 : 0;
    return settings;
}

RegionalSettings& Settings() {
    static RegionalSettings settings = RegionalSettings::FromSystem();
    return settings;
}

}  // namespace

RegionalSettings RegionalSettings::Of(const CString& localeName) {
    return FromLocale(QLocale(QString::fromStdString(localeName)));
}

RegionalSettings RegionalSettings::FromSystem() { return FromLocale(QLocale::system()); }

const RegionalSettings& GetRegionalSettings() { return Settings(); }

void SetRegionalSettings(const RegionalSettings& settings) { Settings() = settings; }
