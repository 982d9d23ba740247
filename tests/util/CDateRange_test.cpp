#include "util/CDateRange.h"

TEST(CDateRange, CountsTheMonthsThatItTouches) {
    const std::pair<CDateRange, int> cases[] = {
        {{{2022, 1, 15}, {2022, 2, 10}}, 2},          {{{2022, 1, 15, 18}, {2022, 1, 15, 6}}, 1},
        {{{2022, 1, 15}, {2022, 1, 14}}, 0},          {{{9998, 12, 31}, {9999, 12, 31}}, 13},
        {{{2022, 1, 1}, COleDateTime::Invalid()}, 0},
    };
    for (const auto& [range, months] : cases) EXPECT_EQ(range.GetMonthCount(), months) << range.ToString();
}

TEST(CDateRange, WithoutCommonDaysOrAnEndNothingIsShared) {
    const CDateRange january({2022, 1, 1}, {2022, 1, 31}), open({2022, 1, 1}, COleDateTime::Invalid());
    for (const CDateRange& other : {january.Following({2022, 2, 28}), open}) {
        EXPECT_FALSE(january.Intersect(other).IsValid());
        EXPECT_EQ(january.GetCommonDayCount(other) + january.GetCommonMonthCount(other), 0);
    }
    EXPECT_EQ(open.ToString(), "01.01.2022-??.??.????");
}
