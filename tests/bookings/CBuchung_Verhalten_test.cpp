// The behaviour of bookings, apart from what they add to the balances.
#include <gtest/gtest.h>

#include <map>
#include <random>

#include "bookings/Books.h"
#include "bookings/Buchungszeile.h"
#include "bookings/Messages.h"
#include "bookings/Nachrichten.h"
#include "groups/CBuchungsuebernahme.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "tree/Paste.h"
#include "tree/Session.h"
#include "util/CommandLine.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Paths.h"

namespace {

class BuchungTest : public testing::Test, protected Books {
protected:
    CBuchung& Add(CTreeEntry& parent, const CString& amount, const CString& debit = {}, const CString& credit = {}) {
        auto& booking = AddBuchung(parent, {2024, 1, 31}, amount, debit, credit);
        // The booking is no longer new, as after leaving its form.
        booking.IstNeu = false;
        booking.SetNewEntry(false);
        return booking;
    }
    int64_t GetSaldo(const CKonto& account) { return GetBuch().GetSalden(account).GetNeu(); }

    ManualClock Clock;
    ScriptedUser User;
    Messages Pane;
    ScopedValue<COptions> Options{g_Options, COptions()};
    CBuchungsgruppe& Gruppe = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    CKonto &Bank = AddKonto(GetKonten(), "1200", "Bank"), &Miete = AddKonto(GetKonten(), "4200", "Miete");
};

TEST_F(BuchungTest, Caption) {
    auto& booking = Add(Gruppe, "1234.5");
    booking.Belegnummer = "R-17";
    booking.Buchungstext = "Büro\r\nMaterial";
    EXPECT_EQ(booking.GetCaption(), "31.01.2024 1.234,50 R-17 Büro / Material");
    booking.Datum = COleDateTime::Invalid();
    EXPECT_EQ(booking.GetCaption(), "??.??.???? 1.234,50 R-17 Büro / Material");
    booking.Belegnummer = "";
    EXPECT_EQ(booking.GetCaption(), "??.??.???? 1.234,50 Büro / Material");

    g_Options.feste_Buchstabenbreite_bei_Buchungen_im_Projektbaum = true;
    booking.Datum = COleDateTime(2024, 1, 31);
    EXPECT_EQ(booking.GetCaption(), "31.01.2024       1.234,50           Büro / Material");
    g_Options.Zeichenanzahl_Betrag_im_Projektbaum = 5;
    booking.Belegnummer = "R-17";
    EXPECT_EQ(booking.GetCaption(), "31.01.2024   1.234,50     R-17  Büro / Material");

    // In the tree the columns are as wide as the group needs.
    EXPECT_EQ(GetTreeCaption(booking), "31.01.2024 1.234,50  R-17  Büro / Material");
    auto& other = Add(Gruppe, "1");
    ChangeEntry(other, [&] { other.Belegnummer = "R-1000"; }, {.Ask = Asked::Nobody});
    EXPECT_EQ(GetTreeCaption(booking), "31.01.2024 1.234,50    R-17  Büro / Material");
    booking.Belegnummer = "R-2024/00017";
    EXPECT_EQ(GetTreeCaption(booking), "31.01.2024 1.234,50 R-2024/0  Büro / Material");
}

TEST_F(BuchungTest, PictureShowsTheMostImportantState) {
    auto& booking = Add(Gruppe, "10", "4200", "1200");
    auto check = [&](int image, auto change) {
        change(booking);
        EXPECT_EQ(booking.GetImage(), image);
    };
    check(1787, [](CBuchung&) {});
    check(1979, [](CBuchung& b) { b.Dokument = "R17.pdf"; });
    check(1791, [&](CBuchung& b) { Add(b, "0"); });
    check(1790, [](CBuchung& b) { b.uberpruft = true; });
    check(1789, [](CBuchung& b) { b.angenommen = true; });
    check(1788, [](CBuchung& b) { b.ist_offener_Posten = true; });
    check(1792, [](CBuchung& b) { b.SetKonto(Haben, "gibt es nicht"); });
    check(2062, [](CBuchung& b) { b.Formel = true, b.SetKonto(Soll, ""), b.SetKonto(Haben, ""); });
    check(1991, [](CBuchung& b) { b.uberpruft = false; });
    check(2042, [](CBuchung& b) { b.IstImFilter = false; });
    check(1975, [](CBuchung& b) { b.Formel = false; });
}

TEST_F(BuchungTest, Checks) {
    const struct {
        const char* Codes;
        int Hints;  // lines of the form's info
        bool Faulty;
        void (*Spoil)(CBuchung& b);
    } cases[] = {
        {"", 0, false, [](CBuchung&) {}},
        {"60", 1, true, [](CBuchung& b) { b.Datum = COleDateTime::Invalid(); }},
        {"11", 0, false, [](CBuchung&) { g_Options.ist_Datei_vom_Dokument_vorhanden = true; }},
        {"12", 0, false,
         [](CBuchung& b) { g_Options.ist_Datei_vom_Dokument_vorhanden = true, b.Dokument = "fehlt.pdf"; }},
        {"12", 0, false, [](CBuchung& b) { g_Options.ist_Datei_vom_Dokument_vorhanden = true, b.Dokument = "/*"; }},
        {"13", 0, false, [](CBuchung& b) { b.Betrag_als_Zahl = 0; }},
        {"13 17", 2, true, [](CBuchung& b) { b.Formel = true, b.SBetrag = "+"; }},
        {"13", 1, true, [](CBuchung& b) { b.Formel = true, b.SBetrag = "1 / 0"; }},
        {"17", 3, false, [](CBuchung& b) { b.Formel = true, b.SBetrag = "1.250+{99} EUR"; }},
        {"14", 1, true, [](CBuchung& b) { b.SetKonto(Haben, "99"); }},
        {"15", 1, true, [](CBuchung& b) { b.SetKonto(Soll, ""); }},
        {"14 15", 2, true, [](CBuchung& b) { b.SetKonto(Soll, ""), b.SetKonto(Haben, "99"); }},
        {"16", 1, true, [](CBuchung& b) { b.SetKonto(Soll, ""), b.SetKonto(Haben, ""); }},
        {"16", 1, true, [](CBuchung& b) { SetBetrag(b, "B+5"), b.SetKonto(Soll, ""), b.SetKonto(Haben, ""); }},
        {"13", 0, false, [](CBuchung& b) { SetBetrag(b, "0"), b.SetKonto(Soll, ""), b.SetKonto(Haben, ""); }},
        {"", 0, false, [](CBuchung& b) { b.SetKonto(Haben, "99"), g_Options.Haben___Sollkonten_vorhanden = false; }},
        {"23", 1, true, [](CBuchung& b) { b.SetKonto(HabenSplit, "99"); }},
        {"24", 1, true, [](CBuchung& b) { b.SetKonto(SollSplit, "99"); }},
        {"40 35", 1, true, [](CBuchung& b) { b.Split[Haben] = 19; }},
        {"42", 1, false,
         [](CBuchung& b) {
             b.Klassifizierungen = {{"Bereich", "13"}, {"Weg", "13"}};
         }},
        {"", 0, false,
         [](CBuchung& b) {
             b.Klassifizierungen = {{"Bereich", "1 Halle"}};
         }},
    };
    auto& folder = *InsertNew<COrdner_Klassifizierung>(Projekt);
    ChangeEntry(folder, [&] { folder.Bezeichnung = "Bereich"; });
    auto& klasse = *InsertNew<CKlassifizierung>(folder);
    ChangeEntry(klasse, [&] { klasse.ID = "1", klasse.Bezeichnung = "Halle"; });
    auto& booking = Add(Gruppe, "10", "4200", "1200");
    for (auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        auto before = booking.Clone();
        Change(booking, [&] { c.Spoil(booking); });
        // A second check leaves one row for each finding.
        booking.CheckEntry(), booking.CheckEntry();
        EXPECT_EQ(Pane.GetCodes(), c.Codes);
        EXPECT_EQ(booking.IsFehlerhaft(), c.Faulty);
        booking.PrepareDisplay();
        EXPECT_EQ(std::count(booking.Info.begin(), booking.Info.end(), '\n'), c.Hints) << booking.Info;
        Change(booking, [&] { booking.CopyFrom(*before); });
        g_Options = COptions();
    }
    booking.SetKonto(Haben, "99 Kasse");
    booking.CheckEntry();
    ASSERT_EQ(Pane.Rows.size(), 1u);
    EXPECT_EQ(Pane.Rows[0].Text, "Invalid credit account 99 Kasse");

    // While the pane is hidden, and for a booking outside the filter, the rows in the pane stay as they are.
    booking.SetKonto(Haben, "1200");
    Pane.Shown = false;
    booking.CheckEntry();
    Pane.Shown = true, booking.IstImFilter = false;
    booking.CheckEntry();
    EXPECT_EQ(Pane.GetCodes(), "14");
    Pane.Rows.clear();
    Add(booking, "0", "4200", "1200").CheckEntry();
    EXPECT_EQ(Pane.GetCodes(), "") << "subordinate bookings may do without an amount";
}

TEST_F(BuchungTest, WhatAnotherOneBelowBooksIsNotMissing) {
    auto& booking = Add(Gruppe, "10");
    EXPECT_TRUE(booking.IsFehlerhaft());
    auto& share = AddUmbuchung(booking, 50, "4200", "1200");
    EXPECT_FALSE(booking.IsFehlerhaft());
    share.Konten[Haben].Ref.SetText("99");
    EXPECT_TRUE(booking.IsFehlerhaft()) << "one account would get its share, the other nothing";
    auto& second = Add(Gruppe, "10");
    Add(second, "$", "4200", "1200");
    EXPECT_FALSE(second.IsFehlerhaft());
}

TEST_F(BuchungTest, OneThatNobodyFilledInGoesWithoutAQuestion) {
    const std::function<void(CBuchung&)> fill[] = {
        [](CBuchung&) {},
        [](CBuchung& b) {
            b.Dokument = "B_0042.jpg", b.Belegnummer = "42", b.Klassifizierungen = {{"Bereich", " "}};
        },
        [](CBuchung& b) { b.Buchungstext = "Miete"; },
        [](CBuchung& b) { b.Belegnummer = "42"; },
        [](CBuchung& b) { b.SetKonto(Soll, "4200"); },
        [&](CBuchung& b) { Add(b, "0"); },
    };
    for (auto& change : fill) {
        SCOPED_TRACE(&change - fill);
        auto& booking = Add(Gruppe, "0");
        change(booking);
        const bool untouched = &change - fill < 2;
        CspBuchungUeberprueft review;
        CspBuchungAnnehmen accept;
        Gruppe.Spider(review), Gruppe.Spider(accept);
        EXPECT_EQ(booking.uberpruft || booking.angenommen, !untouched);
        booking.angenommen = false;
        for (auto& below : booking.Unterbuchungen) below.angenommen = false;
        User.Said.clear();
        EXPECT_EQ(DeleteWithConfirm(booking), untouched);
        EXPECT_EQ(User.Said.size(), untouched ? 0u : 1u);
    }
}

TEST_F(BuchungTest, AMissingDateIsFoundThoughItLiesOutsideTheFilter) {
    auto& booking = Add(Gruppe, "0", "4200", "1200");
    ChangeEntry(booking, [&] { booking.Datum = COleDateTime::Invalid(); });
    Document.CheckEntries();
    EXPECT_EQ(Pane.GetCodes(), "60");
}

TEST_F(BuchungTest, GroupsThatAreNotEvaluatedAreLeftAlone) {
    auto& booking = Add(*InsertNew<CBuchungsgruppe>(Gruppe), "0", "4200", "1200");
    auto& accepted = Add(Gruppe, "1", "4200", "1200");
    accepted.angenommen = true;
    ChangeEntry(Gruppe, [&] { Gruppe.auswerten = false; });
    auto send = [&](auto message) { return Projekt.Spider(message), message; };
    Document.CheckEntries();
    EXPECT_EQ(Pane.GetCodes(), "");
    send(CspBuchungAnnehmenAufheben()), send(CspBuchungUeberprueft()), send(CspBuchungAnnehmen());
    EXPECT_TRUE(accepted.angenommen);
    EXPECT_FALSE(booking.uberpruft || booking.angenommen);
    EXPECT_FALSE(send(CspNeuestesDatum()).Datum.IsValid());
    EXPECT_FALSE(send(CspNeuereBuchung{{}, booking.Datum}).Gefunden);

    // But the formulas of their bookings follow an account that gets another number.
    ChangeEntry(booking, [&] { SetBetrag(booking, "{1200}"); });
    ChangeEntry(Bank, [&] { Bank.ID = "1210"; });
    EXPECT_EQ(booking.SBetrag, "{1210}");
}

TEST_F(BuchungTest, AnAcceptedBookingKeepsThoseAboveIt) {
    auto& top = Add(Gruppe, "10");
    Add(Add(top, "5"), "1").angenommen = true;
    EXPECT_FALSE(DeleteWithConfirm(top));
    EXPECT_EQ(User.Said,
              std::vector<CString>{"Entry can not be deleted.\n\n31.01.2024 10,00\nLocked bookings in it: 1"});
}

TEST_F(BuchungTest, EditLock) {
    const struct {
        const char* What;
        bool Code, Form;  // who may change it
        CString Reason;
        void (*Prepare)(CBuchung& b);
    } cases[] = {
        {"plain", true, true, "", [](CBuchung&) {}},
        {"reviewed", true, true, "", [](CBuchung& b) { b.uberpruft = true; }},
        {"accepted", false, false, "Locked: accepted on 05.03.2024",
         [](CBuchung& b) { b.angenommen = true, b.angenommen_am = {2024, 3, 5, 14, 30, 0}; }},
        {"of another batch", false, false, "Locked: of an earlier booking batch",
         [](CBuchung& b) { b.Buchungsstapel = 3; }},
        {"accepted while new", false, true, "Locked: accepted on 05.03.2024",
         [](CBuchung& b) {
             b.angenommen = b.IstNeu = true, b.angenommen_am = {2024, 3, 5};
         }},
        {"outside the filter", true, false, "Locked: outside the project's filter",
         [](CBuchung& b) { b.IstAenderbar = false; }},
        {"outside, without a date", true, true, "",
         [](CBuchung& b) { b.IstAenderbar = false, b.Datum = COleDateTime::Invalid(); }},
        {"in a fixed group", true, true, "Its group is locked: no booking comes or goes.",
         [](CBuchung& b) { b.FindParent<CBuchungsgruppe>()->fixiert = true; }},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.What);
        auto& booking = Add(Gruppe, "10", "4200", "1200");
        c.Prepare(booking);
        EXPECT_EQ(booking.IsEditierbar(), c.Code);
        EXPECT_EQ(booking.CanDelete(), c.Code && !Gruppe.IstFixiert());
        EXPECT_EQ(booking.CanChange(), c.Form);
        EXPECT_EQ(booking.GetSperrgrund(), c.Reason);
        SetCommandLine({"/ENTSPERREN"});
        EXPECT_TRUE(booking.IsEditierbar() && booking.CanDelete() && booking.CanChange());
        SetCommandLine({});
    }
}

TEST_F(BuchungTest, AcceptedStaysAsItWas) {
    auto& booking = Add(Gruppe, "10", "4200", "1200");
    CopyToClipboard(booking);
    CspBuchungAnnehmen accept;
    booking.Spider(accept);
    auto before = booking.Clone();

    EXPECT_FALSE(PasteData(booking, Clipboard::Current().Get(), true));
    booking.Stornieren();
    EXPECT_THROW(booking.SetDatum({2025, 1, 1}), CChangeRefused);
    for (int command : {1155, 2000, 13007}) booking.OnCommand(command);
    ASSERT_EQ(User.Said.size(), 1u);
    EXPECT_TRUE(User.Said.front().Contains("10,00\nLocked: accepted on ")) << User.Said.front();
    EXPECT_TRUE(booking.IsEqual(*before));
    EXPECT_TRUE(booking.Unterbuchungen.IsEmpty());

    CspBuchungAnnehmenAufheben release;
    booking.Spider(release);
    EXPECT_TRUE(PasteData(booking, Clipboard::Current().Get(), true));
}

TEST_F(BuchungTest, ASumIsTurnedRoundWithAllItsPartsOrNotAtAll) {
    auto& sum = Add(Gruppe, "SUMS", "4200", "1200");
    auto &part = Add(sum, "100", "4200", "1200"), &accepted = Add(sum, "19", "4200", "1200");
    ChangeEntry(accepted, [&] { accepted.angenommen = true; });
    sum.Stornieren();
    EXPECT_EQ(sum.GetBetrag(), 119);
    EXPECT_EQ(part.GetKontonummer(Soll), "4200");
    EXPECT_EQ(User.Said, std::vector<CString>{"Subordinate bookings that can not be changed and were not reversed: 3"});
}

TEST_F(BuchungTest, AcceptanceEndsFormulasThatReadBalances) {
    Add(Gruppe, "1000", "1200", "4200");
    // Two formulas that read each other keep the amounts that they show.
    auto &interest = Add(Gruppe, "{1200}*1/100", "1200", "4200"), &more = Add(Gruppe, "{1200}*1/100", "1200", "4200");
    auto& below = Add(interest, "$/2", "4200", "4200");
    auto &ticked = Add(Gruppe, "{1200}+1", "4200", "4200"), &free = Add(Gruppe, "{1200}", "4200", "4200");
    auto &plain = Add(Gruppe, "2*3", "4200", "4200"), &old = Add(Gruppe, "{1200}", "4200", "4200");
    auto& early = Add(Gruppe, "{4711}+1", "4200", "4200");  // such an account comes later
    old.angenommen = true;
    // A sum stays a formula, and the amounts of its parts are kept with it.
    auto &sum = Add(Gruppe, "SUM", "4200", "4200"), &part = Add(sum, "{1200}/2", "4200", "4200");
    std::map<CBuchung*, double> shown;
    for (auto b : {&interest, &more, &below, &ticked, &plain, &early, &sum, &part}) shown[b] = b->GetBetrag();
    auto& faulty = Add(Gruppe, "{1200}/0", "4200", "4200");
    CspBuchungAnnehmen accept;
    for (auto b : {&interest, &more, &plain, &old, &early, &faulty}) b->Spider(accept);
    for (auto b : {&ticked, &sum}) ChangeEntry(*b, [&] { b->angenommen = true; });
    AddKonto(GetKonten(), "4711", "Neu");
    for (auto account : {"1200", "4711"}) Add(Gruppe, "5000", account, "4200");
    for (auto [b, amount] : shown) EXPECT_EQ(b->GetBetrag(), amount) << b->SBetrag;
    EXPECT_TRUE(plain.Formel && free.Formel && sum.Formel);
    EXPECT_FALSE(part.IsEditierbar());
    EXPECT_TRUE(faulty.angenommen && faulty.IsFehlerhaft());
    EXPECT_TRUE(old.Formel) << "files hold such ones";
    EXPECT_GT(free.GetBetrag(), 6000);
}

TEST_F(BuchungTest, WhatAnAcceptedOneAddsUpIsLockedWithIt) {
    for (auto [formula, locks] : {std::pair("SUM/2", true), {"SUMS", true}, {"1+(SUMH)", true}, {"{1200}", false}}) {
        SCOPED_TRACE(formula);
        auto &top = Add(Gruppe, formula, "4200", "1200"), &below = Add(top, "5", "4200", "1200");
        auto &deeper = Add(below, "1", "", "1200"), &other = Add(Gruppe, "7", "4200", "1200");
        EXPECT_TRUE(below.CanChange() && CanDropEntry(below, other));
        top.angenommen = true, below.IstNeu = true;
        for (auto b : {&below, &deeper}) {
            EXPECT_EQ(b->IstGesperrt(), locks);
            EXPECT_EQ(b->CanChange(), !locks);
            EXPECT_EQ(b->CanDelete(), !locks);
            EXPECT_EQ(DropEntry(Gruppe, *b, false), !locks);
            EXPECT_EQ(CanDropEntry(*b, other), !locks);
        }
    }
}

// The bookings are changed in the ways that a user has. The expected balance is worked out from them alone.
TEST_F(BuchungTest, LockedOnesKeepTheirFiguresWhateverIsDone) {
    std::mt19937 random(7);
    auto pick = [&](size_t count) { return random() % count; };
    auto &inner = *InsertNew<CBuchungsgruppe>(Gruppe), &draft = *InsertNew<CBuchungsgruppe>(Gruppe);
    ChangeEntry(draft, [&] { draft.auswerten = false; });
    const char* amounts[] = {"10", "7.77", "-3", "SUM", "SUMS/2", "SUMH+1"};
    auto figures = [](CBuchung& b) { return std::pair(b.IsEvaluatedWithAllAbove(), ToCents(b.GetBetrag())); };
    std::map<int, std::pair<bool, int64_t>> locked;  // by the booking's identity
    for (int step = 0; step < 3000; ++step) {
        std::vector<CBuchung*> all;
        ForEach<CBuchung>(Gruppe, [&](CBuchung& b) { all.push_back(&b); });
        CTreeEntry* places[] = {&Gruppe, &inner, &draft,
                                all.empty() ? &Gruppe : static_cast<CTreeEntry*>(all[pick(all.size())])};
        auto& place = *places[std::min<size_t>(pick(7), 3)];
        auto& group = pick(2) ? inner : draft;
        User.Answers.assign(4, UserInterface::Answer::Yes);
        if (all.size() < 30) {
            if (place.CanChange() && place.CanAcceptChild(CBuchung::Type))
                Add(place, amounts[pick(6)], pick(3) ? "4200" : "", "1200");
        } else {
            auto& b = *all[pick(all.size())];
            switch (pick(8)) {
                case 0:
                    if (b.CanChange() && b.IsEditierbar()) ChangeEntry(b, [&] { SetBetrag(b, amounts[pick(6)]); });
                    break;
                case 1:
                    if (b.CanChange() && b.IsEditierbar())
                        ChangeEntry(b, [&] { b.SetKonto(Soll, pick(2) ? "4200" : "1200"); });
                    break;
                case 2:
                    DropEntry(place, b, pick(4) == 0);
                    break;
                case 3:
                    DeleteWithConfirm(b);
                    break;
                case 4:
                    b.Stornieren();
                    break;
                case 5:
                    group.Auflosen();
                    break;
                case 6: {
                    CBuchungsuebernahme some;
                    some.Folgebuchungen_vorhandener_Buchungen = true;
                    group.UbernimmBuchungen(some);
                    break;
                }
                case 7:
                    if (locked.size() > 11 || b.Unterbuchungen.IsEmpty() == (pick(4) > 0)) break;
                    // Accepts this booking alone: those below it need not be accepted.
                    ChangeEntry(b, [&] { b.angenommen = true; }, {.Ask = Asked::Nobody});
                    locked[b.GetId()] = figures(b);
            }
        }
        for (auto& [id, before] : locked) {
            auto b = static_cast<CBuchung*>(Document.FindEntryById(id));
            ASSERT_TRUE(b) << "step " << step;
            ASSERT_EQ(figures(*b), before) << "step " << step;
        }
        if (step % 20) continue;
        int64_t bank = 0;
        for (auto group : {&Gruppe, &inner})
            ForEach<CBuchung>(*group, [&](CBuchung& b) {
                if (b.FindParent<CBuchungsgruppe>() != group) return;
                for (auto role : Kontorollen)
                    if (b.GetKonto(role) == &Bank) bank += (IsSollseite(role) ? 1 : -1) * b.GetCents(role);
            });
        ASSERT_EQ(GetSaldo(Bank), bank) << "step " << step;
    }
    // At least one locked booking must add up others that are not accepted, or their lock was not tested.
    EXPECT_TRUE(std::ranges::any_of(locked, [&](auto& one) {
        auto b = static_cast<CBuchung*>(Document.FindEntryById(one.first));
        return b->SummiertUnterbuchungen() &&
               std::ranges::any_of(b->Unterbuchungen, [](auto& below) { return !below.angenommen; });
    }));
}

TEST_F(BuchungTest, AnAcceptedShareOfAnOpenSumKeepsItsAmount) {
    for (auto id : {"1576", "1577"}) AddKonto(GetKonten(), id, "Steuer");
    CspBuchungAnnehmen accept;
    for (const bool byForm : {true, false}) {
        auto& sum = Add(Gruppe, "SUMS", "4200", "1200");
        auto &part = Add(sum, "100", "4200", "1200"), &tax = Add(sum, "$*19/100", "1576", "1577");
        byForm ? void(ChangeEntry(tax, [&] { tax.angenommen = true; })) : tax.Spider(accept);
        ChangeEntry(part, [&] { SetBetrag(part, "200"); });
        EXPECT_EQ(sum.GetBetrag(), 200);
        EXPECT_EQ(tax.GetBetrag(), 19);
    }
    // A booking that is accepted together with its sum is locked with it, and stays a formula.
    auto& sum = Add(Gruppe, "SUMS", "4200", "1200");
    auto& tax = Add(sum, "$*19/100", "1576", "1577");
    sum.Spider(accept);
    EXPECT_TRUE(tax.Formel);
}

TEST_F(BuchungTest, AnAcceptedOneKeepsWhatItTookFromAbove) {
    auto& above = Add(Gruppe, "100", "4200", "1200");
    auto &accepted = Add(above, "$/4", "4200", "1200"), &open = Add(above, "$/4", "4200", "1200");
    for (auto b : {&accepted, &open})
        Change(*b, [&] {
            b->Datum = COleDateTime::Invalid(), b->ubernehmen = b->Belegnummer_ubernehmen = true;
            b->Buchungstext = "Anteil $$";
        });
    Change(accepted, [&] { accepted.angenommen = true; });
    auto write = [&](double amount, const COleDateTime& date, const CString& text) {
        ChangeEntry(above, [&] {
            above.Betrag_als_Zahl = amount, above.Datum = date, above.Buchungstext = above.Belegnummer = text;
        });
    };
    write(100, {2024, 1, 31}, "A");
    EXPECT_EQ(accepted.GetCaption(), "31.01.2024 25,00 Anteil ");
    write(400, {2025, 1, 1}, "B");
    EXPECT_EQ(accepted.GetCaption(), "31.01.2024 25,00 Anteil ");
    EXPECT_EQ(open.GetCaption(), "01.01.2025 100,00 B Anteil B");
    EXPECT_EQ(GetSaldo(Miete), 52500);
}

TEST_F(BuchungTest, ReversingAndDeletingShowInTheBalancesAtOnce) {
    auto& tax = AddKonto(GetKonten(), "1576", "Vorsteuer");
    auto& booking = Add(Gruppe, "119", "4200", "1200");
    ChangeEntry(booking, [&] {
        booking.Buchungstext = "Miete";
        booking.SetKonto(SollSplit, "1576"), booking.Split[Soll] = 19;
    });
    auto& below = Add(booking, "1", "4200", "1200");
    auto check = [&](int64_t rent, int64_t inputTax, int64_t bank) {
        EXPECT_EQ(GetSaldo(Miete), rent);
        EXPECT_EQ(GetSaldo(tax), inputTax);
        EXPECT_EQ(GetSaldo(Bank), bank);
    };
    check(10100, 1900, -12000);
    booking.OnCommand(13007);
    check(-10100, -1900, 12000);
    EXPECT_EQ(booking.Buchungstext, "Negative booking Miete");
    EXPECT_EQ(below.Buchungstext, "Negative booking");
    booking.OnCommand(13007);
    check(10100, 1900, -12000);
    EXPECT_EQ(booking.Buchungstext, "Miete");
    // A locked subordinate booking is not reversed, and the user is told.
    below.angenommen = true, below.IstNeu = false, below.SetNewEntry(false);
    booking.OnCommand(13007);
    check(-9900, -1900, 11800);
    EXPECT_EQ(User.Said, std::vector<CString>{"Subordinate bookings that can not be changed and were not reversed: 1"});
    below.angenommen = false;
    User.Answers = {UserInterface::Answer::Yes};
    booking.OnCommand(2000);
    check(0, 0, 0);
}

TEST_F(BuchungTest, CopiesAreNewAndMovedOnesAreNot) {
    auto& booking = Add(Gruppe, "10", "4200", "1200");
    auto& below = Add(booking, "5", "4200", "1200");
    booking.angenommen = true;
    booking.Buchungsstapel = 0;
    CopyToClipboard(booking);
    auto copy = PasteData(Gruppe, Clipboard::Current().Get())->As<CBuchung>();
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->ID, below.ID + 1);
    EXPECT_EQ(copy->Unterbuchungen[0].ID, below.ID + 2);
    EXPECT_TRUE(copy->IstNeu && !copy->angenommen);
    EXPECT_EQ(GetSaldo(Miete), 3000);

    auto& group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    const int id = booking.ID;
    ASSERT_TRUE(MoveEntry(booking, group, *Gruppe.GetType().GetListFor(CBuchung::Type), 0));
    EXPECT_EQ(group.Buchungen.First(), &booking);
    EXPECT_EQ(booking.ID, id);
    EXPECT_FALSE(booking.IstNeu || booking.CanChange());

    // The number of the last booking is free again once that booking is deleted.
    auto& last = Add(Gruppe, "1");
    const int lastId = last.ID;
    DeleteEntry(last);
    EXPECT_EQ(Add(Gruppe, "1").ID, lastId);
}

TEST_F(BuchungTest, TakesItsDateFromWhereItIsMoved) {
    ChangeEntry(Projekt, [&] {
        Projekt.Datumsbereich = true;
        Projekt.min__Datum = COleDateTime(2024, 1, 1), Projekt.max__Datum = COleDateTime(2024, 12, 31);
    });
    auto& inside = Add(Gruppe, "0");
    auto& outside = Add(Gruppe, "0");
    ChangeEntry(outside, [&] { outside.Datum = COleDateTime(2023, 5, 1); });
    auto& below = Add(inside, "7", "4200", "1200");
    ChangeEntry(below, [&] { below.ubernehmen = true; });
    EXPECT_EQ(GetBuch().GetSalden(Miete).Bewegung.Soll, 700);
    MoveEntry(below, outside, *outside.GetType().GetListFor(CBuchung::Type), 0);
    EXPECT_EQ(GetBuch().GetSalden(Miete).Bewegung.Soll, 0);
    EXPECT_EQ(GetBuch().GetSalden(Miete).Alt.Soll, 700);
}

TEST_F(BuchungTest, WithNothingAboveItsOwnValuesHold) {
    auto& top = Add(Gruppe, "7");
    auto& below = Add(top, "1");
    for (auto b : {&top, &below}) b->ubernehmen = b->Buchungstext_ubernehmen = b->Belegnummer_ubernehmen = true;
    top.Buchungstext = "Porto", top.Belegnummer = "17";
    EXPECT_EQ(top.GetCaption(), "31.01.2024 7,00 17 Porto");
    EXPECT_EQ(below.GetCaption(), "31.01.2024 1,00 17 Porto");
    top.Buchungstext = top.Belegnummer = "$$";
    EXPECT_EQ(top.GetCaption(), "31.01.2024 7,00 ");
    EXPECT_EQ(below.GetCaption(), "31.01.2024 1,00 ");
}

TEST_F(BuchungTest, CanBeDatedAgainOnceNothingLiesAbove) {
    auto& below = Add(Add(Gruppe, "0"), "7", "4200", "1200");
    ChangeEntry(below, [&] {
        below.ubernehmen = below.Belegnummer_ubernehmen = true;
        below.Datum = COleDateTime::Invalid(), below.Belegnummer = "$$";
    });
    MoveEntry(below, Gruppe, *Gruppe.GetType().GetListFor(CBuchung::Type), 0);
    ChangeEntry(below, [&] { below.Datum = COleDateTime(2024, 2, 1), below.Buchungstext = "Porto"; });
    EXPECT_EQ(below.GetCaption(), "01.02.2024 7,00 Porto");
    EXPECT_EQ(GetSaldo(Miete), 700);
}

TEST_F(BuchungTest, NewOnesTakeTheVoucherOnDisplay) {
    const CString folder = GetAppDataFolder() + "Belege/", file = folder + "B_0042.jpg";
    ASSERT_TRUE(CreateDirectoryPath(folder) && CFilename(file).WriteText("x"));
    g_Options.Belegverzeichnis = folder;
    ScopedValue<CString> shown(g_Session.g_strLastBeleg, file);
    Gruppe.Belegnummer_aus_Belegdateinamen_ubernehmen = true;
    auto& booking = *InsertNew<CBuchung>(Gruppe);
    EXPECT_EQ(booking.Dokument, "B_0042.jpg");
    EXPECT_EQ(booking.Belegnummer, "42");
    EXPECT_TRUE(booking.GetBelegpfad().Exists());

    booking.Dokument = "b_0042.JPG";
    User.Answers = {UserInterface::Answer::Yes, UserInterface::Answer::No};
    EXPECT_EQ(InsertNew<CBuchung>(Gruppe)->Dokument, "B_0042.jpg");
    EXPECT_EQ(InsertNew<CBuchung>(Gruppe)->Dokument, "");
    EXPECT_EQ(User.Said.size(), 2u);
    EXPECT_EQ(g_Session.g_strLastBeleg, "") << "it is no longer on display";

    // A new booking does not take a voucher while the viewer is out of sight.
    g_Session.g_strLastBeleg = file;
    Pane.ViewerInSight = false;
    EXPECT_EQ(InsertNew<CBuchung>(Gruppe)->Dokument, "");
    Pane.ViewerInSight = true;

    // A copy keeps its own voucher, or none.
    g_Session.g_strLastBeleg = file;
    booking.Dokument = "eigener.pdf", booking.Belegnummer = "7";
    CopyToClipboard(booking);
    auto copy = PasteData(Gruppe, Clipboard::Current().Get())->As<CBuchung>();
    EXPECT_EQ(copy->Dokument + copy->Belegnummer, "eigener.pdf7");
    booking.Dokument.clear();
    CopyToClipboard(booking);
    EXPECT_EQ(PasteData(Gruppe, Clipboard::Current().Get())->As<CBuchung>()->Dokument, "");
}

TEST_F(BuchungTest, NewOnesGetAValueForEachSelectedClass) {
    auto& folder = *InsertNew<COrdner_Klassifizierung>(Projekt);
    folder.Bezeichnung = "Projekt";
    auto& klasse = *InsertNew<CKlassifizierung>(folder);
    ChangeEntry(klasse, [&] { klasse.ID = "P1"; });
    EXPECT_TRUE(InsertNew<CBuchung>(Gruppe)->Klassifizierungen.empty());
    folder.Auswahl = klasse.GetTitle();
    auto& values = InsertNew<CBuchung>(Gruppe)->Klassifizierungen;
    ASSERT_EQ(values.size(), 1u);
    EXPECT_EQ(values[0].Klasse + "=" + values[0].Wert, "Projekt= ");

    auto booking = std::make_unique<CBuchung>();
    booking->Klassifizierungen = {{"Projekt", ""}};
    auto& filled = *InsertChild(Gruppe, std::move(booking))->As<CBuchung>();
    EXPECT_EQ(filled.Klassifizierungen[0].Wert, klasse.GetTitle());
    EXPECT_EQ(filled.Klassifizierungen[0].ID, klasse.GetId());

    // In files the number alone may stand for the class.
    klasse.Bezeichnung = "Zelt";
    filled.Klassifizierungen = {{"Projekt", "P1"}, {"Anderes", "P1"}};
    Projekt.AfterReading();
    EXPECT_EQ(filled.Klassifizierungen[0].Wert, "P1 Zelt");
    EXPECT_EQ(filled.Klassifizierungen[0].ID, klasse.GetId());
    EXPECT_EQ(filled.Klassifizierungen[1].Wert, "P1");
}

TEST_F(BuchungTest, DescribesItselfToOtherPrograms) {
    auto& booking = Add(Gruppe, "1234.5", "4200 Miete", "1200");
    booking.Buchungstext = "Miete";
    booking.uberpruft = true;
    Add(booking, "1");
    auto source = booking.CreateDataSource();
    EXPECT_EQ(*source->GetData(COleDataObject::PlainText),
              "Datum: 31.01.2024\r\nübernehmen: nein\r\nBuchungstext:\tMiete\r\nBuchungstext_ubernehmen: nein\r\n"
              "Belegnummer:\t\r\nBelegnummer_ubernehmen: nein\r\nBetrag als Zahl: 1234,50\r\nFormel: nein\r\n"
              "Soll:\t4200 Miete\r\nHaben:\t1200\r\nSoll Split: 0,00\r\nSollSplit:\t\r\nHaben Split: 0,00\r\n"
              "HabenSplit:\t\r\nist offener Posten: nein\r\nDokument:\t\r\nüberprüft: ja\r\n"
              "überprüft am: 10.03.2022\r\nangenommen: nein\r\nerfasst am: 10.03.2022\r\nKommentar:\t\r\n"
              "Kostenstelle:\t\r\nIsSelected: ja\r\nIsSelectedOld: ja\r\nIsEditable: ja\r\nisInserted: nein\r\n"
              "Info:\t\r\n");
    const CString rich = *source->GetData(COleDataObject::RichText);
    EXPECT_TRUE(rich.Contains("Daten\\par \\pard\\li568\\tx3408 {\\b Datum}:\\tab 31.01.2024\\par "));
    EXPECT_TRUE(rich.Contains("Buchung\\par \\pard\\li568\\tx3408 31.01.2024 1,00 \\par \\pard\\li0 \\par}")) << rich;
}

}  // namespace
