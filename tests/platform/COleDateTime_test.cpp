#include "platform/COleDateTime.h"

#include <chrono>
#include <limits>

namespace {

constexpr double FirstDay = -657434, LastDay = 2958465;

TEST(COleDateTime, TheWholeCalendar) {
    using namespace std::chrono;
    constexpr sys_days epoch = year(1899) / December / 30;
    // Steps of five days meet every day of the year, and of the week, many times.
    for (int days = FirstDay; days <= LastDay; days += 5) {
        const sys_days day = epoch + std::chrono::days(days);
        const year_month_day expected = day;
        const int y = int(expected.year()), m = unsigned(expected.month()), d = unsigned(expected.day());
        const COleDateTime date(y, m, d);
        ASSERT_TRUE(date.IsValid() && date.GetValue() == days) << y << '-' << m << '-' << d;
        ASSERT_TRUE(date.GetYear() == y && date.GetMonth() == m && date.GetDay() == d) << days;
        ASSERT_EQ(date.GetDayOfWeek(), int(weekday(day).c_encoding()) + 1) << days;
    }
}

TEST(COleDateTime, WhatIsNoMoment) {
    for (const COleDateTime& date :
         {COleDateTime(2022, 4, 31), COleDateTime(1900, 2, 29), COleDateTime(2022, 0, 1), COleDateTime(2022, 13, 1),
          COleDateTime(2022, 1, 0), COleDateTime(99, 12, 31), COleDateTime(10000, 1, 1), COleDateTime(2022, 1, 1, 24),
          COleDateTime(2022, 1, 1, 0, 60), COleDateTime(2022, 1, 1, 0, 0, -1)}) {
        EXPECT_EQ(date.GetStatus(), COleDateTime::invalid);
        EXPECT_EQ(date.GetYear(), -1);
    }
    // Values that a damaged file may hold.
    for (double value : {std::numeric_limits<double>::quiet_NaN(), 1e300, -1e300, FirstDay - 1, LastDay + 1})
        EXPECT_EQ(COleDateTime(value).GetDay(), -1) << value;
}

TEST(COleDateTime, TimeRunsForwardBefore1899) {
    const COleDateTime morning(1899, 12, 29, 6, 0, 0);
    EXPECT_EQ(morning.GetValue(), -1.25);
    EXPECT_EQ(morning.GetHour(), 6);
    EXPECT_EQ((morning + 0.5).GetHour(), 18);
    EXPECT_EQ((morning + 0.5).GetDay(), 29);
    EXPECT_EQ(morning + 1, COleDateTime(1899, 12, 30, 6, 0, 0));
    EXPECT_EQ(COleDateTime(1900, 1, 1) - 4.5, COleDateTime(1899, 12, 27, 12, 0, 0));
    EXPECT_LT(morning, COleDateTime(1899, 12, 29, 7, 0, 0));
    EXPECT_EQ((COleDateTime(2022, 12, 31) - COleDateTime(2022, 1, 1)).GetDays(), 364);
    EXPECT_EQ((COleDateTime(2022, 1, 1) - COleDateTime(2022, 12, 31)).GetDays(), -364);
}

TEST(COleDateTime, Comparing) {
    const COleDateTime day(2022, 3, 31), invalid = COleDateTime::Invalid(), null = COleDateTime::Null();
    EXPECT_EQ(day, day + 0.4 / 86400);
    EXPECT_FALSE(day == day + 0.6 / 86400);
    EXPECT_EQ((day - 0.4 / 86400).GetDay(), 31);
    EXPECT_EQ(null, null);
    EXPECT_FALSE(invalid == invalid);
    EXPECT_FALSE(invalid < day || day < invalid || null < day || day < null);
    EXPECT_LT(COleDateTime(), COleDateTime(2016, 1, 1));
}

}  // namespace
