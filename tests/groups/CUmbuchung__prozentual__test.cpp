#include "groups/CUmbuchung__prozentual_.h"

#include <gtest/gtest.h>

#include "Beispielprojekt.h"
#include "bookings/Buchungsexport.h"
#include "platform/CArchive.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "tree/IsEnabled.h"
#include "tree/Paste.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"
#include "util/Guards.h"
#include "util/Options.h"

namespace {

using Umbuchung = CUmbuchung__prozentual_;

class Umbuchungen : public testing::Test, protected Beispielprojekt {
protected:
    static CString GetSides(const Umbuchung& u) { return u.GetKontonummer(Soll) + ">" + u.GetKontonummer(Haben); }

    ScriptedUser User;
    CBuchung& Booking = Book({2024, 5, 1}, "119", "4240", "1200");
    Umbuchung& Tax = AddUmbuchung(Booking, 19, "1576", "4240");
};

}  // namespace

TEST(Umbuchung, RecordWrittenByHand) {
    CArchive stored;
    stored << 1 << 1;  // its own version, and that of its base
    CDataNote::Now(17, "Umbuchung (prozentual)").Store(stored);
    stored << CString("Vorsteuer") << 7.125 << CString("1200-01 Bank") << 5 << CString("4400") << 6;

    Umbuchung u;
    FromRecord(u, stored.GetBytes());
    EXPECT_EQ(u.GetId(), 17);
    EXPECT_EQ(u.GetCaption(), "Vorsteuer");
    EXPECT_EQ(u.Prozentsatz, 7.125);
    EXPECT_EQ(u.GetKontonummer(Soll), "1200-01");
    EXPECT_EQ(u.GetKontoText(Haben), "4400");
    EXPECT_EQ(std::pair(u.Konten[Soll].Id, u.Konten[Haben].Id), std::pair(5, 6));
    EXPECT_EQ(ToRecord(u), stored.GetBytes());
    EXPECT_NE(ToXml(u, "abhangige_Buchung").find("<Prozentsatz>7,125<"), std::string::npos);

    CArchive bare, one;
    Cabhangige_Buchung().Serialize(bare);
    one << 1;
    EXPECT_EQ(bare.GetBytes(), one.GetBytes());
}

TEST_F(Umbuchungen, TheAmountIsTheShareInThatOfTheNearestBooking) {
    auto& below = AddBuchung(Booking, {2024, 6, 1}, "0", "4240", "1200");
    auto& u = AddUmbuchung(below, 0, "1576", "4240");
    const struct {
        const char* Amount;
        double Percentage, Share;
    } cases[] = {{"119", 19, 19}, {"100", 7, 6.54}, {"99.99", 20, 16.67}, {"-119", 19, -19}, {"93", -7, -7},
                 {"119", 0, 0},   {"119", -100, 0}, {"$*2", 19, 38},      {"viel", 19, 0}};
    for (auto& c : cases) {
        Change(below, [&] { SetBetrag(below, c.Amount); });
        Change(u, [&] { u.Prozentsatz = c.Percentage; });
        EXPECT_EQ(u.GetUmbuchungsbetrag(), c.Share) << c.Amount << " " << c.Percentage;
        EXPECT_EQ(GetBuch().GetSalden(Konto("4240")).Bewegung.Haben, 1900 + std::llround(c.Share * 100)) << c.Amount;
    }
    EXPECT_EQ(u.GetBuchungsdatum(), below.Datum);
    EXPECT_EQ(u.GetBuchung(), &below);
    EXPECT_EQ(u.GetObersteBuchung(), &Booking);

    Umbuchung pattern;
    pattern.Prozentsatz = 19;
    EXPECT_EQ(pattern.GetUmbuchungsbetrag(), 0);
    EXPECT_FALSE(pattern.GetBuchungsdatum().IsValid() || pattern.GetObersteBuchung());
    EXPECT_TRUE(pattern.CanChange());
}

TEST_F(Umbuchungen, AreReversedExactlyWhenTheirBookingIs) {
    auto addBelow = [&](bool isNew) -> Umbuchung& {
        auto& below = AddBuchung(Booking, {2024, 5, 1}, "10", "4240", "1200");
        auto& u = AddUmbuchung(below, 7, "1576", "4240");
        Change(below, [&] { below.angenommen = true; });
        below.SetNewEntry(isNew);
        return u;
    };
    auto &locked = addBelow(false), &stillNew = addBelow(true);
    Booking.Stornieren();
    EXPECT_EQ(GetSides(Tax), "4240>1576");
    EXPECT_EQ(GetSides(locked), "1576>4240");
    EXPECT_EQ(GetSides(stillNew), "4240>1576");
    EXPECT_EQ(stillNew.GetBuchung()->GetKontonummer(Soll), "1200");
    Booking.Stornieren();
    EXPECT_EQ(GetSides(Tax), "1576>4240");
}

TEST_F(Umbuchungen, AreMadePastedAndDroppedBelowABooking) {
    EXPECT_FALSE(IsEnabled(Booking, Cmd::NewAbhangige_Buchung));
    Booking.OnCommand(Cmd::NewUmbuchung__prozentual_);
    auto& list = Booking.AbhaengigeBuchungen;
    ASSERT_EQ(list.IndexOf(Tax), 1);
    const auto copied = *Tax.CreateDataSource();
    EXPECT_EQ(list.IndexOf(*PasteData(list[0], copied)), 1) << "behind a re-posting";
    EXPECT_EQ(list.IndexOf(*PasteData(Booking, copied)), 0);
    EXPECT_EQ(Salden(Konto("4240")), "0, 119, 57");
    EXPECT_FALSE(CanPasteData(GetBuchungen(), copied));

    EXPECT_TRUE(DropEntry(Book({2024, 5, 2}, "238", "4210", "1200"), Tax, false));
    EXPECT_EQ(Salden(Konto("4240")), "0, 119, 76");
}

TEST_F(Umbuchungen, ShareTheLockOfTheirBooking) {
    auto& open = Book({2024, 5, 2}, "238", "4210", "1200");
    auto& free = AddUmbuchung(open, 7, "1576", "4210");
    const std::function<void()> locks[] = {[&] { Booking.angenommen = true; },
                                           [&] { Booking.angenommen = false, Booking.Buchungsstapel = 7; }};
    for (auto& lock : locks)
        for (bool isNew : {false, true}) {
            Change(Booking, lock);
            Booking.SetNewEntry(isNew);
            EXPECT_THROW(ChangeEntry(Tax, [&] { Tax.Prozentsatz = 7; }, {.Ask = Asked::Form}), CChangeRefused);
            EXPECT_FALSE(IsEnabled(Tax, Cmd::Delete) || IsEnabled(Booking, Cmd::NewUmbuchung__prozentual_));
            User.Said.clear();
            EXPECT_FALSE(DeleteWithConfirm(Tax));
            EXPECT_EQ(User.Said,
                      std::vector<CString>{"Entry can not be deleted.\n\nSteuer\n" + Booking.GetSperrgrund()});
            EXPECT_FALSE(DropEntry(open, Tax, false));
            for (auto target : std::array<CTreeEntry*, 2>{&Booking, &Tax})
                EXPECT_FALSE(PasteData(*target, *free.CreateDataSource()) || DropEntry(*target, free, false));
            EXPECT_EQ(Salden(Konto("4240")), "0, 119, 19");
        }
}

TEST_F(Umbuchungen, AreRowsOfTheirOwnInAnExport) {
    Change(Booking, [&] { Booking.SetKonto(HabenSplit, "1776"), Booking.Split[Haben] = 7; });
    AddUmbuchung(Booking, 100, "", "4210");
    AddUmbuchung(Booking, 100, "4210", " ");
    auto rows = [&](int option, bool split, const char* without = "-") {
        const ScopedValue scope(g_Options.Exportoption, option);
        CString text;
        WriteExportzeilen(
            Booking, split, [&](auto& row) { return row.GetKontonummer(Soll) != without; },
            [&](auto& row) {
                text += row.GetKontonummer(Soll) + ">" + row.GetKontonummer(Haben) + row.GetKontonummer(HabenSplit) +
                        " " + row.GetProperty("Betrag") + "|";
            });
        return text;
    };
    EXPECT_EQ(rows(0, false), "4240>12001776 119,00|1576>4240 19,00|");
    EXPECT_EQ(rows(0, true), "4240>12001776 111,21|4240>1776 7,79|1576>4240 19,00|");
    EXPECT_EQ(rows(0, true, "4240"), "1576>4240 19,00|");
    EXPECT_EQ(rows(1, false, "1576"), "4240>12001776 119,00|>4210 59,50|");
    EXPECT_EQ(rows(2, false), ">4210 59,50|");
    CString percentages;
    WriteExportzeilen(
        Booking, false, [](auto&) { return true; },
        [&](auto& row) { percentages += row.GetProperty("Haben Split Prozent") + "|"; });
    EXPECT_EQ(percentages, "7,0|0,0|");
    Change(Booking, [&] { SetBetrag(Booking, "viel"); });
    EXPECT_EQ(rows(1, false), "");
    Change(Booking, [&] { SetBetrag(Booking, "119"); });
    SetDatumsbereich({2025, 1, 1}, {2025, 12, 31});
    EXPECT_EQ(rows(1, false), "");
}
