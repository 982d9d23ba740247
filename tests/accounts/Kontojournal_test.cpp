#include "accounts/Kontojournal.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "Beispielprojekt.h"
#include "accounts/Kontoauszuge.h"
#include "output/CB_Tabelle.h"
#include "platform/UserInterface.h"
#include "project/CNeues_Projekt.h"
#include "resources/menus.h"
#include "util/Files.h"
#include "util/Paths.h"

namespace {

using Lines = std::vector<std::string>;

// The table below its heads, with "|" between the cells.
Lines GetRows(const CKonto& konto, bool splitDetails) {
    const auto table = MakeJournalTabelle(CKontoReport(konto, splitDetails), false);
    Lines rows;
    for (int row = 1; row < table->GetRowCount(); ++row) {
        auto& line = rows.emplace_back();
        for (int column = 0; column < table->GetColumnCount(); ++column)
            line.append(column ? "|" : "").append(table->GetCellPlain(column, row));
    }
    return rows;
}

class KontojournalTest : public testing::Test, protected Beispielprojekt {
protected:
    KontojournalTest() { SetDatumsbereich({2024, 1, 1}, {2024, 12, 31}); }

    CBuchung& Add(int day, const CString& amount, const CString& soll, const CString& haben, const CString& text) {
        auto& booking = Book({2024, 6, day}, amount, soll, haben);
        Change(booking, [&] { booking.Buchungstext = text, booking.Belegnummer = "B12345"; });
        return booking;
    }
    static void AddSplit(CBuchung& booking, Kontorolle side, const CString& konto) {
        Change(booking, [&] { booking.Split[side] = 19, booking.SetKonto(GetSplit(side), konto); });
    }
    std::string Read(const CString& name) { return ReadWholeFile(ToRealPath(Folder + name)); }

    ScriptedUser User;
    QTemporaryDir Temporary;
    const CString Folder = Temporary.path().toStdString() + "/";
};

TEST_F(KontojournalTest, SplitsAreOneRowOrTheirParts) {
    AddSplit(Add(2, "119", "1410", "8110", "Fest \"A\"\tB"), Haben, "1776");
    AddSplit(Add(1, "-238", "4240", "1410", "Gutschrift"), Soll, "1576");
    EXPECT_EQ(GetRows(Konto("1410"), false), (Lines{"01.06.2024|B12345|Gutschrift||-238,00|238,00|4240, 1576|1410",
                                                    "02.06.2024|B12345|Fest 'A' B|119,00||357,00|1410|8110, 1776",
                                                    "||Summe|119,00|-238,00|357,00||"}));
    EXPECT_EQ(GetRows(Konto("1410"), true),
              (Lines{"01.06.2024|B12345|Gutschrift||-238,00|||", "|B12345|(a) Strom||-200,00|200,00|4240|1410",
                     "||(b) Vorsteuer||-38,00|238,00|1576|1410", "02.06.2024|B12345|Fest 'A' B|119,00||||",
                     "|B12345|(a) Eintritt|100,00||338,00|1410|8110",
                     "|B12345|(b) Umsatzsteuer|19,00||357,00|1410|1776", "||Summe|119,00|-238,00|357,00||"}));
}

TEST_F(KontojournalTest, EveryPostingHasOneRowAndTheSumsAreTheLedgers) {
    auto& twice = Add(1, "119", "1410", "8110", "Fest");
    AddUmbuchung(twice, 19, "8110", "1776"), AddUmbuchung(twice, 19, "1790", "8120");
    AddSplit(Add(2, "119", "", "", "Nur Split"), Haben, "1776");
    Add(3, "1/0", "1710", "1790", "Unlesbar");
    Book({2023, 6, 1}, "1/0", "1710", "1200");
    EXPECT_EQ(
        GetRows(Konto("1700"), false),
        (Lines{"01.06.2024|B12345|Steuer(Fest)|19,00||19,00|1790|8120", "|B12345|(a) Eintritt||19,00|0,00|8110|1776",
               "02.06.2024|B12345|Nur Split||19,00|-19,00||1776", "03.06.2024|B12345|Unlesbar|||-19,00|1710|1790",
               "|B12345|(a) Lieferanten|||-19,00|1710|1790", "||Summe|19,00|38,00|-19,00||"}));
    EXPECT_EQ(CKontoReport(Konto("1700")).Unlesbare, 1);
    EXPECT_EQ(GetBuch().CountUnlesbare(false), 1);
    EXPECT_EQ(GetBuch().CountUnlesbare(true), 2);

    auto& both = Add(4, "100.01", "1200", "1600", "Beide");
    AddSplit(both, Soll, "1576"), AddSplit(both, Haben, "1776");
    ForEach<CKonto>(Projekt, [&](CKonto& konto) {
        for (bool details : {false, true}) {
            const CKontoReport journal(konto, details);
            EXPECT_EQ((Hauptbuch::Summe{journal.SollSumme, journal.HabenSumme}), GetBuch().GetSalden(konto).Bewegung)
                << konto.GetCaption();
        }
    });
}

TEST(Kontojournal, CashOfTheExample) {
    CTreeDocument document;
    ASSERT_TRUE(document.ReadAsTemplate(CNeues_Projekt().GetDatei()));
    auto& cash = *document.FindByName<CKonto>(document.GetRootEntry(), "1000");
    const auto rows = GetRows(cash, false);
    EXPECT_EQ(rows.size(), 11u);
    EXPECT_EQ(rows.back(), "||Summe|1.698,60|1.321,60|377,00||");
    const auto details = GetRows(cash, true);
    auto sale = std::ranges::find_if(details, [](auto& row) { return row.find("|833,00||||") != row.npos; });
    ASSERT_GE(details.end() - sale, 3);
    EXPECT_NE(sale[1].find("|(a) Sale of food and drinks|700,00|"), std::string::npos);
    EXPECT_NE(sale[2].find("|(b) Sales tax 19 %|133,00|"), std::string::npos);
}

TEST_F(KontojournalTest, TextColumnsGrowForAmountsAndAccounts) {
    AddKonto(GetKonten(), "123456789", "Lang");
    Add(1, "1234567.89", "123456789", "1790", "Ein\tText, der viel zu lang ist");
    CString text;
    CTxtReport().WriteKonto(Konto("1790"), text);
    EXPECT_EQ(
        text,
        "Darlehen\n"
        "Datum      Nr.    Text                            Soll        Haben         Saldo Konto          \n" +
            std::string(97, '=') +
            "\n"
            "01.06.2024 B12345 Ein Text, der viel zu l…             1.234.567,89 -1.234.567,89 123456789->1790\n"
            "                  Summe                                  1234567,89   -1234567,89                \n\n\n");
}

TEST_F(KontojournalTest, LatexEscapesEveryTextOnce) {
    Add(1, "5", "1410", "1790", "Tür & é€ 5% PROZENT CONTENT {\\} EREF-2026-101");
    Add(2, "1/0", "1410", "1790", "");
    User.Files = {Folder + "a.tex"};
    GetKonten().OnCommand(Cmd::AccountsCreateTexFile);
    const auto file = Read("a.tex");
    for (auto part :
         {"\\section{Konto}\r\n\\subsection{(1200)Bank}\r\n", "\\subsection{(4930)B\\\"urobedarf}",
          "01.06.2024 & B12345 & \\parbox[t]{4cm}{\\raggedright\\hspace{0pt}T\\\"ur \\& \xc3\xa9\xe2\x82\xac "
          "5\\% PROZENT CONTENT \\{\\textbackslash{}\\} EREF\\penalty999{}-202\\penalty999{}6-10"
          "\\penalty999{}1\\strut}& 5,00 &  & 5,00 &  1410-1790  \\\\\r\n",
          "\\hline\r\n &  & \\parbox[t]{4cm}{\\raggedright\\hspace{0pt}Summe\\strut}& 5,00 &  & 5,00 &  \\\\\r\n",
          "\\end{longtable}\r\n1 booking is left out"})
        EXPECT_NE(file.find(part), file.npos) << part;
    EXPECT_EQ(file.find("\\subsection{(1000)"), file.npos) << "it has no bookings of its own";
    EXPECT_TRUE(file.ends_with("\r\n\\end{document}\r\n"));
}

TEST_F(KontojournalTest, StatementsReplaceNoOtherFile) {
    WriteFileSafely(ToNewPath(Folder + "kasse.txt"), "notes");
    ASSERT_TRUE(Document.OnSaveDocument(Folder + "Kasse.pek"));
    User.Answers = {ScriptedUser::Answer::Yes};
    GetKonten().OnCommand(Cmd::AccountsSaveStatements);
    EXPECT_EQ(Read("kasse.txt"), "notes");
    EXPECT_TRUE(Read("Kasse.txt").starts_with("Bank"));

    ASSERT_TRUE(Document.OnSaveDocument(Folder + "books.txt"));
    const auto project = Read("books.txt");
    User.Answers = {ScriptedUser::Answer::Yes};
    User.Files = {Folder + "statements.txt"};
    GetKonten().OnCommand(Cmd::AccountsSaveStatements);
    EXPECT_TRUE(Read("books.txt") == project);
    EXPECT_EQ(Read("statements.txt"), Read("Kasse.txt"));
}

TEST_F(KontojournalTest, TheUserIsToldWhatBecameOfTheFile) {
    auto run = [&] { return User.Said.clear(), GetKonten().OnCommand(Cmd::AccountsSaveStatements), User.Said.back(); };
    User.Files = {Folder + "missing/a.txt"};
    EXPECT_TRUE(run().starts_with("The report could not be written."));

    ASSERT_TRUE(Document.OnSaveDocument(Folder + "b.pek"));
    User.Answers = {ScriptedUser::Answer::No};
    EXPECT_EQ(run(), "Do you want to generate report b.txt?");
    EXPECT_FALSE(FileExists(Folder + "b.txt"));
    User.Answers = {ScriptedUser::Answer::Yes};
    EXPECT_EQ(run(), "The report has been generated:\n" + Folder + "b.txt");
    User.Answers = {ScriptedUser::Answer::Yes};
    EXPECT_EQ((run(), User.Said.front()),
              "Do you want to generate report b.txt? The file exists already and will be replaced.");
    const auto written = Read("b.txt");
    EXPECT_TRUE(written.starts_with("Bank\r\nDatum "));

    ScriptedUser cancelling;
    cancelling.Patience = 2;
    cancelling.Answers = {ScriptedUser::Answer::Yes};
    GetKonten().OnCommand(Cmd::AccountsSaveStatements);
    EXPECT_EQ(cancelling.Said.back(), "The report was cancelled. Nothing was written.");
    UserInterface::Install(&User);

    SetDatumsbereich({2030, 1, 1}, {2030, 12, 31});
    EXPECT_EQ(run(), "No report was generated: no account has bookings.");
    EXPECT_EQ(Read("b.txt"), written);
}

}  // namespace
