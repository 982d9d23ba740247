#include "util/CFeiertag.h"

#include "util/Dates.h"
#include "util/Strings.h"

TEST(CFeiertag, EasterAndAdvent) {
    // 1954 and 1981 are the two cases in which the full moon is moved; 2038 and 2285 the latest and the earliest.
    const COleDateTime easters[] = {{1954, 4, 18}, {1981, 4, 19}, {2016, 3, 27}, {2019, 4, 21},
                                    {2024, 3, 31}, {2018, 4, 1},  {2038, 4, 25}, {2285, 3, 22}};
    for (const auto& day : easters) EXPECT_EQ(DateStr(CFeiertag(day.GetYear()).GetEasterSunday()), DateStr(day));
    const COleDateTime advents[] = {{2022, 11, 27}, {2023, 12, 3}, {2024, 12, 1}};
    for (const auto& day : advents) EXPECT_EQ(DateStr(CFeiertag(day.GetYear()).GetFirstAdvent()), DateStr(day));
}

TEST(CFeiertag, TheHolidaysAroundADay) {
    CString all;
    for (const auto& [date, name] : GetTermine({2023, 11, 15})) all += DateStr(date) + " " + LoadStr(name) + "|";
    EXPECT_EQ(all,
              "15.08.2023 Mariä Himmelfahrt|03.10.2023 Tag der deutschen Einheit|31.10.2023 Reformationstag|"
              "01.11.2023 Allerheiligen|22.11.2023 Buß- und Bettag|03.12.2023 erster Advent|10.12.2023 zweiter Advent|"
              "17.12.2023 dritter Advent|24.12.2023 vierter Advent|24.12.2023 Heiligabend|"
              "25.12.2023 erster Weihnachtstag|26.12.2023 zweiter Weihnachtstag|31.12.2023 Sylvester|"
              "01.01.2024 Neujahr|06.01.2024 heilige drei Könige|12.02.2024 Rosenmontag|14.02.2024 Aschermittwoch|"
              "29.03.2024 Karfreitag|31.03.2024 Ostern|01.04.2024 Ostermontag|09.05.2024 Christi Himmelfahrt|"
              "19.05.2024 Pfingstsonntag|20.05.2024 Pfingstmontag|30.05.2024 Fronleichnam|");

    // Both ends count as whole days.
    const COleDateTime afternoon(2023, 10, 3, 15, 0, 0), day(2023, 10, 3);
    EXPECT_EQ(GetTermine(afternoon + 120).front().Datum, day);
    EXPECT_GT(GetTermine(afternoon + 121).front().Datum, day);
    EXPECT_EQ(GetTermine(afternoon - 240).back().Datum, day);
    EXPECT_LT(GetTermine(afternoon - 241).back().Datum, day);
}
