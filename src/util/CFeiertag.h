// The German public and church holidays of one year, those of all regions. Each is a day at 00:00.
#pragma once

#include <vector>

#include "platform/COleDateTime.h"
#include "platform/Resources.h"

class CFeiertag {
public:
    explicit CFeiertag(int year = 0) : m_year(year) {}
    int GetYear() const { return m_year; }
    void SetYear(int year) { m_year = year; }

    COleDateTime GetNewYear() const { return {m_year, 1, 1}; }
    COleDateTime GetEpiphany() const { return {m_year, 1, 6}; }
    COleDateTime GetCarnivalMonday() const { return GetEasterSunday() - 48; }
    COleDateTime GetAshWednesday() const { return GetEasterSunday() - 46; }
    COleDateTime GetGoodFriday() const { return GetEasterSunday() - 2; }
    COleDateTime GetEasterSunday() const;
    COleDateTime GetEasterMonday() const { return GetEasterSunday() + 1; }
    COleDateTime GetAscensionDay() const { return GetEasterSunday() + 39; }
    COleDateTime GetWhitSunday() const { return GetEasterSunday() + 49; }
    COleDateTime GetWhitMonday() const { return GetEasterSunday() + 50; }
    COleDateTime GetCorpusChristi() const { return GetEasterSunday() + 60; }
    COleDateTime GetAssumptionDay() const { return {m_year, 8, 15}; }
    COleDateTime GetGermanUnityDay() const { return {m_year, 10, 3}; }
    COleDateTime GetReformationDay() const { return {m_year, 10, 31}; }
    COleDateTime GetAllSaintsDay() const { return {m_year, 11, 1}; }
    COleDateTime GetRepentanceDay() const { return GetFirstAdvent() - 11; }
    COleDateTime GetFirstAdvent() const;
    COleDateTime GetSecondAdvent() const { return GetFirstAdvent() + 7; }
    COleDateTime GetThirdAdvent() const { return GetFirstAdvent() + 14; }
    COleDateTime GetFourthAdvent() const { return GetFirstAdvent() + 21; }
    COleDateTime GetChristmasEve() const { return {m_year, 12, 24}; }
    COleDateTime GetChristmasDay() const { return {m_year, 12, 25}; }
    COleDateTime GetBoxingDay() const { return {m_year, 12, 26}; }
    COleDateTime GetNewYearsEve() const { return {m_year, 12, 31}; }

private:
    int m_year;
};

struct Termin {
    COleDateTime Datum;
    StringId Name;
};
// The holidays from 120 days before this day to 240 days after it, ascending.
std::vector<Termin> GetTermine(const COleDateTime& today);
