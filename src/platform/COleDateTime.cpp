#include "platform/COleDateTime.h"

#include <chrono>
#include <optional>

using namespace std::chrono;

namespace {

constexpr sys_days Epoch = 1899y / December / 30;
constexpr int SecondsPerDay = 86400;
// 1 January 100, and the day after 31 December 9999.
constexpr double First = -657434, End = 2958466;

// The nearest whole second; none for what is no date, as values from files may be.
std::optional<sys_seconds> ToMoment(const COleDateTime& date) {
    const double linear = date.Linear();
    if (!date.IsValid() || !(linear >= First && linear < End)) return {};
    return Epoch + seconds(static_cast<int64_t>(std::floor(linear * SecondsPerDay + 0.5)));
}

template <class Part>
int ReadDay(const COleDateTime& date, Part part) {
    const auto moment = ToMoment(date);
    return moment ? static_cast<int>(part(floor<days>(*moment))) : -1;
}

template <class Part>
int ReadTime(const COleDateTime& date, Part part) {
    const auto moment = ToMoment(date);
    return moment ? static_cast<int>(part(hh_mm_ss(*moment - floor<days>(*moment))).count()) : -1;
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
    const auto isWithin = [](int value, int first, int last) { return value >= first && value <= last; };
    const year_month_day date(std::chrono::year{year}, std::chrono::month(month), std::chrono::day(day));
    const bool isMoment = isWithin(year, 100, 9999) && isWithin(month, 1, 12) && isWithin(day, 1, 31) && date.ok() &&
                          isWithin(hour, 0, 23) && isWithin(minute, 0, 59) && isWithin(second, 0, 59);
    if (!isMoment) {
        m_status = invalid;
        return;
    }
    const double time = (hour * 3600 + minute * 60 + second) / static_cast<double>(SecondsPerDay);
    m_dt = FromLinear((sys_days(date) - Epoch).count() + time);
}

int COleDateTime::GetYear() const {
    return ReadDay(*this, [](sys_days day) { return int(year_month_day(day).year()); });
}
int COleDateTime::GetMonth() const {
    return ReadDay(*this, [](sys_days day) { return unsigned(year_month_day(day).month()); });
}
int COleDateTime::GetDay() const {
    return ReadDay(*this, [](sys_days day) { return unsigned(year_month_day(day).day()); });
}
int COleDateTime::GetDayOfWeek() const {
    return ReadDay(*this, [](sys_days day) { return weekday(day).c_encoding() + 1; });
}
int COleDateTime::GetHour() const {
    return ReadTime(*this, [](auto time) { return time.hours(); });
}
int COleDateTime::GetMinute() const {
    return ReadTime(*this, [](auto time) { return time.minutes(); });
}
int COleDateTime::GetSecond() const {
    return ReadTime(*this, [](auto time) { return time.seconds(); });
}

COleDateTime COleDateTime::operator+(double days) const {
    return IsValid() ? COleDateTime(FromLinear(Linear() + days)) : *this;
}
