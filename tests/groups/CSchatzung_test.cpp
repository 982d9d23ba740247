#include "groups/CSchatzung.h"

#include <gtest/gtest.h>

#include "Answering.h"
#include "bookings/Books.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

// The rent is 100.00 in each month of 2023 and 120.00 in each of 2024, paid in the afternoon of its last day.
struct Miete : Books {
    Miete() {
        Bank.Schatzwert_erstellen = false;
        Change(Projekt, [&] { Projekt.min__Datum = {2024, 1, 1}, Projekt.max__Datum = {2024, 12, 31}; });
        for (int year : {2023, 2024})
            for (int month = 1; month <= 12; ++month)
                Pay(LastDayOfMonth({year, month, 1}) + 14.0 / 24, year == 2023 ? "100" : "120");
    }
    void Pay(const COleDateTime& date, const CString& amount) {
        AddBuchung(GetBuchungen(), date, amount, "4210", "1200");
    }
    // The amounts that the rent's account gets, as "January February … ".
    CString GetAmounts() {
        CString amounts;
        for (auto& b : Group.Buchungen) {
            const Kontorolle side = b.GetKonto(Soll) == &Konto ? Soll : Haben;
            EXPECT_TRUE(b.GetKonto(side) == &Konto && b.GetKonto(GetGegenseite(side)) == &Gegenkonto);
            EXPECT_GT(b.Betrag_als_Zahl, 0);
            amounts += (side == Soll ? "" : "-") + DoubleStr(".", 2, b.Betrag_als_Zahl) + " ";
        }
        return amounts;
    }

    ScriptedUser User;
    CKonto& Bank = AddKonto(GetKonten(), "1200", "Bank");
    CKonto& Gegenkonto = AddKonto(GetKonten(), "9999", "Schätzung");
    CKonto& Konto = AddKonto(AddKonto(GetKonten(), "4200", "Räume"), "4210", "Miete");
    CBuchungsgruppe& Group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
};

CString Times(int count, const char* amount) { return RepeatStr(CString(amount) + " ", count); }

TEST(Schatzung, EachMethodFillsTwelveMonths) {
    struct Case {
        std::function<void(Miete&, CKonto&)> Prepare;
        CString Amounts, Suffix = {};
    };
    auto method = [](CKonto& k, bool CKonto::*flag) {
        k.Trend = false, k.*flag = k.Einen_festen_Wert_verwenden = true;
    };
    const Case cases[] = {
        {[](Miete&, CKonto& k) { k.Wert_des_letzten_Buchungsmonats = true; }, Times(12, "144.00")},
        {[](Miete& m, CKonto&) { m.Change(m.Projekt, [&] { m.Projekt.Datumsbereich = true; }); }, Times(12, "120.00")},
        {[](Miete& m, CKonto&) {
             m.Pay({2023, 7, 1}, "-500");
         },
         Times(12, "168.00")},
        {[](Miete& m, CKonto&) {
             m.Pay({2023, 7, 1}, "5000");
         },
         Times(12, "72.00")},
        // 4.17 times 1.2 is more than 5.00, and then rounded.
        {[](Miete& m, CKonto&) {
             m.Pay({2024, 1, 1}, "-115.83"), m.Pay({2024, 2, 1}, "-115.84");
         },
         "5.00 " + Times(10, "144.00")},
        // After three months, the month to compare with would be an estimated one itself.
        {[](Miete&, CKonto& k) { k.Vergleichsmonat = 3; }, Times(3, "120.00")},
        {[](Miete&, CKonto& k) { k.Vergleichszeitraum__Monate_ = 0; }, ""},
        {[](Miete&, CKonto& k) { k.Vergleichszeitraum__Monate_ = INT_MAX; }, Times(12, "168.00")},
        {[&](Miete& m, CKonto& k) {
             method(k, &CKonto::Wert_des_letzten_Buchungsmonats), m.Pay({2024, 12, 1}, "-130");
         },
         Times(12, "-10.00"), ", Wert des letzten Buchungsmonats"},
        {[&](Miete& m, CKonto& k) {
             method(k, &CKonto::Wert_vom_Vorjahr_ubernehmen), k.Vergleichsmonat = 3;
             m.Pay({2024, 1, 1}, "-114.99"), m.Pay({2024, 2, 1}, "-115");
         },
         "5.01 " + Times(10, "120.00"), ", Wert des Vorjahrs"},
        {[&](Miete&, CKonto& k) { method(k, &CKonto::Einen_festen_Wert_verwenden), k.Fester_Wert = -1; },
         Times(12, "-1.00"), ", fester Wert"},
        {[&](Miete&, CKonto& k) { method(k, &CKonto::Einen_festen_Wert_verwenden); }, ""},
    };
    for (auto& [prepare, amounts, suffix] : cases) {
        Miete m;
        prepare(m, m.Konto);
        m.Group.OnCommand(13011);
        EXPECT_EQ(m.GetAmounts(), amounts);
        if (m.Group.Buchungen.IsEmpty()) continue;
        EXPECT_EQ(m.Group.Buchungen[0].Buchungstext, "Schätzung Miete" + suffix);
        EXPECT_EQ(m.Group.Buchungen[0].Datum, COleDateTime(2025, 1, 1));
        EXPECT_TRUE(m.Group.Buchungen.GetCount() < 10 || m.Group.Buchungen.Last()->Datum == COleDateTime(2025, 12, 1));
    }
}

TEST(Schatzung, BalancesThatWereCarriedInAreNoMovement) {
    Miete m;
    auto& opening = m.AddKonto(m.GetKonten(), "9000", "Vortrag");
    m.AddBuchung(m.GetBuchungen(), {2024, 1, 1}, "5000", "4210", "9000");
    m.AddBuchung(m.GetBuchungen(), {2024, 2, 1}, "700", "9000", "4210");
    m.Change(m.Projekt, [&] { m.Projekt.Eroeffnungskonto.Link(opening); });
    Estimate(m.Group);
    EXPECT_EQ(m.GetAmounts(), Times(12, "144.00"));
}

TEST(Schatzung, RefusedOrCancelledItBooksNothing) {
    bool confirms;
    const Answering<CSchatzung> answer([&](auto&) { return confirms; });
    const std::pair<std::function<void(Miete&)>, const char*> cases[] = {
        {[&](Miete&) { confirms = false; }, nullptr},
        {[](Miete& m) { m.Bank.Schatzwert_erstellen = true, m.User.Patience = 2; }, nullptr},
        {[](Miete& m) { InsertNew<CBuchungsgruppe>(m.Group); }, "The account group contains data."},
        {[](Miete& m) { m.Group.fixiert = true; }, "Booking directory is already fixed"},
        {[](Miete& m) { DeleteEntry(m.Gegenkonto); }, "Estimates go against account 9999"},
        {[](Miete& m) { InvalidDate(m.Projekt.max__Datum); }, "Invalide date"},
        {[](Miete& m) {
             m.Pay({2025, 1, 1}, "1");
         },
         "There are accountings in the estimation time area."},
    };
    for (auto& [prepare, message] : cases) {
        Miete m;
        confirms = true;
        prepare(m);
        Estimate(m.Group);
        EXPECT_TRUE(m.Group.Buchungen.IsEmpty());
        ASSERT_EQ(m.User.Said.size(), message ? 1u : 0u);
        EXPECT_TRUE(!message || m.User.Said[0].starts_with(message)) << m.User.Said[0];
    }
}

}  // namespace
