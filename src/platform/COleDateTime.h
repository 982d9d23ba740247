// Date and time as days since 30 December 1899; the fraction is the time of day.
#pragma once

#include <cmath>

// A number of days.
class COleDateTimeSpan {
public:
    COleDateTimeSpan() = default;
    explicit COleDateTimeSpan(double days) : m_span(days) {}
    double GetTotalDays() const { return m_span; }
    // Whole days, after rounding by half a second.
    int GetDays() const;

private:
    double m_span = 0;
};

class COleDateTime {
public:
    enum DateTimeStatus { valid = 0, invalid = 1, null = 2 };

    // Half a second: the tolerance of every comparison for equality.
    static constexpr double HalfSecond = 0.5 / 86400;

    COleDateTime() = default;
    explicit COleDateTime(double value, DateTimeStatus status = valid) : m_dt(value), m_status(status) {}
    // Invalid unless the six numbers name a real moment in the years 100 to 9999.
    COleDateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);

    static COleDateTime Invalid() { return COleDateTime(0, invalid); }
    static COleDateTime Null() { return COleDateTime(0, null); }

    DateTimeStatus GetStatus() const { return m_status; }
    void SetStatus(DateTimeStatus status) { m_status = status; }
    bool IsValid() const { return m_status == valid; }
    double GetValue() const { return m_dt; }

    // -1 for a date that is not valid. The day of the week counts from 1 (Sunday) to 7.
    int GetYear() const;
    int GetMonth() const;
    int GetDay() const;
    int GetHour() const;
    int GetMinute() const;
    int GetSecond() const;
    int GetDayOfWeek() const;

    // Moves in time, not in value: before 1899 the two run against each other.
    COleDateTime operator+(double days) const;
    COleDateTime operator-(double days) const { return *this + -days; }
    COleDateTime operator+(COleDateTimeSpan span) const { return *this + span.GetTotalDays(); }
    COleDateTime operator-(COleDateTimeSpan span) const { return *this + -span.GetTotalDays(); }
    COleDateTimeSpan operator-(const COleDateTime& other) const { return COleDateTimeSpan(Linear() - other.Linear()); }

    bool operator==(const COleDateTime& other) const {
        return m_status == other.m_status &&
               (m_status == null || (m_status == valid && std::abs(Linear() - other.Linear()) < HalfSecond));
    }
    bool operator<(const COleDateTime& other) const {
        return IsValid() && other.IsValid() && Linear() < other.Linear();
    }
    bool operator>(const COleDateTime& other) const { return other < *this; }
    bool operator<=(const COleDateTime& other) const { return *this == other || *this < other; }
    bool operator>=(const COleDateTime& other) const { return *this == other || other < *this; }

    // Days on a line that runs forward in time, also before 1899.
    double Linear() const { return m_dt > -HalfSecond ? m_dt : 2 * std::ceil(m_dt) - m_dt; }

private:
    double m_dt = 0;
    DateTimeStatus m_status = valid;
};
