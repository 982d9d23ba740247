#include <gtest/gtest.h>

#include "Beispielprojekt.h"
#include "platform/CArchive.h"
#include "platform/Clock.h"
#include "resources/menus.h"
#include "rules/CEingeschrankter_Datumsbereich.h"
#include "rules/CKonto_ausschliesen.h"
#include "rules/COrdner_Regel_Buchungsgruppe.h"
#include "rules/CSoll__Habenkonto_ubernehmen.h"
#include "rules/Regeln.h"
#include "tree/Paste.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"

namespace {

using Ordner = COrdner_Regel_Buchungsgruppe;
using Datumsbereich = CEingeschrankter_Datumsbereich;
using Ubernahme = CSoll__Habenkonto_ubernehmen;
using Ausschluss = CKonto_ausschliesen;

const COleDateTime First(2024, 1, 1), Last(2024, 12, 31), Summer(2024, 7, 1);

// A group inside another, each with a folder of rules.
class Gruppenregeln : public testing::Test, protected Beispielprojekt {
protected:
    static Datumsbereich& Limit(Ordner& folder, const COleDateTime& from, const COleDateTime& to) {
        auto& rule = *InsertNew<Datumsbereich>(folder);
        rule.Min__Datum = from, rule.Max__Datum = to;
        return rule;
    }
    static Ubernahme& TakeOver(Ordner& folder, const CString& soll, const CString& haben) {
        auto& rule = *InsertNew<Ubernahme>(folder);
        rule.SetProperty("Soll", soll), rule.SetProperty("Haben", haben);
        return rule;
    }
    static Ausschluss& Exclude(Ordner& folder, const CString& konto) {
        auto& rule = *InsertNew<Ausschluss>(folder);
        rule.SetProperty("Konto", konto);
        return rule;
    }
    // Adds a booking with exactly these accounts, whatever a new one takes over.
    CBuchung& Booking(const CString& soll, const CString& haben, const COleDateTime& date = Summer) {
        auto& booking = AddBuchung(Inner, date, "10", {}, {});
        Change(booking, [&] { booking.SetKonto(Soll, soll), booking.SetKonto(Haben, haben); });
        return booking;
    }
    static CString Check(CBuchung& booking) {
        const auto answer = Ask<CttCheckRegelBuchungsgruppe>(booking, {{}, {&booking, {}}});
        EXPECT_EQ(answer.Ok, answer.Text.empty());
        return answer.Text;
    }
    static CString Accounts(const CBuchung& booking) {
        return booking.Konten[Soll].Ref.GetText() + "/" + booking.Konten[Haben].Ref.GetText();
    }

    CBuchungsgruppe& Outer = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    CBuchungsgruppe& Inner = *InsertNew<CBuchungsgruppe>(Outer);
    Ordner& OuterRules = *InsertNew<Ordner>(Outer);
    Ordner& Rules = *InsertNew<Ordner>(Inner);
};

void WriteTakeOver(CArchive& bytes, int version) {
    bytes << version;
    bytes.WriteNull();
    const CString soll = "1600 Kasse", haben = "1200-01 Bank";
    if (version == 1)
        bytes << haben << 8 << soll << 7;
    else
        bytes << soll << 7 << haben << 8 << 0 << 1 << 0;
    if (version == 3) bytes << CString("1600") << CString("1200-01");
}

}  // namespace

TEST(Gruppenregeldateien, RecordsOfTheTakeOver) {
    for (int version : {1, 2, 3}) {
        SCOPED_TRACE(version);
        CArchive bytes;
        WriteTakeOver(bytes, version);
        Ubernahme rule;
        FromRecordAndBack(rule, bytes.GetBytes(), version);
        CString fields = "[SollId]|[Soll]|[HabenId]|[Haben]";
        rule.ReplaceFields(fields);
        EXPECT_EQ(fields, "1600|1600 Kasse|1200-01|1200-01 Bank");
        EXPECT_EQ(rule.Konten[Soll].Id, 7);
        EXPECT_EQ(rule.Automatische_Ubernahme, version == 1);
        EXPECT_TRUE(rule.Fur_Uberprufung_verwenden);
        EXPECT_EQ(rule.untergeordnete_Konten_zulassen, version == 1);
    }
}

TEST(Gruppenregeldateien, RecordsOfTheFolder) {
    for (auto& [version, lists] : {std::pair<int, CString>(1, "T"), {2, "TD"}, {3, "DTX"}}) {
        SCOPED_TRACE(version);
        CArchive bytes;
        bytes << version;
        bytes.WriteNull();
        for (char list : lists) {
            bytes.WriteClass("CObArray", 0);
            bytes << uint16_t(1);
            if (list == 'T') {
                bytes.WriteClass("CSoll__Habenkonto_ubernehmen");
                WriteTakeOver(bytes, 3);
                continue;
            }
            bytes.WriteClass(list == 'D' ? "CEingeschrankter_Datumsbereich" : "CKonto_ausschliesen");
            bytes << 1;
            bytes.WriteNull();
            if (list == 'D')
                bytes << COleDateTime::Invalid() << Last;
            else
                bytes << CString("480 Miete") << 9 << 0 << CString("480");
        }
        Ordner folder;
        FromRecordAndBack(folder, bytes.GetBytes(), version);
        CString captions;
        ForEachTreeEntry(folder, [&](CTreeEntry& rule) { captions += rule.GetCaption() + ";"; });
        const CString dates = version > 1 ? R"(??.??.????-31.12.2024;)" : "";
        const CString excluded = version > 2 ? "Excluding account '480 Miete';" : "";
        EXPECT_EQ(captions, dates + "Apply debit/credit accont;" + excluded);
        for (auto& rule : folder.AusschlussRegeln) EXPECT_FALSE(rule.untergeordnete_Konten_ebenfalls_ausschliessen);
    }
}

TEST(Gruppenregeldateien, XmlKeepsOpenBoundsOpen) {
    const char* xml = R"(<O TypeOf="Ordner_Regel_Buchungsgruppe">)"
                      R"(<Eingeschrankter_Datumsbereich TypeOf="Eingeschrankter_Datumsbereich")"
                      R"( Min__Datum="" Max__Datum="Invalid DateTime"/>)"
                      R"(<Soll__Habenkonto_ubernehmen TypeOf="Soll__Habenkonto_ubernehmen" Automatische_Ubernahme="N">)"
                      R"(<HabenId>1200</HabenId><Haben>1200</Haben></Soll__Habenkonto_ubernehmen>)"
                      R"(<Konto_ausschliesen TypeOf="Konto_ausschliesen")"
                      R"( untergeordnete_Konten_ebenfalls_ausschliessen="N">)"
                      R"(<Konto>480</Konto><KontoId>480</KontoId></Konto_ausschliesen></O>)";
    Ordner folder;
    FromXml(folder, xml);
    EXPECT_EQ(folder.DatumsbereichRegeln[0].Min__Datum.GetStatus(), COleDateTime::null);
    EXPECT_EQ(folder.DatumsbereichRegeln[0].Max__Datum.GetStatus(), COleDateTime::invalid);
    EXPECT_EQ(ToXml(folder, "O"), xml);

    const ManualClock clock;
    Datumsbereich rule;
    EXPECT_EQ(rule.Min__Datum, COleDateTime(2022, 3, 10));
    EXPECT_EQ(rule.Max__Datum, COleDateTime(2022, 3, 10));
    FromXml(rule, R"(<R Min__Datum="soon"/>)");
    EXPECT_EQ(rule.Min__Datum, GetCurrentTime());
    EXPECT_EQ(rule.Max__Datum, GetCurrentTime());
}

TEST_F(Gruppenregeln, EachBrokenRuleAddsItsLineTheNearestGroupFirst) {
    Limit(OuterRules, First, Last);
    Exclude(OuterRules, "1000 Geld");
    const CString date = "Booking is outside the permissible date area: 01.01.2024 31.12.2024\n";
    const CString account = "Account '1000 Geld' is not permitted here. \n";
    EXPECT_EQ(Check(Booking("4210", "1710")), "");
    EXPECT_EQ(Check(Booking("4210", "1710", {2025, 1, 1})), date);
    EXPECT_EQ(Check(Booking("4210", "1200")), account);

    TakeOver(Rules, "1600", "1600");
    Inner.auswerten = false;
    auto& below = AddBuchung(Booking("", "", {2023, 12, 31}), Summer, "1", "4210", "1200");
    below.ubernehmen = true;
    EXPECT_EQ(Check(below), "Account '1600' expects\n" + date + account);
    EXPECT_EQ(Check(Book({2025, 1, 1}, "1", "4210", "1200")), "");
}

TEST_F(Gruppenregeln, DatesAreComparedByTheDay) {
    const COleDateTime open = COleDateTime::Invalid();
    struct Case {
        COleDateTime From, To, Date;
        bool Reported;
    };
    InsertNew<Datumsbereich>(Rules);
    EXPECT_EQ(Check(Booking("", "")), "");
    int line = 0;
    for (auto& [from, to, date, reported] : {Case{First, Last, First, false},
                                             {First, Last, Last + 0.5, false},
                                             {First + 0.5, Last, First, false},
                                             {First, Last, First - 1, true},
                                             {First, Last, open, false},
                                             {open, Last, First - 1, false},
                                             {open, Last, Last + 1, true},
                                             {First, COleDateTime::Null(), Last + 1, false}}) {
        auto& rule = Limit(Rules, from, to);
        EXPECT_EQ(!Check(Booking("", "", date)).empty(), reported) << line++;
        DeleteEntry(rule);
    }
}

TEST_F(Gruppenregeln, ExcludedAccounts) {
    AddKonto(GetKonten(), "1200-01", "Nebenbank");
    struct Case {
        const char *Excluded, *Soll, *Haben, *Split;
        bool WithThoseBelow, Alone;
    };
    for (auto& c : {Case{"1200 Bank", "4210", "1200", "", true, true},
                    {"1000 Geld", "1210", "8010", "", true, false},
                    {"1400", "4210", "1200", "1576", true, false},
                    {"1576", "4210", "", "1576 Vorsteuer", true, true},
                    {"1576", "", "", "1576", false, false},
                    {"1200-01 Nebenbank", "4210", "1200", "", false, false},
                    {"1200-01 Nebenbank", "4210", "1200-01", "", true, true},
                    {"", "4210", "", "", false, false},
                    {"Aufwand", "4210", "1200", "", true, false},
                    {"Aufwand", "1200", "8010", "", false, false},
                    {"7777", "7777", "1200", "", false, true}}) {
        SCOPED_TRACE(CString(c.Excluded) + ": " + c.Soll + "/" + c.Haben);
        auto& rule = Exclude(Rules, c.Excluded);
        auto& booking = Booking(c.Soll, c.Haben);
        booking.SetKonto(HabenSplit, c.Split);
        EXPECT_EQ(!Check(booking).empty(), c.WithThoseBelow);
        rule.untergeordnete_Konten_ebenfalls_ausschliessen = false;
        EXPECT_EQ(!Check(booking).empty(), c.Alone);
        DeleteEntry(rule);
    }
}

TEST_F(Gruppenregeln, ExpectedAccounts) {
    const char *one = "Account '1200' expects\n", *two = "Account '1000' or '1710' expects\n";
    struct Case {
        const char *RuleSoll, *RuleHaben, *Soll, *Haben, *WithThoseBelow, *Alone;
    };
    for (auto& c :
         {Case{"1200 Bank", "1200 Bank", "4210", "1200", "", ""},
          {"1200 Bank", "1200 Bank", "4210", "1600", one, one},
          {"1000", "1710", "1600", "8010", "", two},
          {"1000", "1710", "1710", "1000", two, two},
          {"1000", "1710", "4210", "7777", "", two},
          {"1000", "1710", "", "", "", ""},
          {"Aufwand", "Aufwand", "1200", "8010", "Account 'Aufwand' expects\n", "Account 'Aufwand' expects\n"},
          {"", "1200", "4210", "1600", one, ""},
          {"1200", "", "4210", "1600", one, ""},
          {"", "", "4210", "1600", "", ""}}) {
        SCOPED_TRACE(CString(c.RuleSoll) + "/" + c.RuleHaben + ": " + c.Soll + "/" + c.Haben);
        auto& rule = TakeOver(Rules, c.RuleSoll, c.RuleHaben);
        auto& booking = Booking(c.Soll, c.Haben);
        EXPECT_EQ(Check(booking), c.WithThoseBelow);
        rule.untergeordnete_Konten_zulassen = false;
        EXPECT_EQ(Check(booking), c.Alone);
        rule.Fur_Uberprufung_verwenden = false;
        EXPECT_EQ(Check(booking), "");
        DeleteEntry(rule);
    }
}

TEST_F(Gruppenregeln, TheNumberFollowsTheAccount) {
    auto& rule = Exclude(Rules, "1200 Bank");
    auto& booking = Booking("4210", "1200");
    auto& bank = Konto("1200");
    ChangeEntry(bank, [&] { bank.ID = "1300"; });
    EXPECT_EQ(Check(booking), "Account '1300 Bank' is not permitted here. \n");
    EXPECT_TRUE(rule.SetProperty("KontoId", "1"));
    EXPECT_EQ(rule.GetProperty("Key KontoId"), "1300");
    EXPECT_TRUE(ToXml(rule, "R").Contains("<KontoId>1300</KontoId>"));
    EXPECT_EQ(*rule.CreateDataSource()->GetData(COleDataObject::PlainText),
              "Konto:\t1300 Bank\r\nuntergeordnete Konten ebenfalls ausschliessen: ja\r\nKontoId:\t1300\r\n");
}

TEST_F(Gruppenregeln, TheMissingAccountIsFilledButNotAgainstItself) {
    auto& near = TakeOver(Rules, "", "1200 Bank");
    auto& far = TakeOver(OuterRules, "1600 Kasse", "1600 Kasse");
    struct Case {
        const char *Soll, *Haben, *Filled;
    };
    for (auto& [soll, haben, filled] : {Case{"4210", "", "4210/1200 Bank"},
                                        {"", "8010", "1600 Kasse/8010"},
                                        {"1200", "", "1200/1600 Kasse"},
                                        {"", "1600", "/1600"},
                                        {"4210", "1710", "4210/1710"},
                                        {"", "", "/"}}) {
        near.Automatische_Ubernahme = far.Automatische_Ubernahme = true;
        EXPECT_EQ(Accounts(AddBuchung(Inner, Summer, "1", soll, haben)), filled);

        near.Automatische_Ubernahme = far.Automatische_Ubernahme = false;
        auto& booking = AddBuchung(Inner, Summer, "1", soll, haben);
        const CString entered = CString(soll) + "/" + haben;
        EXPECT_EQ(Accounts(booking), entered);
        Document.SetModifiedFlag(false);
        Ask<CttRegelanwendenBuchungsgruppe>(booking, {{}, {&booking}});
        EXPECT_EQ(Accounts(booking), filled);
        EXPECT_EQ(Document.IsModified(), entered != filled);
        EXPECT_TRUE(booking.IstNeu);
    }
    auto& booking = AddBuchung(Inner, Summer, "1", "4210", "");
    near.Automatische_Ubernahme = true;
    for (const char* account : {"4210", ""}) {
        CBuchung before;
        before.Konten[Soll].Ref.SetText(account);
        booking.ApplyRegeln(&before);
        EXPECT_EQ(Accounts(booking), *account ? "4210/" : "4210/1200 Bank") << "once it names an account";
    }
}

TEST_F(Gruppenregeln, BookingsBelowAndThoseMadeInBulkTakeOverAndCount) {
    TakeOver(Rules, "", "1790");
    auto& original = Book(Summer, "1", "4210", "");
    AddBuchung(AddBuchung(original, Summer, "0", "", ""), Summer, "10", "4240", "");
    EXPECT_EQ(Salden(Konto("1790")), "0, 0, 0");
    std::vector<std::unique_ptr<CTreeEntry>> copies;
    for (int i = 0; i < 3; ++i) copies.push_back(original.CloneForPaste());
    InsertChildren(Inner, *Inner.GetType().GetListFor(CBuchung::Type), std::move(copies), {Insertion::Copy});
    EXPECT_EQ(Salden(Konto("1790")), "0, 0, 33");
}

TEST_F(Gruppenregeln, AFixedGroupTakesFoldersWhichDoNotNest) {
    Outer.fixiert = true;
    EXPECT_TRUE(Inner.OnCommand(Cmd::GroupNewRuleFolder));
    auto& folder = *Inner.Ordner_Regel_Buchungsgruppe.First();
    for (int command : {Cmd::GroupRulesNewExcludeAccount, Cmd::GroupRulesNewDateRange, Cmd::GroupRulesNewTakeAccounts})
        EXPECT_TRUE(folder.OnCommand(command));
    ASSERT_EQ(folder.AusschlussRegeln.GetCount(), 1u);

    auto copy = PasteData(folder, *folder.CreateDataSource());
    ASSERT_EQ(Inner.Ordner_Regel_Buchungsgruppe.IndexOf(*copy), 1);
    EXPECT_EQ(Inner.Ordner_Regel_Buchungsgruppe[1].DatumsbereichRegeln.GetCount(), 1u);
    EXPECT_TRUE(DropEntry(OuterRules, folder.UbernahmeRegeln[0], false));
    EXPECT_EQ(OuterRules.UbernahmeRegeln.GetCount(), 1u);
}
