#include "util/CFeiertag.h"

#include "resources/strings/holidays.h"
#include "util/Dates.h"

namespace {

constexpr int DaysBack = 120, DaysAhead = 240;

// The holidays in the order that they have in every year.
constexpr std::pair<COleDateTime (CFeiertag::*)() const, StringId> Feiertage[] = {
    {&CFeiertag::GetNewYear, Str::NewYear},
    {&CFeiertag::GetEpiphany, Str::Epiphany},
    {&CFeiertag::GetCarnivalMonday, Str::CarnivalMonday},
    {&CFeiertag::GetAshWednesday, Str::AshWednesday},
    {&CFeiertag::GetGoodFriday, Str::GoodFriday},
    {&CFeiertag::GetEasterSunday, Str::EasterSunday},
    {&CFeiertag::GetEasterMonday, Str::EasterMonday},
    {&CFeiertag::GetAscensionDay, Str::AscensionDay},
    {&CFeiertag::GetWhitSunday, Str::WhitSunday},
    {&CFeiertag::GetWhitMonday, Str::WhitMonday},
    {&CFeiertag::GetCorpusChristi, Str::CorpusChristi},
    {&CFeiertag::GetAssumptionDay, Str::AssumptionDay},
    {&CFeiertag::GetGermanUnityDay, Str::GermanUnityDay},
    {&CFeiertag::GetReformationDay, Str::ReformationDay},
    {&CFeiertag::GetAllSaintsDay, Str::AllSaintsDay},
    {&CFeiertag::GetRepentanceDay, Str::RepentanceDay},
    {&CFeiertag::GetFirstAdvent, Str::FirstAdvent},
    {&CFeiertag::GetSecondAdvent, Str::SecondAdvent},
    {&CFeiertag::GetThirdAdvent, Str::ThirdAdvent},
    {&CFeiertag::GetFourthAdvent, Str::FourthAdvent},
    {&CFeiertag::GetChristmasEve, Str::ChristmasEve},
    {&CFeiertag::GetChristmasDay, Str::ChristmasDay},
    {&CFeiertag::GetBoxingDay, Str::BoxingDay},
    {&CFeiertag::GetNewYearsEve, Str::NewYearsEve},
};

}  // namespace

// Knuth's Algorithm E: the Sunday after the church's first full moon of spring.
COleDateTime CFeiertag::GetEasterSunday() const {
    const int golden = m_year % 19 + 1, century = m_year / 100;
    const int droppedLeapDays = 3 * (century + 1) / 4 - 12, moonCorrection = (8 * century + 13) / 25;
    int epact = ((11 * golden + moonCorrection - droppedLeapDays + 15) % 30 + 30) % 30;
    if (epact == 24 || (epact == 25 && golden > 11)) ++epact;
    // Days of March, which run on into April.
    int fullMoon = 44 - epact;
    if (fullMoon < 21) fullMoon += 30;
    const int sunday = fullMoon + 7 - (5 * m_year / 4 - droppedLeapDays - 10 + fullMoon) % 7;
    return sunday > 31 ? COleDateTime(m_year, 4, sunday - 31) : COleDateTime(m_year, 3, sunday);
}

// The fourth Sunday of Advent is the last one before Christmas Day.
COleDateTime CFeiertag::GetFirstAdvent() const {
    const COleDateTime eve = GetChristmasEve();
    return eve - (eve.GetDayOfWeek() - 1) - 21;
}

std::vector<Termin> GetTermine(const COleDateTime& today) {
    const COleDateTime first = TruncatedToDay(today) - DaysBack, last = TruncatedToDay(today) + DaysAhead;
    std::vector<Termin> termine;
    for (int year = first.GetYear(); year <= last.GetYear(); ++year)
        for (const auto& [getDate, name] : Feiertage)
            if (const COleDateTime date = (CFeiertag(year).*getDate)(); first <= date && date <= last)
                termine.push_back({date, name});
    return termine;
}
