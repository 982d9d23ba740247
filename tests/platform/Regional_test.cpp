#include "platform/Regional.h"

namespace {

TEST(Regional, SettingsOfLocales) {
    struct {
        const char *Locale, *ShortDate, *Time;
        char DecimalSeparator;
        int FirstDayOfWeek, FirstWeekRule;
    } const cases[] = {
        {"de-DE", "%d.%m.%Y", "%H:%M:%S", ',', 0, 2},   {"en-US", "%n/%e/%Y", "%I:%M:%S %p", '.', 6, 0},
        {"en-GB", "%d/%m/%Y", "%H:%M:%S", '.', 0, 2},   {"sv-SE", "%Y-%m-%d", "%H:%M:%S", ',', 0, 2},
        {"de-CH", "%d.%m.%Y", "%H:%M:%S", '.', 0, 2},   {"fi-FI", "%e.%n.%Y", "%H:%M:%S", ',', 0, 2},
        {"hr-HR", "%d. %m. %Y", "%H:%M:%S", ',', 0, 2},
    };
    for (const auto& expected : cases) {
        const RegionalSettings settings = RegionalSettings::Of(expected.Locale);
        EXPECT_EQ(settings.LocaleName, expected.Locale);
        EXPECT_EQ(settings.ShortDate, expected.ShortDate) << expected.Locale;
        EXPECT_EQ(settings.Time, expected.Time) << expected.Locale;
        EXPECT_EQ(settings.DecimalSeparator, expected.DecimalSeparator) << expected.Locale;
        EXPECT_EQ(settings.FirstDayOfWeek, expected.FirstDayOfWeek) << expected.Locale;
        EXPECT_EQ(settings.FirstWeekRule, expected.FirstWeekRule) << expected.Locale;
    }
}

}  // namespace
