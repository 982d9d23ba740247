// The lists in the panes of an account and of a booking.
#include "accounts/Kontolisten.h"

#include <gtest/gtest.h>

#include <random>

#include "Beispielprojekt.h"
#include "accounts/Kontobuchungen.h"
#include "accounts/Monate.h"
#include "bookings/Buchungskonten.h"
#include "util/Dates.h"
#include "util/Numbers.h"

namespace {

using Lines = std::vector<std::string>;
const COleDateTime Day(2024, 4, 10), Later(2030, 1, 1);

std::string Join(const std::vector<Cell>& cells) {
    std::string text;
    for (auto& cell : cells) text += cell.Text + "|";
    return text;
}

template <class Rows>
Lines ToLines(const Rows& rows) {
    Lines lines;
    for (auto& row : rows) lines.push_back(Join(row.Cells));
    return lines;
}

class Kontolisten : public testing::Test, protected Beispielprojekt {
protected:
    using enum Kontobuchungen::Column;

    Lines List(const CString& account, std::initializer_list<Kontobuchungen::Column> columns, bool details = false,
               const COleDateTime& until = Later) {
        const Kontobuchungen list(Konto(account), until, details);
        Lines lines;
        for (auto& row : list.Rows) {
            lines.emplace_back();
            for (auto column : columns) lines.back() += list.GetCell(row, column).Text + "|";
        }
        return lines;
    }
    static void Split(CBuchung& booking, Kontorolle side, double percentage, const CString& account) {
        Change(booking, [&] { booking.Split[side] = percentage, booking.SetKonto(GetSplit(side), account); });
    }
};

}  // namespace

TEST_F(Kontolisten, BookingsRunFromTheOldBalanceUpToTheLimit) {
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    Book(Day, "0", "1200", "8010");
    Book(Day + 0.75, "5", "4970", "1200");
    // A booking within the account has a row on each side.
    const Lines untilMarch = {"15.01.2024|240,00||240,00|1.440,00|", "20.01.2024|60,00||300,00|1.500,00|",
                              "01.02.2024||350,00|-50,00|1.150,00|", "10.02.2024||119,00|-169,00|1.031,00|",
                              "01.03.2024|100,00||-69,00|1.131,00|", "01.03.2024||100,00|-169,00|1.031,00|"};
    EXPECT_EQ(List("1000", {Date, Debit, Credit, Movement, Balance}, false, Day + 0.5), untilMarch);
    const Kontobuchungen list(Konto("1000"), Day + 0.75, false);
    EXPECT_EQ(Join(list.GetAltRow()), "|||Old balance|||1.200,00||||||");
    EXPECT_EQ(Join(list.GetSummeRow()), "|||Summe|400,00|574,00|-174,00|1.026,00|||||");
}

TEST_F(Kontolisten, SplitsAreListedWholeOrInParts) {
    Split(Book(Day, "238", "1410", "8110"), Haben, 19, "1776");
    const struct {
        const char* Account;
        bool Details;
        Lines Rows;
    } cases[] = {
        {"1410", false, {"238,00||1410 Mitglieder|8110 Eintritt, 1776 Umsatzsteuer|"}},
        {"1410", true, {"200,00||1410 Mitglieder|8110 Eintritt|", "38,00||1410 Mitglieder|1776 Umsatzsteuer|"}},
        {"8110", true, {"|200,00|1410 Mitglieder|8110 Eintritt|"}},
        {"1776", false, {"|38,00|1410 Mitglieder|1776 Umsatzsteuer|"}},
        {"1576", true, {"19,00||1576 Vorsteuer|1600 Kasse|"}},
    };
    for (auto& [account, details, rows] : cases)
        EXPECT_EQ(List(account, {Debit, Credit, DebitAccount, CreditAccount}, details), rows) << account;
    EXPECT_EQ(List("1600", {Credit, DebitAccount}, true).at(3), "19,00|1576 Vorsteuer|");
}

TEST_F(Kontolisten, EveryRepostingHasOneRowBeforeThoseOfItsBooking) {
    auto& booking = Book(Day, "119", "4240", "1710");
    Change(booking, [&] { booking.ID = 77, booking.Belegnummer = "B1", booking.Buchungstext = "Strom"; });
    AddUmbuchung(booking, 19, "1420", "4240");
    auto& second = AddUmbuchung(booking, 100, "1420", "1790");
    auto& below = AddBuchung(booking, Day + 1, "107", "", "");
    AddUmbuchung(below, 7, "1420", "");
    EXPECT_EQ(List("4240", {Key, Id, Text, Debit, Credit, Movement}),
              (Lines{"2024041000000077|77|Steuer(Strom)||19,00|-19,00|", "2024041000000077|B1|Strom|119,00||100,00|"}));
    EXPECT_EQ(List("1420", {Date, Debit, CreditAccount}),
              (Lines{"10.04.2024|19,00|4240 Strom|", "10.04.2024|59,50|1790 Darlehen|", "11.04.2024|7,00||"}));
    SetDatumsbereich({2024, 1, 1}, Day);
    EXPECT_EQ(List("1420", {Debit}), (Lines{"19,00|", "59,50|"}));

    // The list may be painted after a booking has gone, before it is filled anew.
    const Kontobuchungen list(Konto("1420"), Later, false);
    DeleteEntry(second);
    EXPECT_EQ(list.GetCell(list.Rows[1], Text).Text, "");
    DeleteEntry(booking);
    EXPECT_EQ(list.GetCell(list.Rows[0], Text).Text, "");
    EXPECT_EQ(list.GetCell(list.Rows[0], Debit).Text, "19,00");
}

TEST_F(Kontolisten, AnAmountThatCantBeReadIsLeftOutAndCounted) {
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    Book({2023, 5, 1}, "1/0", "4240", "1710");
    Book(Day, "10", "4240", "1710");
    auto& unreadable = Book(Day, "1/0", "4240", "1710");
    EXPECT_EQ(List("4240", {Debit, Movement}), (Lines{"10,00|10,00|", "|10,00|"}));
    EXPECT_EQ(Kontobuchungen(Konto("4240"), Later, false).Unlesbare, 2);
    EXPECT_EQ(GetMonatsubersicht(Konto("4240")).Unlesbare, 2);
    const auto against = GetGegenkonten(Konto("4240"));
    EXPECT_EQ(ToLines(against.Rows), Lines{"1710 Lieferanten|2||10,00|10.04.2024|10.04.2024|"});
    EXPECT_EQ(against.Unlesbare, 1);
    EXPECT_EQ(Join(GetBuchungskonten(unreadable).at(0).Cells), "10.04.2024|4240 Strom|||10,00|");
}

TEST_F(Kontolisten, CounterAccountsAreTheMainAccountsEachByItself) {
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    AddUmbuchung(Book({2024, 1, 2}, "50", "4210", "1600"), 19, "1600", "8120");
    Book(Day, "3", "1600", "900 Unbekannt");
    Book(Day, "4", "", "1200");
    Book(Day, "5", "0420", "1200");
    AddKonto(GetKonten(), "8020", "Lager"), AddKonto(GetKonten(), "", "Pfand");
    Book(Day, "6", "8020 Lager", "1200");
    Book(Day, "7", "Pfand", "1200");
    const auto list = GetGegenkonten(Konto("1000"));
    EXPECT_EQ(ToLines(list.Rows),
              (Lines{" -  Pfand|1|7,00||10.04.2024|10.04.2024|", "(no account number)|1|4,00||10.04.2024|10.04.2024|",
                     "0420|1|5,00||10.04.2024|10.04.2024|", "900|1||3,00|10.04.2024|10.04.2024|",
                     "1200 Bank|1||100,00|01.03.2024|01.03.2024|", "1210 Sparkonto|1|100,00||01.03.2024|01.03.2024|",
                     "4210 Miete|2|400,00||02.01.2024|01.02.2024|", "4930 Bürobedarf|1|100,00||10.02.2024|10.02.2024|",
                     "8010 Erwachsene|1||240,00|15.01.2024|15.01.2024|", "8020 Jugend|1||60,00|20.01.2024|20.01.2024|",
                     "8020 Lager|1|6,00||10.04.2024|10.04.2024|"}));
    EXPECT_EQ(list.Rows[2].Konto, nullptr);
    EXPECT_EQ(list.Rows[4].Konto, &Konto("1200"));
    EXPECT_TRUE(GetGegenkonten(Konto("1576")).Rows.empty());
}

TEST_F(Kontolisten, MonthsRunToTheEndOfTheirLastDay) {
    Book({2024, 1, 31, 23, 59, 59}, "7", "1200", "8010");
    SetDatumsbereich({2024, 1, 16}, {2024, 4, 10});
    EXPECT_EQ(ToLines(GetMonatsubersicht(Konto("1000")).Rows),
              (Lines{"Old balance||||1.440,00|", "Summe|167,00|569,00|-402,00|1.038,00|",
                     "January 2024|67,00||67,00|1.507,00|", "February 2024||469,00|-469,00|1.038,00|",
                     "March 2024|100,00|100,00||1.038,00|", "April 2024||||1.038,00|"}));

    const auto open = COleDateTime::Invalid();
    const struct {
        COleDateTime From, To;
        const char* Months;
    } cases[] = {
        {open, open, "14: 31.12.2023 - 01.01.2025"},
        {{2024, 12, 1}, open, "2: 01.12.2024 - 01.01.2025"},
        {open, {2024, 2, 1}, "3: 31.12.2023 - 01.02.2024"},
        {{9999, 11, 1}, {9999, 12, 31}, "2: 01.11.9999 - 01.12.9999"},
        {{2026, 1, 1}, open, ""},
        {{2024, 3, 1}, {2024, 2, 1}, ""},
    };
    for (auto& [from, to, expected] : cases) {
        SetDatumsbereich(from, to);
        auto months = GetMonatsgrenzen(Document);
        if (!months.empty()) months.pop_back();
        EXPECT_EQ(months.empty()
                      ? std::string()
                      : std::to_string(months.size()) + ": " + DateStr(months.front()) + " - " + DateStr(months.back()),
                  expected);
    }
}

TEST_F(Kontolisten, ABookingListsItsAccountsWithTheirBalancesOnItsDay) {
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    auto& booking = Book({2024, 2, 1}, "1190", "1000", "8110");
    Split(booking, Haben, 19, "1776");
    Book({2024, 2, 1, 18, 0, 0}, "1", "1600", "8120");
    AddBuchung(booking, {2025, 2, 1}, "5", "4910", "Unbekannt");
    auto& umbuchung = AddUmbuchung(booking, 100, "1790", "");
    // The bookings of the whole day count, with those on the accounts below; none outside the filter does.
    EXPECT_EQ(ToLines(GetBuchungskonten(booking)),
              (Lines{"01.02.2024|1000 Geld|1.190,00||2.341,00|", "01.02.2024|8110 Eintritt||1.000,00|-1.000,00|",
                     "01.02.2024|1776 Umsatzsteuer||190,00|-190,00|", "01.02.2024|1790 Darlehen|595,00||595,00|",
                     "01.02.2025|4910 Porto|5,00||0,00|"}));
    EXPECT_EQ(ToLines(GetBuchungskonten(umbuchung)), Lines{"01.02.2024|1790 Darlehen|595,00||595,00|"});
    EXPECT_EQ(ToLines(GetBuchungskonten(Book(COleDateTime::Invalid(), "2", "1200", ""))),
              Lines{DateStr(COleDateTime::Invalid()) + "|1200 Bank|2,00|||"});
}

TEST_F(Kontolisten, AllAgreeWithTheBalanceList) {
    std::mt19937 random(7);
    auto pick = [&](size_t count) { return static_cast<int>(random() % count); };
    std::vector<CKonto*> accounts;
    ForEach<CKonto>(GetKonten(), [&](CKonto& konto) { accounts.push_back(&konto); });
    auto account = [&] { return accounts[pick(accounts.size())]->GetToolTip(); };
    CBuchung* last = nullptr;
    for (int i = 0; i < 400; ++i) {
        CTreeEntry& parent = last && pick(4) == 0 ? static_cast<CTreeEntry&>(*last) : GetBuchungen();
        last = &AddBuchung(parent, COleDateTime(2023, 10, 1) + pick(2000) / 4.,
                           DoubleStr(".", 2, pick(99999) / 100. - 99), account(), account());
        Change(*last, [&] { last->Klassifizierungen = {{"Bereich", pick(3) ? "Verein" : "Jugend"}}; });
        for (Kontorolle side : {Soll, Haben})
            if (pick(3) == 0) Split(*last, side, pick(2) ? 7 : 19, account());
        while (pick(4) == 0) AddUmbuchung(*last, 19, account(), account());
    }
    // Files may hold two accounts with one number.
    Konto("8120").ID = "4910";
    Document.OnFilterChange();

    auto& folder = *Projekt.Ordner_Klassifizierung.First();
    for (int filter = 0; filter < 4; ++filter) {
        if (filter == 2) SetDatumsbereich({2024, 1, 10}, {2024, 11, 20});
        Change(folder, [&] { folder.Filtern = filter % 2, folder.Auswahl = "Verein"; });
        ASSERT_NE(GetBuch().GetSalden(Konto("1200")).Bewegung.Soll, 0);
        for (CKonto* konto : accounts) {
            SCOPED_TRACE(konto->GetCaption() + ", filter " + IntStr(filter));
            const auto salden = GetBuch().GetSalden(*konto);
            for (bool details : {false, true}) {
                const Kontobuchungen list(*konto, Later, details);
                EXPECT_EQ((Hauptbuch::Summe{list.SollSumme, list.HabenSumme}), salden.Bewegung);
                EXPECT_EQ(list.Alt, salden.Alt.GetSaldo());
            }
            const Kontobuchungen until(*konto, Day + 0.99, false);
            EXPECT_EQ(GetBuch().GetSaldoAm(*konto, Day + 0.25), until.Alt + until.SollSumme - until.HabenSumme);
            Hauptbuch::Summe total;
            for (auto& month : GetBuch().GetSummen(*konto, GetMonatsgrenzen(Document))) total += month;
            EXPECT_EQ(total, salden.Bewegung);
        }
    }
}
