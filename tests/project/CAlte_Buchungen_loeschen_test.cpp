#include "project/CAlte_Buchungen_loeschen.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <map>
#include <random>

#include "Answering.h"
#include "bookings/Books.h"
#include "groups/CBuchungsstapel.h"
#include "groups/COrdner_Buchungsstapel.h"
#include "rules/Kontoregeln.h"
#include "rules/Regeln.h"
#include "tree/Session.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Options.h"

namespace {

const COleDateTime NewYear(2024, 1, 1);

// The new balance of every account, by its title.
std::map<CString, int64_t> GetBalances(CTreeDocument& document) {
    std::map<CString, int64_t> balances;
    ForEach<CKonto>(document.GetRootEntry(), [&](CKonto& konto) {
        balances[konto.GetTitle()] = Hauptbuch::Get(document).GetSalden(konto).GetNeu();
    });
    return balances;
}

std::vector<CString> Describe(const ChildList<CBuchung>& bookings) {
    std::vector<CString> lines;
    for (auto& b : bookings)
        lines.push_back(b.GetCaption() + ": " + b.GetKontonummer(Soll) + " " + b.GetKontonummer(Haben));
    return lines;
}

struct Verein : Books {
    Verein() {
        for (auto [id, name] : {std::pair("1200", "Bank"),
                                {"1576", "Vorsteuer"},
                                {"4930", "Büro"},
                                {"8400", "Erlöse"},
                                {"9000", "Vortrag"}})
            AddKonto(GetKonten(), id, name);
    }
    CString Path(const CString& name) const { return Folder.path().toStdString() + "/" + name; }

    QTemporaryDir Folder;
    ScriptedUser User;
    CBuchungsgruppe& Outer = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    CBuchungsgruppe& Group = *InsertNew<CBuchungsgruppe>(Outer);
};

struct Year : Verein {
    Year() {
        AddBuchung(Group, {2023, 3, 1}, "1000", "1200", "8400");
        auto& paper = AddBuchung(Group, {2023, 12, 31, 23, 59, 59}, "119", "4930", "1200");
        Change(paper, [&] { paper.Split[Soll] = 19, paper.SetKonto(SollSplit, "1576"), paper.angenommen = true; });
    }
    void Run() {
        const Answering<CAlte_Buchungen_loeschen> answer([&](auto& choice) {
            Offered = choice.Eroeffnungskonto;
            return choice = Choice, Confirms;
        });
        DeleteOldBookings(Group);
    }
    CAlte_Buchungen_loeschen Choice{&Group, {2024, 1, 1, 12}, true, "9000"};
    bool Confirms = true;
    CString Offered;
};

TEST(Jahreswechsel, BalancesStayAndAFullCopyLiesBesideTheProject) {
    for (const CString extension : {".pek", ".xpek"}) {
        Year y;
        const CString path = y.Path("Verein" + extension), copy = y.Path("Verein2024_01_01" + extension);
        ASSERT_TRUE(y.Document.OnSaveDocument(path));
        const std::string saved = ReadWholeFile(path.c_str());
        y.AddBuchung(y.Group, NewYear, "50", "4930", "1200");
        const auto bookings = Describe(y.Group.Buchungen);
        const auto balances = GetBalances(y.Document);

        y.Run();
        EXPECT_EQ(Describe(y.Group.Buchungen),
                  (std::vector<CString>{"01.01.2024 1.000,00 Opening Erlöse: 9000 8400",
                                        "01.01.2024 100,00 Opening Büro: 4930 9000",
                                        "01.01.2024 19,00 Opening Vorsteuer: 1576 9000",
                                        "01.01.2024 881,00 Opening Bank: 1200 9000", "01.01.2024 50,00 : 4930 1200"}));
        EXPECT_EQ(GetBalances(y.Document), balances);
        EXPECT_EQ(balances.at("1200 Bank"), 83100);
        EXPECT_EQ(y.Document.GetPathName(), path);
        EXPECT_TRUE(y.Document.IsModified());
        EXPECT_EQ(ReadWholeFile(path.c_str()), saved);

        ASSERT_EQ(y.User.Said.size(), 1u);
        EXPECT_EQ(y.User.Said[0], "Deleted bookings: " + IntStr(static_cast<int>(bookings.size()) - 1) +
                                      "\nThe project as it was before lies in " + copy);
        y.Run();
        EXPECT_EQ(y.Offered, "9000 Vortrag");
        y.Run();
        EXPECT_EQ(y.Group.Buchungen.GetCount(), 5u);
        EXPECT_TRUE(FileExists(y.Path("Verein2024_01_01_2" + extension)));
        EXPECT_TRUE(FileExists(y.Path("Verein2024_01_01_3" + extension)));
        CTreeDocument read;
        ASSERT_TRUE(read.OnOpenDocument(copy));
        auto& outer = read.GetRoot<CProjekt>().Ordner_Buchungen[0].Buchungsgruppen[0];
        EXPECT_TRUE(std::ranges::is_permutation(Describe(outer.Buchungsgruppen[0].Buchungen), bookings));
    }
}

TEST(Jahreswechsel, WhatStopsItLeavesTheProjectAsItWas) {
    struct Case {
        std::function<void(Year&)> Prepare;
        const char* Message;
    };
    const Case cases[] = {
        {[](Year& y) { y.Confirms = false; }, nullptr},
        {[](Year& y) { InvalidDate(y.Choice.Stichtag); }, "Invalide date"},
        {[](Year& y) { y.Choice.Eroeffnungskonto = "9001"; }, "Invalid entry"},
        {[](Year& y) { y.Change(y.Outer, [&] { y.Outer.auswerten = false; }); }, "The opening bookings would count"},
        {[](Year& y) { y.Change(y.Outer, [&] { y.Outer.fixiert = true; }); }, "Booking directory is already fixed"},
        {[](Year& y) { y.Folder.remove(); }, "The copy was not saved."},
    };
    for (auto& [prepare, message] : cases) {
        Year y;
        ASSERT_TRUE(y.Document.OnSaveDocument(y.Path("Verein.pek")));
        prepare(y);
        const auto before = ToXml(y.Projekt, "Projekt");
        y.Run();
        EXPECT_EQ(ToXml(y.Projekt, "Projekt"), before);
        EXPECT_FALSE(FileExists(y.Path("Verein2024_01_01.pek")));
        ASSERT_EQ(y.User.Said.size(), message ? 1u : 0u);
        EXPECT_TRUE(!message || y.User.Said[0].starts_with(message)) << y.User.Said[0];
    }
}

TEST(Jahreswechsel, AProjectWithoutAFileIsSavedFirstAndAFixedGroupLosesItsBookings) {
    Year y;
    y.Change(y.Group, [&] { y.Group.fixiert = true; });
    y.Choice.Eroeffnungsbuchungen_erstellen = false;
    y.User.Files = {std::nullopt, y.Path("Neu 1.5")};
    y.Run();
    EXPECT_EQ(y.Group.Buchungen.GetCount(), 2u);
    y.Run();
    EXPECT_TRUE(y.Group.Buchungen.IsEmpty());
    EXPECT_TRUE(FileExists(y.Path("Neu 1.52024_01_01.pek"))) << "which can be found again";
}

struct Jahresende : testing::Test, Verein {
    void Run() { RemoveBookingsBefore(NewYear, Group, GetKonto("9000")); }
    CBuchung& Old = AddBuchung(Outer, {2023, 6, 1}, "100", "1200", "8400");
};

TEST_F(Jahresende, ALaterBookingBelowAnOldOneStaysWithWhatItTookFromAbove) {
    auto& later = AddBuchung(Old, {2024, 2, 1}, "1", "4930", "1200");
    auto& between = AddBuchung(later, {2023, 7, 1}, "2", "4930", "1200");
    auto& inner = AddBuchung(between, {2024, 3, 1}, "3", "4930", "1200");
    Change(Old, [&] { Old.Buchungstext = "Miete", Old.Belegnummer = "7"; });
    Change(later, [&] { later.Buchungstext_ubernehmen = later.Belegnummer_ubernehmen = later.angenommen = true; });
    Change(between, [&] { between.Buchungstext = "Rate"; });
    Change(inner, [&] { inner.Buchungstext = "$$ 2\r\nRest", inner.Belegnummer = "8", inner.Buchungsstapel = 5; });
    const int number = later.ID;
    Run();
    EXPECT_EQ(Describe(Outer.Buchungen), std::vector<CString>{"01.02.2024 1,00 7 Miete: 4930 1200"});
    EXPECT_EQ(Describe(later.Unterbuchungen), std::vector<CString>{"01.03.2024 3,00 8 Rate 2 / Rest: 4930 1200"});
    EXPECT_TRUE(later.angenommen && later.ID == number && inner.Buchungsstapel == 5);
}

TEST_F(Jahresende, OnlyFormulasThatWouldChangeBecomeNumbers) {
    Change(Projekt,
           [&] { Projekt.Datumsbereich = true, Projekt.min__Datum = NewYear, Projekt.max__Datum = NewYear + 99; });
    auto& half = AddBuchung(Old, NewYear, "$/2", "4930", "1576");
    auto& ofHalf = AddBuchung(half, NewYear, "$/2", "4930", "1576");
    auto& carried = AddBuchung(Group, NewYear, "{O,1200}", "4930", "1576");
    auto& plain = AddBuchung(Group, NewYear, "3*4", "4930", "1576");
    auto& unreadable = AddBuchung(Group, NewYear, "100/{1200}", "4930", "1576");
    auto& aside = *InsertNew<CBuchungsgruppe>(Outer);
    Change(aside, [&] { aside.auswerten = false; });
    auto& uncounted = AddBuchung(aside, {2020, 1, 1}, "{O,1200}+1", "4930", "1576");
    Change(carried, [&] { carried.angenommen = true; });
    Run();
    for (auto [booking, amount, isFormula] : {std::tuple(&half, 50, false),
                                              {&ofHalf, 25, true},
                                              {&carried, 100, false},
                                              {&plain, 12, true},
                                              {&unreadable, 0, false},
                                              {&uncounted, 101, false}}) {
        EXPECT_EQ(booking->GetBetrag(), amount) << booking->SBetrag;
        EXPECT_EQ(booking->Formel, isFormula) << booking->SBetrag;
    }
    EXPECT_EQ(carried.SBetrag, "{O,1200}");
}

TEST_F(Jahresende, ItsOpeningBookingsAreNoSales) {
    const ScopedValue automatic(g_Options.Regeln_automatisch_anwenden, true);
    AddKontoregel(*GetKonto("8400"), Haben, "", {}, {"1576", 19});
    Run();
    InBothFormats(Document, [](CTreeDocument& read) {
        CBuchung* opening = nullptr;
        ForEach<CBuchung>(read.GetRootEntry(), [&](CBuchung& b) {
            if (b.GetKontonummer(Haben) == "8400") opening = &b;
        });
        ASSERT_TRUE(opening);
        Edit(*opening, [&] { opening->Betrag_als_Zahl += 1, opening->SetKonto(Haben, "8400"); });
        WendeRegelnAn(read.GetRootEntry());
        EXPECT_EQ(opening->Split[Haben], 0);
        EXPECT_FALSE(opening->VerletztKontoregel(Haben));
        // A sale gets the split once its accounts are entered, and keeps what it has when only its text is corrected.
        Edit(*opening, [&] { opening->SetKonto(Soll, "1200"); });
        EXPECT_EQ(opening->Split[Haben], 19);
        opening->Split[Haben] = 0, opening->SetKonto(HabenSplit, "");
        Edit(*opening, [&] { opening->Buchungstext = "X"; });
        EXPECT_EQ(opening->Split[Haben], 0);
    });
}

TEST_F(Jahresende, EachAccountCarriesWhatWasPostedToItself) {
    auto& bank = *Old.GetKonto(Soll);
    AddKonto(GetKonten(), "1200", "Bank");
    AddKonto(*GetKonto("4930"), "4931", "Papier");
    for (auto amount : {"0.1", "0.2", "-0.3"}) AddBuchung(Outer, {2023, 1, 1}, amount, "1576", "9000");
    AddBuchung(Outer, {2023, 1, 1}, "5", "4931", "nirgends");
    AddUmbuchung(AddBuchung(Outer, COleDateTime::Invalid(), "119", "4930", "8400"), 19, "1576", "4930");
    // The filter plays no part.
    Change(Projekt, [&] { Projekt.Datumsbereich = true, Projekt.min__Datum = Projekt.max__Datum = NewYear - 999; });
    Run();
    EXPECT_EQ(Describe(Group.Buchungen), (std::vector<CString>{"01.01.2024 100,00 Opening Erlöse: 9000 8400",
                                                               "01.01.2024 5,00 Opening Papier: 4931 9000",
                                                               "01.01.2024 100,00 Opening Bank: 1200 9000"}));
    EXPECT_EQ(Group.Buchungen.Last()->GetKonto(Soll), &bank);
    EXPECT_EQ(Outer.Buchungen.GetCount(), 1u);
}

void FillAtRandom(Verein& v, std::mt19937& random) {
    auto pick = [&](const auto& list) { return list[random() % std::size(list)]; };
    auto oneIn = [&](unsigned n) { return random() % n == 0; };
    const char* accounts[] = {"1200", "1210", "1576", "4930", "8400", "9000"};
    const char* formulas[] = {"$/3", "SUM", "{1200}/7", "{O,4930}/9+1", "{8400}/50-$", "2*3.5", "1/{O,8400}"};
    v.AddKonto(*v.GetKonto("1200"), "1210", "Sparbuch");
    auto& batches = *InsertNew<COrdner_Buchungsstapel>(v.Projekt);
    auto& aside = *InsertNew<CBuchungsgruppe>(v.Outer);
    v.Change(aside, [&] { aside.auswerten = false; });
    const std::array<CTreeEntry*, 4> groups = {&v.Outer, &v.Group, &aside, &v.GetBuchungen()};
    std::vector<CTreeEntry*> bookings;
    for (int i = 0; i < 80; ++i) {
        const bool below = i > 0 && oneIn(2);
        const COleDateTime date = oneIn(7) ? COleDateTime::Invalid() : NewYear + (random() % 400) / 4.0 - 50;
        const CString amount = oneIn(4) ? pick(formulas) : DoubleStr(".", 2, FromCents(random() % 100000) - 100);
        auto& b = v.AddBuchung(below ? *pick(bookings) : *pick(groups), date, amount, pick(accounts), pick(accounts));
        if (oneIn(4)) v.AddUmbuchung(b, 7, pick(accounts), pick(accounts));
        v.Change(b, [&] {
            for (Kontorolle side : {Soll, Haben})
                if (oneIn(5)) b.Split[side] = 19, b.SetKonto(GetSplit(side), pick(accounts));
            b.ubernehmen = below && oneIn(3), b.angenommen = oneIn(5);
        });
        bookings.push_back(&b);
        if (i % 30 == 29) InsertNew<CBuchungsstapel>(batches);
    }
}

// The old year is still in the filter, as at the end of its books.
TEST(Jahreswechsel, FormulasKeepTheAmountsOfTheirYear) {
    Verein v;
    const auto show = [&](int year) {
        v.Change(v.Projekt, [&] {
            v.Projekt.Datumsbereich = true;
            v.Projekt.min__Datum = {year, 1, 1}, v.Projekt.max__Datum = {year, 12, 31};
        });
    };
    v.AddBuchung(v.Outer, {2023, 5, 1}, "700", "4930", "1200");
    v.AddBuchung(v.Outer, {2024, 12, 31}, "80", "4930", "1200");
    v.AddBuchung(v.Outer, {2025, 5, 1}, "9", "4930", "1200");
    auto& old = v.AddBuchung(v.Outer, {2023, 12, 31}, "{4930}/7", "1576", "1200");
    auto& below = v.AddBuchung(old, NewYear, "$/4", "4930", "1200");
    auto& half = v.AddBuchung(v.Outer, {2024, 12, 31}, "{4930}/2", "1576", "1200");
    auto& third = v.AddBuchung(v.Outer, {2025, 12, 31}, "{4930}/3", "1576", "1200");
    auto& aside = *InsertNew<CBuchungsgruppe>(v.Outer);
    v.Change(aside, [&] { aside.auswerten = false; });
    auto& draft = v.AddBuchung(aside, {2023, 5, 1}, "2*3", "4930", "1200");
    show(2023);
    RemoveBookingsBefore(NewYear, v.Group, v.GetKonto("9000"));
    EXPECT_EQ(v.Projekt.max__Datum, COleDateTime(2023, 12, 31));
    EXPECT_TRUE(draft.Formel) << "it stays, and reads nothing that goes";
    show(2024);
    EXPECT_EQ(below.GetBetrag(), 25);
    EXPECT_EQ(half.GetBetrag(), 52.5);
    EXPECT_EQ(GetBalances(v.Document)["1576 Vorsteuer"], 100'00 + 52'50);
    show(2025);
    EXPECT_EQ(third.GetBetrag(), 3);
}

TEST(Jahreswechsel, EveryBalanceIsTheSameBeforeAfterAndFromTheFile) {
    for (unsigned seed = 0; seed < 120; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        Verein v;
        FillAtRandom(v, random);
        v.Change(v.Projekt, [&] {
            v.Projekt.Datumsbereich = seed % 4 != 0;
            v.Projekt.min__Datum = NewYear + (seed % 4 * 20.0 - 40), v.Projekt.max__Datum = NewYear + 40;
        });
        const auto before = GetBalances(v.Document);
        RemoveBookingsBefore(NewYear, v.Group, v.GetKonto("9000"));
        EXPECT_EQ(GetBalances(v.Document), before);
        ForEachTreeEntry(v.Projekt, [](CTreeEntry& entry) {
            EXPECT_FALSE(entry.IsA<CBuchung>() && entry.As<CBuchung>()->GetDatum() < NewYear);
            return entry.IsEvaluated();
        });

        const CString path = v.Path(seed % 3 ? "a.pek" : "a.xpek");
        CTreeDocument read;
        ASSERT_TRUE(v.Document.SaveCopy(path) && read.ReadAsTemplate(path));
        EXPECT_EQ(GetBalances(read), before);
    }
}

}  // namespace
