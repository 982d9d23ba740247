// Decides which bookings count: by the project's date range, the cost-centre filter of old files, and the classes that
// are selected in its classification folders. Made from the project for one walk through the bookings.
#pragma once

#include <unordered_set>

#include "bookings/CBuchung.h"

class CProjekt;

class Buchungsfilter {
public:
    Buchungsfilter() = default;
    explicit Buchungsfilter(const CProjekt& project);
    bool operator==(const Buchungsfilter&) const = default;

    // The booking counts in the date range.
    bool IsImFilter(const CBuchung& booking) const;
    // The booking counts toward the opening balance.
    bool IsVorDatumsbereich(const CBuchung& booking) const;
    // Keeps both answers in the booking; true when one of them has changed.
    bool Apply(CBuchung& booking) const;

private:
    bool PassesWithoutDate(const CBuchung& booking) const;

    bool m_hasRange = false;
    COleDateTime m_from = COleDateTime::Null(), m_to = COleDateTime::Null();  // null: no limit on this side
    bool m_needsCostCentre = false;

    struct Klasse {
        CString Name;                            // of the folder
        std::unordered_set<CString> Zugelassen;  // the selected class and those below it; empty: there is none
        bool operator==(const Klasse&) const = default;
        bool Passes(const CBuchung& booking) const;
    };
    std::vector<Klasse> m_klassen;
};
