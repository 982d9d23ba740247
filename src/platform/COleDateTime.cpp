#include "platform/COleDateTime.h"

#include <cstdint>

namespace {

// Days from 1 March of the year 0 to 30 December 1899: counting from there, the leap day ends a year.
constexpr int64_t Epoch = 693899;
constexpr int64_t SecondsPerDay = 86400;
// 1 January 100, and the day after 31 December 9999.
constexpr double First = -657434, End = 2958466;

constexpr int DaysPerMonth[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};

bool IsLeapYear(int year) { return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0); }

int64_t DaysFromCivil(int year, int month, int day) {
    const int64_t y = month > 2 ? year : year - 1;
    const int monthFromMarch = (month + 9) % 12;
    return y * 365 + y / 4 - y / 100 + y / 400 + (153 * monthFromMarch + 2) / 5 + day - 1 - Epoch;
}

struct Civil {
    int Year, Month, Day;
};

Civil CivilFromDays(int64_t days) {
    const auto sinceMarch = static_cast<uint32_t>(days + Epoch);
    const uint32_t era = sinceMarch / 146097, dayOfEra = sinceMarch % 146097;
    const uint32_t yearOfEra = (dayOfEra - dayOfEra / 1460 + dayOfEra / 36524 - dayOfEra / 146096) / 365;
    const uint32_t dayOfYear = dayOfEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
    const uint32_t monthFromMarch = (5 * dayOfYear + 2) / 153;
    const uint32_t month = monthFromMarch < 10 ? monthFromMarch + 3 : monthFromMarch - 9;
    return {static_cast<int>(era * 400 + yearOfEra + (month <= 2)), static_cast<int>(month),
            static_cast<int>(dayOfYear - (153 * monthFromMarch + 2) / 5 + 1)};
}

// The nearest whole second, counted from day 0 of the year 0; -1 for what is no date, as values from files may be.
int64_t ToSeconds(const COleDateTime& date) {
    if (!date.IsValid()) return -1;
    const double linear = date.Linear();
    if (!(linear >= First && linear < End)) return -1;
    return static_cast<int64_t>((linear + Epoch) * SecondsPerDay + 0.5);
}

template <class Part>
int Read(const COleDateTime& date, Part part) {
    const int64_t seconds = ToSeconds(date);
    return seconds < 0 ? -1 : static_cast<int>(part(seconds));
}

template <class Part>
int ReadCivil(const COleDateTime& date, Part part) {
    return Read(date, [&](int64_t seconds) { return part(CivilFromDays(seconds / SecondsPerDay - Epoch)); });
}

// The value of a moment on the line that runs forward in time.
double FromLinear(double linear) {
    return linear > -COleDateTime::HalfSecond ? linear : 2 * std::floor(linear) - linear;
}

}  // namespace

int COleDateTimeSpan::GetDays() const {
    return static_cast<int>(m_span + (m_span < 0 ? -COleDateTime::HalfSecond : COleDateTime::HalfSecond));
}

COleDateTime::COleDateTime(int year, int month, int day, int hour, int minute, int second) {
    const bool isMoment = year >= 100 && year <= 9999 && month >= 1 && month <= 12 && day >= 1 &&
                          day <= DaysPerMonth[month - 1] + (month == 2 && IsLeapYear(year)) && hour >= 0 && hour < 24 &&
                          minute >= 0 && minute < 60 && second >= 0 && second < 60;
    if (!isMoment) {
        m_status = invalid;
        return;
    }
    const double time = (hour * 3600 + minute * 60 + second) / static_cast<double>(SecondsPerDay);
    m_dt = FromLinear(static_cast<double>(DaysFromCivil(year, month, day)) + time);
}

int COleDateTime::GetYear() const {
    return ReadCivil(*this, [](Civil date) { return date.Year; });
}
int COleDateTime::GetMonth() const {
    return ReadCivil(*this, [](Civil date) { return date.Month; });
}
int COleDateTime::GetDay() const {
    return ReadCivil(*this, [](Civil date) { return date.Day; });
}
int COleDateTime::GetHour() const {
    return Read(*this, [](int64_t seconds) { return seconds / 3600 % 24; });
}
int COleDateTime::GetMinute() const {
    return Read(*this, [](int64_t seconds) { return seconds / 60 % 60; });
}
int COleDateTime::GetSecond() const {
    return Read(*this, [](int64_t seconds) { return seconds % 60; });
}
int COleDateTime::GetDayOfWeek() const {
    // 1 March of the year 0 was a Wednesday.
    return Read(*this, [](int64_t seconds) { return (seconds / SecondsPerDay + 3) % 7 + 1; });
}

COleDateTime COleDateTime::operator+(double days) const {
    return IsValid() ? COleDateTime(FromLinear(Linear() + days)) : *this;
}
