// The reports that list bookings: the account journal and the open items.
#include <gtest/gtest.h>

#include "Beispielprojekt.h"
#include "output/CBericht.h"
#include "platform/UserInterface.h"
#include "project/CNeues_Projekt.h"
#include "reports/CBericht_offene_Posten.h"
#include "reports/CKonto_Journal.h"
#include "reports/COrdner_Bericht.h"
#include "tree/Paste.h"
#include "tree/Session.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"
#include "util/Guards.h"

using namespace std::string_literals;

namespace {

using Lines = std::vector<std::string>;

// The last table of the report, with "|" between the cells and without the empty ones at the end.
template <class Report>
Lines GetRows(Report& report) {
    const auto bericht = report.Vorschauen[0].GetBericht();
    const CB_Tabelle* table = nullptr;
    for (auto& eintrag : bericht->GetEintraege())
        if (auto found = dynamic_cast<const CB_Tabelle*>(eintrag.get())) table = found;
    Lines rows;
    for (int row = 0; table && row < table->GetRowCount(); ++row) {
        CString line;
        for (int column = 0; column < table->GetColumnCount(); ++column)
            line.append(table->GetCellPlain(column, row)).append("|");
        rows.push_back(line.substr(0, line.find_last_not_of('|') + 1));
    }
    return rows;
}

template <class Report>
CString GetText(Report& report) {
    return JoinReportLines(*report.Vorschauen[0].GetBericht(), "\n");
}

class Journale : public testing::Test, protected Beispielprojekt {
protected:
    Journale() { SetDatumsbereich({2024, 6, 1}, {2024, 6, 30}); }

    CBuchung& Add(int day, const CString& amount, const CString& soll, const CString& haben, const CString& text) {
        auto& booking = Book({2024, 6, day}, amount, soll, haben);
        Change(booking, [&] { booking.Buchungstext = text, booking.Belegnummer = "B" + std::to_string(day); });
        return booking;
    }
    static CBuchung& Split(CBuchung& booking, Kontorolle side, const CString& konto) {
        Change(booking, [&] { booking.Split[side] = 19, booking.SetKonto(GetSplit(side), konto); });
        return booking;
    }
    // The rows of the journal with these flags set, for one account if it is given.
    Lines GetJournal(const CString& konto, std::initializer_list<const char*> flags = {}) {
        Change(Journal, [&] {
            Journal.nur_fur_Konto = !konto.empty(), Journal.SetProperty("Konto", konto);
            for (auto flag : flags) EXPECT_TRUE(Journal.SetProperty(flag, "ja"));
        });
        return GetRows(Journal);
    }

    ScriptedUser User;
    COrdner_Bericht& Ordner = *InsertNew<COrdner_Bericht>(Projekt);
    CKonto_Journal& Journal = *InsertNew<CKonto_Journal>(Ordner);
    CBericht_offene_Posten& Posten = *InsertNew<CBericht_offene_Posten>(Ordner);
    const std::string Heads = "Date|No.|Text|Debit|Credit|Balance|Debit account|Credit account";
};

TEST_F(Journale, OneAccountInBothLayouts) {
    Add(2, "1500", "1200", "8010", "{Fest}\t\"A\"");
    Add(1, "30", "1600", "1200", "Abhebung");
    EXPECT_EQ(
        GetJournal("1000"),
        (Lines{Heads, "01.06.2024|B1|Abhebung|30,00||30,00|1600|1200", "01.06.2024|B1|Abhebung||30,00|0,00|1600|1200",
               "02.06.2024|B2|{Fest} 'A'|1.500,00||1.500,00|1200|8010", "||Summe|1.530,00|30,00|1.500,00"}));
    EXPECT_EQ(GetJournal("1600", {"Anfangs-/Endbestand anzeigen", "Negativ"}),
              (Lines{Heads, "01.06.2024||Beginning inventory|||141,00", "",
                     "01.06.2024|B1|Abhebung|30,00||171,00|1600|1200", "", "30.06.2024||Final inventory|||171,00"}));
    EXPECT_EQ(GetJournal("1200", {"Soll und Haben nicht anzeigen"}),
              (Lines{"Date|No.|Text|Amount|Balance", "01.06.2024||Beginning inventory||-790,00",
                     "01.06.2024|B1|Abhebung|30,00|-760,00", "02.06.2024|B2|{Fest} 'A'|-1.500,00|-2.260,00"}));
    Change(Journal, [&] { Journal.Anfangs__Endbestand_anzeigen = Journal.Negativ = false; });
    EXPECT_EQ(GetRows(Journal)[1], "01.06.2024|B1|Abhebung|-30,00|760,00") << "from the old balance all the same";
}

TEST_F(Journale, EverySideOnTheAccountHasOneRow) {
    Split(Add(1, "119", "1410", "8110", "Fest"), Haben, "1776");
    auto& above = Add(2, "0", "", "", "Oben");
    auto& below = AddBuchung(above, {2024, 6, 3}, "119", "4210", "8110");
    AddUmbuchung(below, 19, "8110", "1776"), AddUmbuchung(below, 19, "1576", "4210");
    EXPECT_EQ(GetJournal("Bestand"),
              (Lines{Heads, "01.06.2024|B1|Fest|119,00||119,00|1410|8110", "01.06.2024|B1|Fest||19,00|100,00|1410|1776",
                     "03.06.2024|B2|Steuer(Oben)||19,00|81,00|8110|1776",
                     "03.06.2024|B2|Steuer(Oben)|19,00||100,00|1576|4210", "||Summe|138,00|38,00|100,00"}));
}

TEST_F(Journale, WholeProjectWithSummariesAndParts) {
    Add(1, "10", "4910", "1600", "Porto"), Add(2, "20", "", "1600", "Nur Haben");
    Split(Add(3, "119", "4930", "1600", "Papier"), Soll, "1576");
    Split(Add(4, "238", "1600", "8120", "Saft"), Haben, "1776");
    AddUmbuchung(Add(5, "119", "1200", "8110", "Fest"), 19, "8110", "1776");
    EXPECT_EQ(GetJournal("", {"Anfangs-/Endbestand anzeigen", "Soll und Haben nicht anzeigen", "Negativ"}),
              (Lines{Heads, "01.06.2024|B1|Porto|10,00|||4910|1600", "02.06.2024|B2|Nur Haben||20,00|||1600",
                     "03.06.2024|B3|Papier|||119,00", "03.06.2024|B3|Papier|100,00|||4930|1600",
                     "03.06.2024|B3|Papier|19,00|||1576|1600", "04.06.2024|B4|Saft|||238,00",
                     "04.06.2024|B4|Saft||200,00||1600|8120", "04.06.2024|B4|Saft||38,00||1600|1776",
                     "05.06.2024|B5|Fest|119,00|||1200|8110", "05.06.2024|B5|Steuer(Fest)|19,00|||8110|1776",
                     "05.06.2024|B5|Steuer(Fest)||19,00||8110|1776"}));
}

TEST_F(Journale, ValuesAndStateStandUnderTheirHeadings) {
    auto& booking = Add(1, "5", "4240", "1790", "Strom");
    Change(booking, [&] { booking.Klassifizierungen = {{"Kostenstelle", "Halle"}}, booking.uberpruft = true; });
    Change(Journal, [&] { Journal.maximale_Zeichenanzahl_Kostenstelle = 4; });
    EXPECT_EQ(GetJournal("", {"Kostenstelle ausgeben", "Status ausgeben"}),
              (Lines{Heads + "|Bereich|Kostenstelle|State", "01.06.2024|B1|Strom|5,00|||4240|1790||Hal…|T"}));
    EXPECT_EQ(
        GetJournal("4240", {"Soll und Haben nicht anzeigen"}),
        (Lines{"Date|No.|Text|Amount|Balance|Bereich|Kostenstelle|State", "01.06.2024|B1|Strom|5,00|5,00||Hal…|T"}));
}

TEST_F(Journale, AmountsThatCantBeReadAreLeftOutAndCounted) {
    Add(1, "1/0", "4240", "1790", "Unlesbar");
    Book({2024, 5, 1}, "1/0", "4240", "1790"), Book({2024, 5, 1}, "1/0", "4210", "1790");
    EXPECT_EQ(GetJournal("4240"), (Lines{Heads, "01.06.2024|B1|Unlesbar|||0,00|4240|1790", "||Summe|0,00|0,00|0,00"}));
    EXPECT_TRUE(GetText(Journal).Contains("1 booking is left out"));
    GetJournal("4240", {"Anfangs-/Endbestand anzeigen"});
    EXPECT_TRUE(GetText(Journal).Contains("2 bookings are left out")) << "one is missing in the opening balance";
}

TEST_F(Journale, WhatIsMissingIsToldOnceForEachSelection) {
    auto& preview = Journal.Vorschauen[0];
    GetJournal("Keines");
    preview.OnSelected(), preview.OnSelected();
    EXPECT_TRUE(GetText(Journal).Contains("No account specified"));
    preview.OnDeselected();

    ChangeEntry(Projekt, [&] { Projekt.Datumsbereich = false; });
    GetJournal("1200");
    preview.OnSelected(), preview.OnDeselected();
    EXPECT_EQ(GetJournal("1200", {"Anfangs-/Endbestand anzeigen"}), Lines());
    preview.OnSelected();
    EXPECT_EQ(User.Said, (std::vector<CString>{"No account specified",
                                               "Please select a date area in the topmost project tree entry. "}));
}

TEST_F(Journale, OpenItemsFollowTheBooks) {
    auto open = [&](CBuchung & b) -> auto& {
        return Change(b, [&] { b.ist_offener_Posten = true; }), b;
    };
    AddKonto(GetKonten(), "1200-01", "Zweitkonto");
    Change(Posten, [&] { Posten.OPklassifizierungpArray = {{"Bereich", true, 4}, {"Kostenstelle", false, 40}}; });
    auto& late = open(Add(9, "1500", "1200-01", "  Fremd Konto", "Spät"));
    Change(late, [&] { late.Klassifizierungen = {{"Bereich", "Jugend"}}; });
    auto& early = open(Add(1, "0.5", "", "", "Ohne Konten"));
    Add(2, "7", "1410", "8010", "Bezahlt");
    open(Book({2024, 7, 1}, "7", "1410", "8010"));
    const std::string heads = "Date|No.|Text|Debit|Debit account|Credit account|",
                      row = "09.06.2024|B9|Spät|1.500,00|1200-01|Fremd|Jug…";
    EXPECT_EQ(GetRows(Posten), (Lines{heads + "Ber…", "01.06.2024|B1|Ohne Konten|0,50", row, "||Summe|1.500,50"}));

    auto& folder = Projekt.Ordner_Klassifizierung[0];
    ChangeEntry(folder, [&] { folder.Bezeichnung = "Sparte"; });
    Change(early, [&] { early.ist_offener_Posten = false; });
    open(Add(20, "1/0", "1410", "8010", "Unlesbar"));
    EXPECT_EQ(GetRows(Posten), (Lines{heads + "Spa…", row, "20.06.2024|B20|Unlesbar||1410|8010", "||Summe|1.500,00"}));
    EXPECT_TRUE(GetText(Posten).Contains("1 booking is left out"));
}

TEST_F(Journale, OpenItemsSayWhatLiesBeforeTheDateRange) {
    auto book = [&](int year, const CString& amount) {
        auto& booking = Book({year, 12, 1}, amount, "1410", "8010");
        Change(booking, [&] { booking.ist_offener_Posten = true; });
    };
    book(2024, "7");
    EXPECT_FALSE(GetText(Posten).Contains("before")) << "it comes later";
    book(2023, "100");
    EXPECT_TRUE(
        GetText(Posten).Contains("1 open item lies before the date range and is not listed here. Its sum: 100,00"));
    book(2022, "50,5");
    EXPECT_TRUE(
        GetText(Posten).Contains("2 open items lie before the date range and are not listed here. Their sum: 150,50"));
    EXPECT_EQ(GetRows(Posten).back(), "||Summe|0,00");
    ChangeEntry(Projekt, [&] { Projekt.Datumsbereich = false; });
    EXPECT_FALSE(GetText(Posten).Contains("before"));
}

TEST_F(Journale, WithoutANameItsAccountHeadsIt) {
    GetJournal("1200");
    EXPECT_TRUE(GetText(Journal).starts_with("1200 Bank\n=========\n")) << GetText(Journal);
    Change(Journal, [&] { Journal.Bezeichnung = "Bankbuch"; });
    EXPECT_TRUE(GetText(Journal).starts_with("Bankbuch\n"));
}

TEST_F(Journale, OpenItemsTakeNoPasteAndNoDrop) {
    auto& other = *InsertNew<CBericht_offene_Posten>(Ordner);
    EXPECT_FALSE(PasteData(Posten, *other.CreateDataSource()));
    EXPECT_FALSE(CanDropEntry(Posten, other));
    EXPECT_TRUE(PasteData(Ordner, *other.CreateDataSource()));
}

std::string Int(int value) { return {static_cast<char>(value), 0, 0, 0}; }
const std::string NoNote = "\0\0"s;

TEST(JournalRecords, OfEveryVersion) {
    const ScopedValue keep(g_Session.g_bNoUpdate, true);
    const auto on = Int(1), off = Int(0), length = Int(7);
    const std::string klassen = R"( Kostenstelle_ausgeben="Y" maximale_Zeichenanzahl_Kostenstelle="7")",
                      bestand = R"( Anfangs__Endbestand_anzeigen="Y")";
    const std::pair<std::string, std::string> versions[] = {
        {"", ""},
        {on, R"( Kostenstelle_ausgeben="Y")"},
        {on + length, klassen},
        {off + Int(10) + on, R"( Status_ausgeben="Y")"},
        {on + off + Int(10) + off, bestand},
        {on + off + on + on + length + off, bestand + R"( Negativ="Y")" + klassen},
    };
    for (int version = 0; auto& [rest, attributes] : versions) {
        const auto bytes = Int(++version) + NoNote + "\1J" + on + "\0041200" + Int(5) + rest;
        CKonto_Journal journal;
        FromRecord(journal, bytes);
        EXPECT_EQ(ToXml(journal, "J"), R"(<J TypeOf="Konto_Journal" nur_fur_Konto="Y")" + attributes +
                                           "><Bezeichnung>J</Bezeichnung><Konto>1200</Konto></J>");
        EXPECT_EQ(ToRecord(journal), bytes);
        EXPECT_EQ(journal.Vorschauen.GetCount(), 1);
    }
}

TEST(OpenItemsRecords, HoldTheColumnsOnlyWhileOneIsShown) {
    CBericht_offene_Posten report;
    report.OPklassifizierungpArray = {{"Ort", false, 40}};
    const auto plain = NoNote + Int(0) + Int(10);
    EXPECT_EQ(ToRecord(report), Int(2) + plain);
    EXPECT_EQ(ToXml(report, "P"), R"(<P TypeOf="Bericht_offene_Posten"/>)");

    report.OPklassifizierungpArray[0].ausgeben = true;
    EXPECT_EQ(ToRecord(report),
              Int(3) + plain + "\1\0\xff\xff\1\0\x12\0COPklassifizierung"s + Int(1) + "\3Ort" + Int(1) + Int(40));
    EXPECT_EQ(ToXml(report, "P"),
              R"(<P TypeOf="Bericht_offene_Posten"><OPklassifizierung TypeOf="OPklassifizierung" ausgeben="Y" )"
              R"(maximale_Zeichenanzahl="40"><Klassifizierung>Ort</Klassifizierung></OPklassifizierung></P>)");

    const ScopedValue keep(g_Session.g_bNoUpdate, true);
    for (auto& old : {Int(1) + NoNote, Int(2) + plain}) {
        FromRecord(report, old);
        report.OPklassifizierungpArray = {{"Ort", true, 40}};
        EXPECT_EQ(ToRecord(report), old);
    }
}

TEST(JournalsOfTheExample, ShowItsFigures) {
    CTreeDocument document;
    ASSERT_TRUE(document.ReadAsTemplate(CNeues_Projekt().GetDatei()));
    auto& project = document.GetRoot<CProjekt>();
    auto& folder = project.Ordner_Bericht[0];
    auto& cash = folder.KontoJournale[0];
    EXPECT_TRUE(GetRows(cash).back().ends_with("|377,00"));
    EXPECT_EQ(cash.Vorschauen[0].GetBericht()->HeaderLeft, "Cash book  Sports club of a small town");
    EXPECT_EQ(folder.BerichteOffenePosten[0].Vorschauen[0].GetBericht()->HeaderLeft, "Sports club of a small town");
    EXPECT_GT(GetRows(folder.KontoJournale[1]).size(), 47u);
    EXPECT_EQ(GetRows(folder.BerichteOffenePosten[0]).back(), "||Summe|476,00");

    ChangeEntry(project, [&] { project.Datumsbereich = true, project.min__Datum = COleDateTime(2026, 5, 1); });
    ChangeEntry(cash, [&] { cash.Anfangs__Endbestand_anzeigen = true; });
    EXPECT_EQ(GetRows(cash)[1], "01.05.2026||Beginning inventory||326,80");
}

}  // namespace
