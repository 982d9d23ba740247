#include "util/Dates.h"

#include "platform/Clock.h"
#include "platform/Regional.h"

namespace {

struct Dates : testing::Test {
    ~Dates() override { SetRegionalSettings(RegionalSettings::German()); }
    // 10 March 2022.
    ManualClock Clock;
};

// The date in one form, whatever the settings; "" when it is not valid.
CString Key(const COleDateTime& date) { return date.IsValid() ? DateKeyStr(date) : CString(); }

TEST_F(Dates, AsTheUserWritesThem) {
    struct {
        RegionalSettings Settings;
        const char *Date, *ShortYear, *Pattern, *Now;
    } const cases[] = {
        {RegionalSettings::German(), "02.01.1999", "02.01.99", "%d.%m.%Y", "12:00:00"},
        {RegionalSettings::British(), "02/01/1999", "02/01/99", "%d/%m/%Y", "12:00:00"},
        {RegionalSettings::American(), "1/2/1999", "1/2/99", "%m/%e/%Y", "12:00:00 PM"},
        {RegionalSettings::Of("sv-SE"), "1999-01-02", "99-01-02", "%Y-%m-%d", "12:00:00"},
        {RegionalSettings::Of("hr-HR"), "02. 01. 1999", "02. 01. 99", "%d. %m. %Y", "12:00:00"},
    };
    const COleDateTime date(1999, 1, 2, 3, 4, 5);
    for (const auto& expected : cases) {
        SetRegionalSettings(expected.Settings);
        EXPECT_EQ(DateStr(date), expected.Date);
        EXPECT_EQ(DateTimeStr(date), CString(expected.Date) + " 03:04:05");
        EXPECT_EQ(DateStrShortYear(date), expected.ShortYear);
        EXPECT_EQ(GetDateFormatPattern(), expected.Pattern);
        EXPECT_EQ(NowTimeStr(), expected.Now);
        for (const char* text : {expected.Date, expected.ShortYear})
            EXPECT_EQ(Key(ParseDate(text)), "19990102") << text;
        EXPECT_EQ(ParseDateTimeStr(DateTimeStr(date)), date);
        EXPECT_EQ(DateFileStr(date), "02.01.1999 03:04:05");
        EXPECT_EQ(ParseDateFile(DateFileStr(date)), date);
        EXPECT_EQ(ParseDateFile("1999-01-02"), COleDateTime(1999, 1, 2));
    }
    EXPECT_EQ(DateStr(COleDateTime::Invalid()), "??.??.????");
    EXPECT_EQ(DateStr(COleDateTime::Null()), "");
    EXPECT_EQ(DateFileStr(COleDateTime::Invalid()), "");
    EXPECT_EQ(WeekdayStr(COleDateTime(2022, 3, 5)) + WeekdayStr(COleDateTime(2022, 3, 6)), "SaSu");
    EXPECT_EQ(MonthNameDateToStr("Sep 14 2023"), "14.9.2023");
    EXPECT_EQ(MonthNameDateToStr("Xyz 1 2023"), "1.Xyz.2023");
}

TEST_F(Dates, Reading) {
    struct {
        const char *Text, *Expected;
    } const cases[] = {
        {"22.01.1999", "19990122"},
        {"22/01/1999", "19990122"},
        {"01/22/1999", "19990122"},
        {"1999-01-22", "19990122"},
        {" 5. 3. 22 ", "20220305"},
        {"1.1.49", "20490101"},
        {"1.1.50", "19500101"},
        {"2022-1-5", "20220105"},
        {"5.3.2022 17:30", "20220305"},
        {"2022-03-31T10:00:00", "20220331"},
        {"2022-03-31T23:00:00-05:00", "20220331"},
        {"2022-03-31Z", "20220331"},
        // No dates.
        {"2022-04-31T10:00:00", ""},
        {"2022-03-31-1", ""},
        {"", ""},
        {"x", ""},
        {"15", ""},
        {"150422", ""},
        {"1.5", ""},
        {"2022-04-31", ""},
        {"31.4.2022", ""},
        {"999-01-01", ""},
        {"2022-13-01", ""},
        {"1.2.20225", ""},
        {"5.3.2022 x", ""},
        {"1.2.3.4", ""},
        {"5.3.2022 25:00", ""},
        {"99999999999999999999.1.1", ""},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(Key(ParseDate(text)), expected) << text;
    for (auto parse : {ParseDateFile, ParseDateInput})
        EXPECT_EQ(parse("2022-03-31T10:00:00"), COleDateTime(2022, 3, 31));

    EXPECT_EQ(ParseDateTimeStr("1/2/2022 12:05 am"), COleDateTime(2022, 2, 1, 0, 5, 0));
    EXPECT_EQ(ParseDateTimeStr("1.2.2022 1:05:09 PM"), COleDateTime(2022, 2, 1, 13, 5, 9));
}

TEST_F(Dates, Typing) {
    struct {
        const char *Text, *German, *American, *Swedish;
    } const cases[] = {
        {"15", "20220315", "20220315", "20220315"},
        {"5", "20220305", "20220305", "20220305"},
        {"0", "", "", ""},
        {"32", "", "", ""},
        // Without separators, the day stands where the user's short date has it.
        {"1504", "20220415", "", ""},
        {"0415", "", "20220415", "20220415"},
        {"150422", "20220415", "", "20150422"},
        {"041522", "", "20220415", ""},
        {"15042019", "20190415", "", ""},
        {"04152019", "", "20190415", ""},
        {"20121231", "", "", "20121231"},
        {"3112", "20221231", "", ""},
        {"3102", "", "", ""},
        {"15.4.", "20220415", "20220415", "20220415"},
        {"4/5", "20220504", "20220405", "20220504"},
        {"4.5.", "20220504", "20220504", "20220504"},
        {"+3", "20220313", "20220313", "20220313"},
        {"+", "20220310", "20220310", "20220310"},
        // A minus goes back one day more than the number says.
        {"-3", "20220306", "20220306", "20220306"},
        {" - 3", "20220306", "20220306", "20220306"},
        {"-", "20220309", "20220309", "20220309"},
        {"+99999999", "", "", ""},
        {"x", "", "", ""},
        {"", "", "", ""},
    };
    for (const auto& [text, german, american, swedish] : cases) {
        SetRegionalSettings(RegionalSettings::German());
        EXPECT_EQ(Key(ParseDateInput(text)), german) << text;
        SetRegionalSettings(RegionalSettings::American());
        EXPECT_EQ(Key(ParseDateInput(text)), american) << text;
        SetRegionalSettings(RegionalSettings::Of("sv-SE"));
        EXPECT_EQ(Key(ParseDateInput(text)), swedish) << text;
    }
    SetRegionalSettings(RegionalSettings::Of("hu-HU"));
    EXPECT_EQ(Key(ParseDateInput("22.4.5")), "20220405");
}

TEST_F(Dates, ComparingWithMissingDates) {
    const COleDateTime day(2015, 1, 1), later(2016, 1, 1, 8), invalid = COleDateTime::Invalid();
    struct {
        COleDateTime A, B;
        bool Older, OlderOrEqual, SameDay;
        int Days;
    } const cases[] = {
        {day, later, true, true, false, -1},       {later, day, false, false, false, 1},
        {day, day, false, true, true, 0},          {later, later + 0.1, true, true, true, 0},
        {invalid, day, true, true, false, -1},     {day, invalid, false, false, false, 1},
        {invalid, invalid, false, false, true, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(DateTimeStr(c.A) + " / " + DateTimeStr(c.B));
        EXPECT_EQ(IsOlder(c.A, c.B), c.Older);
        EXPECT_EQ(IsNewer(c.B, c.A), c.Older);
        EXPECT_EQ(IsOlderOrEqual(c.A, c.B), c.OlderOrEqual);
        EXPECT_EQ(IsNewerOrEqual(c.B, c.A), c.OlderOrEqual);
        EXPECT_EQ(IsSameDay(c.A, c.B), c.SameDay);
        EXPECT_EQ(CompareDays(c.A, c.B), c.Days);
    }
    EXPECT_TRUE(IsDateInRange(later, day, COleDateTime(2016, 1, 1)));
    EXPECT_FALSE(IsDateInRange(later, day, COleDateTime(2015, 12, 31)));
    EXPECT_TRUE(IsDateInRange(later, invalid, invalid));
    EXPECT_FALSE(IsDateInRange(invalid, day, later));
    EXPECT_EQ(TruncatedToDay(invalid), COleDateTime(1999, 1, 1));
    EXPECT_EQ(TruncatedToDay(COleDateTime::Null()).GetStatus(), COleDateTime::invalid);
}

TEST_F(Dates, Months) {
    EXPECT_EQ(LastDayOfMonth(COleDateTime(2024, 2, 15)), COleDateTime(2024, 2, 29));
    EXPECT_EQ(FirstDayOfPrevMonth(COleDateTime(2022, 1, 10)), COleDateTime(2021, 12, 1));
    EXPECT_EQ(FirstDayOfNextMonth(COleDateTime(2022, 12, 31)), COleDateTime(2023, 1, 1));
    for (auto* function : {LastDayOfMonth, FirstDayOfPrevMonth, FirstDayOfNextMonth})
        EXPECT_FALSE(function(COleDateTime::Invalid()).IsValid());
}

TEST_F(Dates, CalendarWeeks) {
    struct {
        COleDateTime Date;
        // By rule: the week of 1 January, the first full one, the first with four days; Monday first.
        int Weeks[3];
        int SundayFirst;
    } const cases[] = {
        {COleDateTime(2022, 3, 31), {14, 13, 13}, 14}, {COleDateTime(2023, 1, 1), {1, 52, 52}, 1},
        {COleDateTime(2021, 1, 1), {1, 52, 53}, 1},    {COleDateTime(2024, 12, 31), {1, 53, 1}, 1},
        {COleDateTime(2024, 1, 1, 23), {1, 1, 1}, 1},  {COleDateTime(2022, 12, 31), {1, 52, 52}, 53},
    };
    for (const auto& c : cases) {
        for (int rule = 0; rule < 3; ++rule) {
            RegionalSettings settings;
            settings.FirstWeekRule = rule;
            SetRegionalSettings(settings);
            EXPECT_EQ(GetCalendarWeek(c.Date), c.Weeks[rule]) << DateStr(c.Date) << " by rule " << rule;
        }
        SetRegionalSettings(RegionalSettings::American());
        EXPECT_EQ(GetCalendarWeek(c.Date), c.SundayFirst) << DateStr(c.Date);
    }
    EXPECT_EQ(GetCalendarWeek(COleDateTime::Invalid()), 0);
}

TEST_F(Dates, Utc) {
    EXPECT_EQ(LocalToUtc(COleDateTime(2022, 7, 1, 0, 30)), COleDateTime(2022, 6, 30, 22, 30));
    EXPECT_EQ(LocalToUtc(COleDateTime(2022, 1, 1, 0, 30)), COleDateTime(2021, 12, 31, 23, 30));
}

}  // namespace
