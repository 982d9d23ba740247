#include "reports/CBericht_.h"

#include <gtest/gtest.h>

#include <regex>
#include <variant>

#include "Beispielprojekt.h"
#include "output/CBericht.h"
#include "output/CBericht_Vorschau.h"
#include "output/TestPrinter.h"
#include "platform/CArchive.h"
#include "project/CNeues_Projekt.h"
#include "reports/CBerichtstext.h"
#include "reports/CKonto_Gegenuberstellung.h"
#include "reports/CKonto_Summe.h"
#include "reports/CKontoauswertung.h"
#include "reports/COrdner_Bericht.h"
#include "resources/menus.h"
#include "tree/Paste.h"
#include "tree/Session.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"
#include "util/Guards.h"

namespace {

using Rows = std::vector<std::string>;

// The text lines of the report, with single blanks between the cells.
std::string Text(const CBericht_& report) {
    return std::regex_replace(JoinReportLines(*report.BerichtVorschau[0].GetBericht(), "\n"), std::regex(" +"), " ");
}

#define EXPECT_HAS(text, part) EXPECT_PRED_FORMAT2(testing::IsSubstring, part, text)

class Berichte : public testing::Test, protected Beispielprojekt {
protected:
    template <class T>
    static T& Add(CTreeEntry& parent, CString T::*field, const CString& text) {
        auto& entry = *InsertNew<T>(parent, {.Index = -1});
        Change(entry, [&] { entry.*field = text; });
        return entry;
    }
    static CKonto_Summe& AddSumme(CTreeEntry& parent, const CString& name) {
        return Add(parent, &CKonto_Summe::Bezeichnung, name);
    }
    // Options: Hidden, Negative, Sub-accounts, level by Level, not Unbooked, not Zero.
    static CKontoauswertung& AddAuswertung(CTreeEntry& parent, const CString& konto, const CString& options = {},
                                           double factor = 1) {
        auto& a = *InsertNew<CKontoauswertung>(parent, {.Index = -1});
        Change(a, [&] {
            a.Konto.Ref.SetText(konto);
            a.nicht_ausgeben = options.Contains("H"), a.negativ = options.Contains("N");
            a.untergeordnete_Konten_ausgeben = options.Contains("S"), a.keine_Summenkonten = options.Contains("L");
            a.Konten_ohne_Buchung_ausgeben = !options.Contains("U");
            a.Konten_mit_Saldo_Null_ausgeben = !options.Contains("Z");
            a.Faktor_verwenden = factor != 1, a.Faktor = factor;
        });
        return a;
    }
    // The rows that an element writes: cells parted by "|", bold ones behind a "#".
    static Rows GetRows(CTreeEntry& element) {
        CBericht bericht;
        CB_Tabelle table(4);
        CBericht_erstellen request{{}, bericht, &table};
        element.Spider(request);
        Rows rows(table.GetCurrentRow() + 1);
        for (int row = 0; auto& text : rows) {
            for (int column = 0; column < 4; ++column)
                text.append(table.GetCellFormat(column, row).Bold ? "#" : "")
                    .append(table.GetCellPlain(column, row))
                    .append("|");
            text.erase(text.find_last_not_of('|') + 1);
            ++row;
        }
        return rows;
    }
    CBericht_& ReadBericht(const std::string& children) {
        auto read = std::make_unique<CBericht_>();
        FromXml(*read, "<Bericht_>" + children + "</Bericht_>");
        return *InsertChild(Folder, std::move(read))->As<CBericht_>();
    }

    COrdner_Bericht& Folder = *InsertNew<COrdner_Bericht>(Projekt);
    CBericht_& Report = Add(Folder, &CBericht_::Bezeichnung, "Jahr");
};

TEST_F(Berichte, AnEvaluationListsItsAccounts) {
    Book({2024, 4, 1}, "7", "4900", "9000");
    Book({2024, 4, 1}, "5", "4970", "4970");
    // The order in which accounts were made plays no part, nor does their sign in charts.
    auto& first = AddKonto(Konto("8000"), "8005", "Förderer");
    Change(first, [&] { first.negativ = true; });
    Book({2024, 4, 1}, "100", "8005", "9000");
    Book({2024, 4, 1}, "250", "9000", "8005");
    const struct {
        const char *Konto, *Options;
        double Faktor;
        Rows InReport, InSum;
    } cases[] = {
        {"1000", "", 1, {"1000|#Geld||981,00", ""}, {"1000|#Geld|981,00", "981,00"}},
        {"Ertrag", "N", 1, {"|#Ertrag||450,00", ""}, {"|#Ertrag|450,00", "450,00"}},
        {"8000",
         "S",
         1,
         {"8000|#Beiträge", "8005|Förderer|-150,00", "8010|Erwachsene|-240,00", "8020|Jugend|-60,00|-450,00", ""},
         {"8000|Beiträge|-450,00", "-450,00"}},
        {"4900", "SH", 1, {"4900|#Verwaltung||157,00", ""}, {"157,00"}},
        {"Aufwand",
         "SN",
         1,
         {"|#Aufwand", "4200|Räume|-350,00", "4900|Verwaltung|-157,00|-507,00", ""},
         {"|Aufwand|-507,00", "-507,00"}},
        {"Aufwand",
         "SLU",
         1,
         {"|#Aufwand", "4210|Miete|350,00", "4900|Verwaltung|7,00", "4910|Porto|50,00", "4930|Bürobedarf|100,00",
          "4970|Bankgebühren|0,00|507,00", ""},
         {"4210|Miete|350,00", "4900|Verwaltung|7,00", "4910|Porto|50,00", "4930|Bürobedarf|100,00",
          "4970|Bankgebühren|0,00", "507,00"}},
        {"4970", "SUZ", 1, {"4970|#Bankgebühren||0,00", ""}, {"0,00"}},
        {"4200",
         "SLZ",
         1.5,
         {"4200|#Räume", "4210|Miete|350,00", "4240|Strom|0,00|350,00", "|#1,5*Räume||525,00", ""},
         {"4200|1,5*Räume|0,00", "4210|1,5*Miete|525,00", "4240|1,5*Strom|0,00", "525,00"}},
        {"4210", "N", 2, {"4210|#Miete||-350,00", "|#2,*Miete||-700,00", ""}, {"4210|#Miete|2,*-350,00", "-700,00"}},
        {"", "", 1, {}, {"0,00"}},
        {"4711", "S", 2, {}, {"0,00"}},
    };
    for (auto c : cases) {
        SCOPED_TRACE(std::string(c.Konto) + " " + c.Options);
        EXPECT_EQ(GetRows(AddAuswertung(Report, c.Konto, c.Options, c.Faktor)), c.InReport);
        auto& sum = AddSumme(Report, "S");
        AddAuswertung(sum, c.Konto, c.Options, c.Faktor);
        c.InSum.back().insert(0, "|#Summe S||");
        c.InSum.insert(c.InSum.begin(), "|#S");
        c.InSum.emplace_back();
        EXPECT_EQ(GetRows(sum), c.InSum);
    }
}

TEST_F(Berichte, SumsAddUpAtAnyDepthWhatTheFilterLeaves) {
    auto& sum = AddSumme(Report, "S");
    AddAuswertung(sum, "1200"), AddAuswertung(sum, "1600");
    AddAuswertung(AddSumme(sum, "N"), "1210");
    AddSumme(sum, "Leer");
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    EXPECT_EQ(GetRows(sum), (Rows{"|#S", "1200|#Bank|-210,00", "1600|#Kasse|-59,00", "|#N",
                                  "1210|#Sparkonto|100,00|100,00", "", "|#Leer||0,00", "", "|#Summe S||-169,00", ""}));

    auto& thirds = AddSumme(Report, "Drittel");
    for (int i = 0; i < 3; ++i) AddAuswertung(thirds, "1210", "H", 0.333333);
    EXPECT_EQ(GetRows(thirds)[1], "|#Summe Drittel||100,00");
}

TEST_F(Berichte, TextsStandBeforeTheTableInTheFrameOfTheirFolder) {
    Change(Projekt, [&] { Projekt.Name_kurz = "TSV", Projekt.Steuernummer = "12/3", Projekt.Wahrung = "EUR"; });
    InsertNew<COrdner_Bericht>(Projekt)->Kopfzeile_links = "another folder";
    auto& text = Add(Report, &CBerichtstext::Text, "Kopf\r\n\"Zeile\" von [Mandantenname]");
    EXPECT_EQ(text.GetCaption(), "Kopf");
    EXPECT_EQ(Text(Report), "Jahr\n====\nKopf\n----\n\"Zeile\" von TSV\n\n");
    EXPECT_EQ(Report.BerichtVorschau[0].GetBericht()->HeaderLeft, "TSV, Steuernummer 12/3");

    AddAuswertung(Report, "1200"), AddAuswertung(text, "1600");
    EXPECT_HAS(Text(Report),
               "TSV\n\nAccount Name EUR Sum EUR\n1600 Kasse 91,00\nAccount Name EUR Sum EUR\n1200 Bank 790,00\n");
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    EXPECT_TRUE(Text(Report).starts_with("Jahr\n====\nMin. date")) << Text(Report);
    EXPECT_HAS(Text(Report), "1200 Bank -210,00");

    // Whatever is selected of a report, it is the report that is printed.
    TestPrinter printer;
    EXPECT_TRUE(PrintReportOf(Report) && PrintReportOf(text));
    EXPECT_EQ(printer.Jobs.size(), 2u);
}

TEST_F(Berichte, FormulasInTexts) {
    Change(Projekt, [&] { Projekt.PLZ = "4", Projekt.Wahrung = "$"; });
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    const std::pair<const char*, const char*> cases[] = {
        {"a$1+2$b$1+2:6:0$c$3:0$", "a        3,00b     3c"},
        {"${1200}:7$ ${O,1200}:7$ ${Ertrag}:7$", "-210,00 1000,00 -300,00"},
        {"$[PLZ]*2:1$ and 5 $", "8,00 and 5 $"},
        {"$x$ 1 $1/0$ 2 $3:1$", "$x$ 1 $1/0$ 2 3,00"},
        {"$12345,67:4$", "12345,67"},
        {"rent is $800 a month, goods cost $200. ${1600}:1$", "rent is $800 a month, goods cost $200. -59,00"},
        {"$800$ $-1.234,5 $ $5 Euro$ $$", "$800$ $-1.234,5 $ $5 Euro$ $$"},
        {"$1+", "$1+"},
        {"2$ in [Währung]: ${1600}:1$ [Währung], $[Währung]$", "2$ in $: -59,00 $, $$$"},
    };
    auto& text = Add(Report, &CBerichtstext::Text, "");
    for (auto [typed, shown] : cases) {
        Change(text, [&] { text.Text = typed; });
        EXPECT_EQ(Report.BerichtVorschau[0].GetBericht()->WriteText().rbegin()[2], shown);
    }
}

TEST_F(Berichte, LinesWithAWidthAreLinedUp) {
    Add(Report, &CBerichtstext::Text, "Kopf\n  Bank ${1200}:14:2$\nBank   ${1200}:1$\n${1200}$\n$800:14$ a $:14$");
    std::string aligned;
    for (auto& eintrag : Report.BerichtVorschau[0].GetBericht()->GetEintraege())
        aligned += dynamic_cast<const CBericht_Textdef&>(*eintrag).IsAligned ? 'x' : '-';
    EXPECT_EQ(aligned, "--x--x-");
}

TEST_F(Berichte, WithoutADateRangeTheyNameTheDatesThatCount) {
    Add(Report, &CBerichtstext::Text, "Von [min. Datum] bis [max. Datum]");
    EXPECT_HAS(Text(Report), "Von 31.12.2023 bis 15.01.2025");
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    EXPECT_HAS(Text(Report), "Von 01.01.2024 bis 31.12.2024");
}

TEST_F(Berichte, SayWhatASumCountsTwice) {
    auto& sum = AddSumme(Report, "Gewinn");
    AddAuswertung(sum, "Ertrag", "N"), AddAuswertung(sum, "4210", "N"), AddAuswertung(AddSumme(sum, "N"), "4930", "N");
    AddAuswertung(AddSumme(Report, "Andere"), "Aufwand"), AddAuswertung(Report, "Aufwand");
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "twice", Text(Report));

    auto& group = AddAuswertung(sum, "4200", "N");
    EXPECT_TRUE(Text(Report).ends_with(
        "\nThis report counts \"4210\" twice: it lies below \"4200\", which is in the same sum.\n"))
        << Text(Report);
    Change(group, [&] { group.negativ = false; });
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "twice", Text(Report)) << "one takes the other off";
}

TEST_F(Berichte, FollowTheirAccountsAlsoIntoAnotherProject) {
    auto& text = Add(Report, &CBerichtstext::Text, "{1200} ${1200}+{O,1200 Bank}:6$ {1200} $ {1200}");
    AddAuswertung(Report, "1200 Bank");
    AddAuswertung(Report, Konto("Aufwand").GetTitle());
    auto& bank = Konto("1200");
    Change(bank, [&] { bank.ID = "1250"; });
    EXPECT_EQ(text.Text, "{1200} ${1250}+{O,1250 Bank}:6$ {1200} $ {1200}");
    EXPECT_HAS(Text(Report), "1250 Bank 790,00");

    // In the other project, the group of accounts has another range, and its first number is an account's too.
    Beispielprojekt other;
    other.AddKonto(other.Konto("Aufwand"), "4990", "Sonstiges");
    other.Book({2024, 4, 1}, "11", "4990", "1200");
    auto pasted = PasteData(*InsertNew<COrdner_Bericht>(other.Projekt), *Report.CreateDataSource());
    EXPECT_HAS(Text(*pasted->As<CBericht_>()), "Aufwand 511,00");
}

TEST_F(Berichte, ANewNameDoesNotEndTheFormulaThatFollowsIt) {
    auto& bank = Konto("1200");
    for (auto name : {"In US$", "Konto {neu}"}) {
        auto& text = Add(Report, &CBerichtstext::Text, "${" + bank.GetTitle() + "}+1:6$ $2:1$");
        Change(bank, [&] { bank.Bezeichnung = name; });
        EXPECT_EQ(text.Text, "${1200}+1:6$ $2:1$");
        Change(bank, [&] { bank.Bezeichnung = "Bank"; });
    }
}

TEST_F(Berichte, SayWhatTheyLeaveOut) {
    auto& inner = AddSumme(AddSumme(Report, "S"), "N");
    AddAuswertung(inner, "1200", "", 1e300), AddAuswertung(inner, "1600");
    AddAuswertung(Add(Report, &CBerichtstext::Text, "T"), "1210", "", 1e300);
    AddAuswertung(Report, "4210", "", 1e300);
    Book({2024, 4, 1}, "x", "1600", "9000");
    for (auto part : {"Left out: 1200:", "Left out: 1210:", "Left out: 4210:", "Summe S 91,00", "1 booking"})
        EXPECT_HAS(Text(Report), part);
    EXPECT_EQ(Report.BerichtVorschau[0].GetBericht()->Meldungen.size(), 3u);
}

TEST_F(Berichte, NameTheAccountsThatAreMissingUntilTheyAreThere) {
    auto& sum = AddSumme(Report, "S");
    AddAuswertung(sum, "1600"), AddAuswertung(sum, ""), AddAuswertung(sum, "4711", "H");
    AddAuswertung(Add(Report, &CBerichtstext::Text, "${1200}+{O,4712}$"), "4711");
    EXPECT_TRUE(
        Text(Report).ends_with("\nThis report is not complete. There is no account \"4711\".\n"
                               "This report is not complete. There is no account \"4712\".\n"))
        << Text(Report);
    for (auto number : {"4711", "4712"}) AddKonto(Konto("Aufwand"), number, "Neu");
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "not complete", Text(Report));
}

TEST_F(Berichte, AComparisonComesFromAFileAndNeedsTwoElements) {
    Book({2024, 4, 1}, "500", "1410", "9000"), Book({2024, 4, 1}, "200", "1420", "9000");
    // The elements under old tags are read tag by tag, whatever order the file has.
    auto& report = ReadBericht(R"(
        <Berichteintrag TypeOf="Konto_Gegenuberstellung"><Bezeichnung>V</Bezeichnung>
            <Konto_Summe TypeOf="Konto_Summe"><Bezeichnung>N</Bezeichnung>
                <Berichteintrag TypeOf="Kontoauswertung"><Konto>1420</Konto></Berichteintrag></Konto_Summe>
            <Kontoauswertung TypeOf="Kontoauswertung"><Konto>1410</Konto></Kontoauswertung>
        </Berichteintrag>
        <Konto_Summe TypeOf="Konto_Summe"/>)");
    auto& comparison = *report.Berichteintraege[1].As<CKonto_Gegenuberstellung>();
    EXPECT_EQ(GetRows(comparison), (Rows{"|#V", "1410|#Mitglieder|500,00", "|#N", "1420|#Sonstige|200,00|200,00", "",
                                         "|#Summe V||300,00", ""}));

    comparison.OnCommand(Cmd::ComparisonNewEvaluation);
    report.OnCommand(Menu::Konto_Gegenuberstellung);
    EXPECT_FALSE(PasteData(report, *comparison.CreateDataSource()));
    EXPECT_FALSE(PasteData(comparison, *comparison.CreateDataSource()));
    EXPECT_EQ(report.Berichteintraege.GetCount(), 2u);
    EXPECT_TRUE(report.BerichtVorschau[0].GetBericht()->Meldungen.empty());

    auto pasted = PasteData(comparison, *report.Berichteintraege[0].CreateDataSource());
    EXPECT_EQ(pasted, comparison.Berichteintraege.First());
    EXPECT_EQ(GetRows(comparison), Rows());
    EXPECT_HAS(Text(report), "two report entries must be created");
    EXPECT_EQ(report.BerichtVorschau[0].GetBericht()->Meldungen.size(), 1u);
}

// A record by hand: its version, no data note, a text, then numbers and lists of one evaluation, given by its account.
using Item = std::variant<int, double, const char*>;
void WriteRecord(CArchive& archive, int version, const CString& text, const std::vector<Item>& items) {
    archive << version;
    archive.WriteNull();
    archive << text;
    for (auto& item : items) {
        if (auto number = std::get_if<int>(&item)) archive << *number;
        if (auto number = std::get_if<double>(&item)) archive << *number;
        auto konto = std::get_if<const char*>(&item);
        if (!konto) continue;
        archive.WriteClass("CObArray", 0);
        archive.WriteCount(**konto ? 1 : 0);
        if (!**konto) continue;
        archive.WriteClass("CKontoauswertung");
        WriteRecord(archive, 4, *konto, {0, 0, 0, 0, 0});
    }
}

TEST(Berichtsdateien, RecordsOfEveryVersion) {
    const std::string both = R"(<Berichteintrag TypeOf="Kontoauswertung"><Konto>a</Konto></Berichteintrag>)"
                             R"(<Berichteintrag TypeOf="Kontoauswertung"><Konto>b</Konto></Berichteintrag></E>)";
    const std::string one = R"(><Berichteintrag TypeOf="Kontoauswertung"><Konto>a</Konto></Berichteintrag></E>)";
    const auto &Bericht = CBericht_::Type, &Text = CBerichtstext::Type, &Summe = CKonto_Summe::Type,
               &Auswertung = CKontoauswertung::Type;
    const struct {
        const EntryType& Type;
        int Version;
        std::vector<Item> Items;
        std::string InXml;
    } cases[] = {
        {Bericht, 1, {"a", "b"}, both},
        {Bericht, 2, {"a", "b", ""}, both},
        {Bericht, 3, {"", "a"}, one},
        {Bericht, 4, {"", "a"}, one},
        {Text, 1, {}, "<Text>x</Text></E>"},
        {Text, 2, {"a", "b"}, both},
        {Text, 3, {"a"}, one},
        {Summe, 1, {5, 6, "a"}, one},
        {Summe, 2, {5, 6, "a", "b"}, both},
        {Summe, 3, {"a", "b"}, both},
        {Summe, 4, {"a"}, one},
        {CKonto_Gegenuberstellung::Type, 1, {"a"}, one},
        {Auswertung, 1, {0, 1, 0, 1}, R"(g" nicht_ausgeben="Y" untergeordnete_Konten_ausgeben="Y">)"},
        {Auswertung, 2, {1, 1, 1, 0, 0}, R"(g" nicht_ausgeben="Y" Konten_mit_Saldo_Null_ausgeben="N">)"},
        {Auswertung, 3, {0, 1, 1, 0, 1, 1}, R"(g" keine_Summenkonten="Y">)"},
        {Auswertung, 4, {9, 0, 1, 0, 1}, R"(g" negativ="Y" keine_Summenkonten="Y">)"},
        {Auswertung,
         5,
         {9, 0, 0, 0, 0, 1},
         R"(g" Konten_ohne_Buchung_ausgeben="N" Konten_mit_Saldo_Null_ausgeben="N" keine_Summenkonten="Y">)"},
        {Auswertung, 6, {9, 0, 0, 0, 1, 0, 1, 1.5}, R"(g" Faktor_verwenden="Y"><Konto>x</Konto><Faktor>1,500000<)"},
        {Auswertung, 7, {9, 0, 0, 0, 0, 1, 0, 0, 1.0}, R"(g" Konten_ohne_Buchung_ausgeben="N"><Konto>x</Konto></E>)"},
    };
    const ScopedValue keepVersions(g_Session.g_bNoUpdate, true);
    for (auto& c : cases) {
        SCOPED_TRACE(c.Type.Name + " " + std::to_string(c.Version));
        CArchive stored;
        WriteRecord(stored, c.Version, "x", c.Items);
        std::string bytes = stored.TakeBytes();
        // The second round reads the record as it was written back in its version.
        for (int round = 0; round < 2; ++round) {
            auto entry = c.Type.Create();
            FromRecord(*entry, bytes);
            EXPECT_EQ(entry->GetStoreVersion(), c.Version);
            EXPECT_HAS(ToXml(*entry, "E"), c.InXml);
            bytes = ToRecord(*entry);
        }
    }
}

TEST(Berichtsdateien, TheExampleAddsUpAndNewProjectsHaveAFolder) {
    CTreeDocument example;
    ASSERT_TRUE(example.ReadAsTemplate(CNeues_Projekt().GetDatei()));
    auto& reports = example.GetRoot<CProjekt>().Ordner_Bericht[0].Berichte;
    for (auto part : {"Summe Income 14.865,00", "Summe Expenses 8.893,00", "Summe Surplus 5.972,00"})
        EXPECT_HAS(Text(reports[0]), part);
    for (auto part : {"debts 19.407,80", "capital 13.435,80", "Surplus 5.972,00", "and surplus 19.407,80"})
        EXPECT_HAS(Text(reports[1]), part);
    ForEach<CKontoauswertung>(example.GetRootEntry(), [](auto& a) { EXPECT_TRUE(a.GetKonto()) << a.GetCaption(); });
    for (auto& report : reports) EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "not complete", Text(report));

    // Most books begin with the example: an account that is added to any of its groups is in the reports, too.
    auto& project = example.GetRoot<CProjekt>();
    std::vector<CKonto*> groups;
    ForEach<CKonto>(project.Ordner_Konten[0], [&](CKonto& konto) {
        if (konto.ID.empty()) groups.push_back(&konto);
    });
    for (auto group : groups) {
        auto& konto = *InsertNew<CKonto>(*group);
        auto& booking = *InsertNew<CBuchung>(project.Ordner_Buchungen[0].Buchungsgruppen[0]);
        ChangeEntry(konto, [&] { konto.Bezeichnung = "New " + group->Bezeichnung; });
        ChangeEntry(booking, [&] {
            booking.Datum = project.min__Datum, booking.Betrag_als_Zahl = 1;
            booking.Konten[Soll].Link(konto), booking.SetKonto(Haben, "1200");
        });
    }
    for (auto part : {"Summe Income 14.860,00", "Summe Expenses 8.897,00", "Summe Surplus 5.963,00"})
        EXPECT_HAS(Text(reports[0]), part);
    for (auto part : {"hold 16.278,80", "debts 19.396,80", "and surplus 19.396,80"}) EXPECT_HAS(Text(reports[1]), part);

    // A small business deletes most groups, and the reports miss none of them.
    for (auto group : groups)
        if (group->FindParent<CKonto>() && group->Bezeichnung != "Cash and bank accounts") DeleteEntry(*group);
    for (auto& report : reports) EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "not complete", Text(report));

    for (bool empty : {true, false}) {
        CNeues_Projekt choice;
        if (empty) choice.Vorgabe.clear();
        CTreeDocument document;
        ASSERT_TRUE(choice.Create(document));
        auto& folders = document.GetRoot<CProjekt>().Ordner_Bericht;
        ASSERT_EQ(folders.GetCount(), 1u);
        EXPECT_EQ(folders[0].Berichte.GetCount(), empty ? 0 : reports.GetCount());
    }
}

}  // namespace
