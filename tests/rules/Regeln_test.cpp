// The rules of a booking's accounts: what they fill in, and what they report.
#include "rules/Regeln.h"

#include <gtest/gtest.h>

#include "Beispielprojekt.h"
#include "bookings/Messages.h"
#include "platform/UserInterface.h"
#include "resources/pictures.h"
#include "rules/Kontoregeln.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Options.h"

namespace {

class Kontoregeln : public testing::Test, protected Beispielprojekt, TreeView {
protected:
    Kontoregeln() { Document.AddView(*this); }
    void OnUpdate(const Hint& hint) override { Hints.push_back(hint.What); }

    CBuchung& Add(const CString& soll, const CString& haben, const Splitkonto& sollSplit = {},
                  const Splitkonto& habenSplit = {}, CTreeEntry* parent = nullptr) {
        auto& b = AddBuchung(parent ? *parent : Gruppe, {2024, 5, 1}, "119", soll, haben);
        Change(b, [&] {
            b.SetKonto(SollSplit, sollSplit.Konto), b.SetKonto(HabenSplit, habenSplit.Konto);
            b.Split = {sollSplit.Prozent, habenSplit.Prozent};
        });
        return b;
    }
    // "debit/credit/debit split %/credit split %", then the names of its re-postings.
    static CString Show(const CBuchung& b) {
        CString text = b.Konten[Soll].Ref.GetText() + "/" + b.Konten[Haben].Ref.GetText();
        for (auto side : {Soll, Haben})
            text += "/" + b.Konten[GetSplit(side)].Ref.GetText() + " " + DoubleStr({}, 0, b.Split[side]);
        for (auto& below : b.AbhaengigeBuchungen) text += " " + below.GetCaption();
        return text;
    }
    static CString Applied(CBuchung& b) { return b.ApplyRegeln(), Show(b); }
    CString Checked(CBuchung& b) { return Pane.Rows.clear(), b.CheckEntry(), Pane.GetCodes(); }

    ScriptedUser User;
    Messages Pane;
    ScopedValue<COptions> Options{g_Options, COptions()};
    std::vector<Hint::Code> Hints;
    CBuchungsgruppe& Gruppe = *InsertNew<CBuchungsgruppe>(GetBuchungen());
};

}  // namespace

TEST_F(Kontoregeln, FillOnlyWhatIsEmpty) {
    AddKontoregel(Konto("4210"), Soll, "1200", {"1576", 19}, {"1776", 7});
    AddKontoregel(Konto("8110"), Haben, "1600", {" "}, {"", 5});  // a blank names no account
    struct Case {
        const char *Soll, *Haben;
        Splitkonto SollSplit, HabenSplit;
        const char* Result;
    };
    for (auto& c : {
             Case{"4210", "", {}, {}, "4210/1200/1576 19/1776 7"},
             Case{"4210", " ", {"1420", 3}, {"", 30}, "4210/ /1420 3/1776 7"},
             // Percentages come with the accounts, also with empty ones.
             Case{"", "8110", {"", 16}, {}, "1600/8110/ 0/ 5"},
             Case{"1200", "8110", {}, {"1776", 0}, "1200/8110/ 0/1776 0"},
             // A rule for the other side of the booking does nothing.
             Case{"", "4210", {}, {}, "/4210/ 0/ 0"},
             Case{"8110", "", {"", 16}, {}, "8110// 16/ 0"},
         })
        EXPECT_EQ(Applied(Add(c.Soll, c.Haben, c.SollSplit, c.HabenSplit)), c.Result);
}

TEST_F(Kontoregeln, TheFirstFillerWinsButTheLastSplitRule) {
    AddKontoregel(Konto("4200"), Soll, "1600", {"1420", 3});
    AddKontoregel(Konto("4210"), Soll, "1200");
    AddKontoregel(Konto("4210"), Soll, "1210", {"1576", 16});
    // These rules are reached only through accounts that another rule has filled in.
    AddKontoregel(Konto("1200"), Haben, "9100", {}, {"1776", 1});
    AddSplitregel(Konto("1576"), 7);
    AddSplitregel(Konto("1400"), 19);
    AddSplitregel(Konto("1776"), 5);

    auto& booking = Add("4210", "");
    EXPECT_EQ(Applied(booking), "4210/1200/1576 19/1776 5");
    EXPECT_EQ(Salden(Konto("1200")), "0, 1240, 563.33");
    EXPECT_EQ(Applied(Add("4240", "")), "4240/1600/1420 19/ 0");

    // While the rules are applied, the percentage is 7 for a moment, but no change is left of that.
    Document.SetModifiedFlag(false);
    Hints.clear();
    WendeRegelnAn(Gruppe);
    EXPECT_FALSE(Document.IsModified());
    EXPECT_TRUE(Hints.empty());
}

TEST_F(Kontoregeln, RePostingsAreCopiedOnceAndInReverseOrder) {
    auto& rule = AddKontoregel(Konto("4210"), Soll, "1200");
    for (auto name : {"A", "B", "C"}) AddMuster(rule, name);
    AddMuster(AddKontoregel(Konto("1200"), Haben, "4210"), "D");

    auto& booking = Add("4210", "1200");
    Document.SetModifiedFlag(false);
    for (int run = 0; run < 2; ++run) EXPECT_EQ(Applied(booking), "4210/1200/ 0/ 0 C B A");
    EXPECT_TRUE(Document.IsModified());
    for (auto& copy : booking.AbhaengigeBuchungen) EXPECT_EQ(Document.FindEntryById(copy.GetId()), &copy);
    EXPECT_EQ(Applied(Add("4240", "1200")), "4240/1200/ 0/ 0 D");
}

TEST_F(Kontoregeln, AreAppliedBelowAnEntryWithOneRefreshButNotToWhatIsLockedOrNotEvaluated) {
    AddMuster(AddKontoregel(Konto("4210"), Soll, "1200"), "A");
    const CString untouched = "4210// 0/ 0", filled = "4210/1200/ 0/ 0 A";
    auto &accepted = Add("4210", ""), &below = Add("4210", "", {}, {}, &accepted), &ofOldBatch = Add("4210", "");
    auto &last = Add("4210", ""), &outsideFilter = Add("4210", "");
    auto& draft = *InsertNew<CBuchungsgruppe>(Gruppe);
    auto &inDraft = Add("4210", "", {}, {}, &draft), &elsewhere = Add("4210", "", {}, {}, &GetBuchungen());
    accepted.angenommen = true, ofOldBatch.Buchungsstapel = 77, draft.auswerten = false;
    outsideFilter.IstImFilter = outsideFilter.IstAenderbar = outsideFilter.IstNeu = false;
    outsideFilter.SetNewEntry(false);

    User.Patience = 2;  // the booking below another is no step of its own
    WendeRegelnAn(Gruppe);
    EXPECT_EQ(Show(below), filled);
    EXPECT_EQ(Show(last), untouched) << "cancelled before its turn";

    User.Patience = 1000;
    Hints.clear();
    WendeRegelnAn(Gruppe);
    EXPECT_EQ(Show(last), filled);
    for (auto booking : {&accepted, &ofOldBatch, &outsideFilter, &inDraft, &elsewhere})
        EXPECT_EQ(Show(*booking), untouched);
    EXPECT_EQ(Hints, std::vector{Hint::Rebuild});
    EXPECT_EQ(std::pair(User.Steps, User.Range), std::pair(4, 4));
}

TEST_F(Kontoregeln, DebitAndCreditRulesReportOtherAccountsOnlyOnTheirOwnAccount) {
    AddKontoregel(Konto("4210"), Soll, "1200 Bank", {"1576", 19});
    AddKontoregel(Konto("8110"), Haben, "", {}, {"1776", 19});
    AddKontoregel(Konto("4900"), Soll, "1200");
    // A new rule reports nothing before it names an account.
    AddKontoregel(Konto("4210"), Soll, "");
    struct Case {
        const char *Soll, *Haben;
        Splitkonto SollSplit, HabenSplit;
        const char* Codes;
    };
    for (auto& c : {
             Case{"4210", "1200", {"1576 Vorsteuer", 7}, {}, ""},
             Case{"4210", "1600", {"1576", 19}, {}, "38"},
             Case{"4210", "1200", {}, {}, "38"},
             Case{"4210", "1200", {"1576", 19}, {"1776", 19}, "38"},
             Case{"1600", "8110", {}, {"1776", 7}, ""},
             Case{"4210", "8110", {"1576", 19}, {}, "38 39"},
             Case{"8110", "4210", {}, {}, ""},
             Case{"4910", "1600", {}, {}, ""},
         }) {
        auto& booking = Add(c.Soll, c.Haben, c.SollSplit, c.HabenSplit);
        EXPECT_EQ(Checked(booking), c.Codes) << Show(booking);
        EXPECT_EQ(booking.GetImage(), Img::Buchung::Plain);
    }
}

TEST_F(Kontoregeln, EverySplitRuleOnTheWayAddsItsLineButMakesNoFault) {
    AddSplitregel(Konto("1576"), 16);
    AddSplitregel(Konto("1400"), 19);
    AddSplitregel(Konto("1776"), 7);
    AddSplitregel(Konto("1776"), 0);
    auto& booking = Add("4210", "1200", {"1576", 19.0000001}, {"1776", 5});
    EXPECT_EQ(Checked(booking), "41");
    EXPECT_FALSE(booking.IsFehlerhaft());
    booking.PrepareDisplay();
    EXPECT_EQ(booking.Info,
              "Rule for debit/credit account not observed\nSplit-percentage must be 16,00%! \n"
              "Split-percentage must be 19,00%! \nSplit-percentage must be 7,00%! \n");
    booking.IstImFilter = false;
    EXPECT_EQ(booking.GetImage(), Img::Buchung::BreaksRule);

    auto& sound = Add("4210", "1200", {"1420", 19}, {"1776", 7});
    EXPECT_EQ(Checked(sound), "");
    sound.PrepareDisplay();
    EXPECT_EQ(sound.Info, "");
}

TEST_F(Kontoregeln, ChecksOnlyReportAndTheOptionMendsWhatTheUserHasChanged) {
    AddSplitregel(Konto("1576"), 19);
    auto add = [&](CTreeEntry* parent = nullptr) -> auto& { return Add("4210", "1200", {"1576", 7}, {}, parent); };
    auto &booking = add(), &below = add(&booking), &accepted = add();
    accepted.angenommen = true;
    const CBuchung empty;
    Document.SetModifiedFlag(false);
    Hints.clear();
    for (bool on : {false, true}) {
        g_Options.Regeln_automatisch_anwenden = on;
        EXPECT_EQ(Checked(booking), "41");
        Document.CheckEntries();
        booking.OnFormCommitted(nullptr);
        accepted.OnFormCommitted(&empty);
    }
    EXPECT_TRUE(Hints.empty() && !Document.IsModified());
    EXPECT_EQ(accepted.Split[Soll], 7);

    // A booking that is copied or reversed keeps its split as it was.
    auto& copy =
        static_cast<CBuchung&>(*InsertChild(*accepted.GetParent(), accepted.CloneForPaste(), {Insertion::Copy}));
    Edit(copy, [&] { copy.Buchungstext = "A"; });
    EXPECT_EQ(copy.Split[Soll], 7);
    copy.Stornieren();
    Edit(copy, [&] { copy.Buchungstext = "B"; });
    EXPECT_EQ(copy.Split[Haben], 7);

    Edit(booking, [&] { booking.SetKonto(SollSplit, "1571"); });
    Edit(booking, [&] { booking.SetKonto(SollSplit, "1576"); });
    EXPECT_EQ(booking.Split[Soll], 19);
    EXPECT_EQ(below.Split[Soll], 7);
    EXPECT_EQ(Checked(booking), "");
    // Bookings from a template come together, so the rules fill in those below as well.
    booking.KommtAusMuster = true;
    booking.OnFormCommitted(nullptr);
    EXPECT_EQ(below.Split[Soll], 19);
}

TEST_F(Kontoregeln, HaveTheirSayOnceForEachAccount) {
    for (auto cost : {"4210", "4240"}) AddKontoregel(Konto(cost), Soll, "1200", {"1576", 19});
    const CString plain = "4210/1200/ 0/ 0", taxed = "4210/1200/1576 19/ 0", paidInCash = "4210/1600/ 0/ 0";
    auto clear = [](CBuchung& b) { b.SetKonto(SollSplit, ""), b.Split[Soll] = 0; };
    // The option was off when this booking was entered.
    auto& entered = Add("4210", "1200");
    g_Options.Regeln_automatisch_anwenden = true;
    Edit(entered, [&] { entered.Buchungstext = "A"; });
    EXPECT_EQ(Show(entered), plain);
    Edit(entered, [&] { entered.SetKonto(Haben, "1600"); });
    EXPECT_EQ(Show(entered), paidInCash);
    Edit(entered, [&] { entered.SetKonto(Soll, "4240"); });
    EXPECT_EQ(Show(entered), "4240/1600/1576 19/ 0");

    // Tax that the user takes out stays out, whether a rule or the template had brought it.
    for (bool byRule : {true, false}) {
        auto& made = Add("4210", "1200", byRule ? Splitkonto() : Splitkonto{"1576", 19});
        made.KommtAusMuster = true;
        if (byRule) made.OnFormCommitted(nullptr);
        EXPECT_EQ(Show(made), taxed);
        Edit(made, [&] { clear(made); });
        EXPECT_EQ(Show(made), plain);
        Edit(made, [&] { made.SetKonto(Haben, "1600"); });
        EXPECT_EQ(Show(made), paidInCash);
    }

    // Here the amount is entered last, after a look at another booking.
    auto& late = Add("", "1200");
    late.Betrag_als_Zahl = 0;
    Edit(late, [&] { late.SetKonto(Soll, "4210"); });
    EXPECT_EQ(Show(late), plain);
    Edit(late, [&] { late.Betrag_als_Zahl = 100; });
    EXPECT_EQ(Show(late), taxed);
    auto& cleared = Add("4210", "1200", {"1576", 19});
    cleared.Betrag_als_Zahl = 0;
    Edit(cleared, [&] { clear(cleared); });
    Edit(cleared, [&] { cleared.Betrag_als_Zahl = 100; });
    EXPECT_EQ(Show(cleared), plain);
}
