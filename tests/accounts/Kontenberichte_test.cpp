#include <gtest/gtest.h>

#include <regex>

#include "Beispielprojekt.h"
#include "output/CBericht.h"
#include "output/CBericht_Vorschau.h"
#include "output/TestPrinter.h"
#include "resources/menus.h"
#include "tree/Paste.h"
#include "util/CommandLine.h"
#include "util/Guards.h"
#include "util/Options.h"

namespace {

enum List { Chart, Used, Balances };

// The text of the report, with single blanks between the cells and with decimal points.
std::string Text(CBericht_Vorschau& preview) {
    std::string text = JoinReportLines(*preview.GetBericht(), "\n");
    std::ranges::replace(text, ',', '.');
    return std::regex_replace(text, std::regex("[ |]+"), " ");
}

#define EXPECT_HAS(text, part) EXPECT_PRED_FORMAT2(testing::IsSubstring, part, text)
#define EXPECT_LACKS(text, part) EXPECT_PRED_FORMAT2(testing::IsNotSubstring, part, text)

TEST(Kontenberichte, PreviewsComeWithTheirOwnersAndAreNoContent) {
    Beispielprojekt books;
    EXPECT_EQ(books.GetKonten().Vorschauen.GetCount(), 3u);
    auto& geld = books.Konto("1000");
    EXPECT_TRUE(Ask<CttDruckbericht>(geld).Bericht) << "File > Print prints the selected account's statement";
    auto read = CreateFromDataObject(*geld.CreateDataSource(), CKonto::Type);
    for (auto& copy : {std::move(read), geld.CloneForPaste()}) {
        EXPECT_EQ(copy->As<CKonto>()->Vorschauen.GetCount(), 1u);
        EXPECT_EQ(copy->As<CKonto>()->Konten[0].Vorschauen.GetCount(), 1u);
    }
    auto& pasted = *InsertChild(books.GetKonten(), geld.CloneForPaste())->As<CKonto>();
    EXPECT_EQ(pasted.Vorschauen[0].GetId(), 0);
    pasted.Vorschauen[0].OnCommand(Cmd::Delete);
    pasted.OnCommand(Menu::Bericht_Vorschau);
    EXPECT_EQ(pasted.Vorschauen.GetCount(), 1u);
}

TEST(Kontenberichte, StatementsArePrintedAlsoWhereTheSwitchLeavesOutPreviews) {
    SetCommandLine({"/OHNEVORGABE"});
    Beispielprojekt books;
    SetCommandLine({});
    EXPECT_TRUE(books.GetKonten().Vorschauen.IsEmpty());
    EXPECT_TRUE(books.Konto("1600").Vorschauen.IsEmpty());
    TestPrinter printer;
    books.GetKonten().OnCommand(Cmd::AccountsPrintStatements);
    EXPECT_EQ(printer.Jobs.size(), 1u);
}

TEST(Kontenberichte, ListsFollowBooksFilterAndOptions) {
    Beispielprojekt books;
    auto& lists = books.GetKonten().Vorschauen;
    const auto first = lists[Balances].GetBericht();
    EXPECT_EQ(lists[Balances].GetBericht(), first);
    EXPECT_HAS(Text(lists[Balances]), "1600 Kasse 260.00 169.00 91.00 91.00");

    books.SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    EXPECT_HAS(Text(lists[Balances]), "Min. date");
    EXPECT_HAS(Text(lists[Balances]), "1600 Kasse 200.00 60.00 119.00 141.00 -59.00");
    EXPECT_LACKS(Text(lists[Balances]), "Porto");
    EXPECT_HAS(Text(books.Konto("1600").Vorschauen[0]), "It leaves out 200.00 from before");
    EXPECT_HAS(Text(lists[Used]), "1600 Kasse 2 60.00 119.00 200.00 141.00 -59.00");
    EXPECT_LACKS(Text(lists[Used]), "Geld");

    EXPECT_HAS(Text(lists[Balances]), "9000");
    const ScopedValue onlyMoved(
        g_Options.Konto_nicht_in_Bericht_Saldenliste_auffuhren__wenn_keine_Bewegung_im_Betrachtungszeitraum_, true);
    EXPECT_LACKS(Text(lists[Balances]), "9000");
    EXPECT_HAS(Text(lists[Balances]), "are not listed: 1\n");
    books.Book({2023, 12, 31}, "5", "1700", "9000");
    EXPECT_HAS(Text(lists[Balances]), "are not listed: 2\n") << "a group that holds something itself";
    // An account with postings in the range is listed, also when they add up to nothing.
    books.Book({2026, 1, 1}, "1234.5", "1600", "1200");
    books.Book({2026, 1, 2}, "1234.5", "1200", "1600");
    books.SetDatumsbereich({2026, 1, 1}, {2026, 12, 31});
    EXPECT_HAS(Text(lists[Balances]), "\n1000 Geld 981.00 2.469.00 2.469.00 981.00\n");
    EXPECT_HAS(Text(lists[Balances]), "1600 Kasse 91.00 1.234.50 1.234.50 91.00");
    books.SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});

    auto& bereich = *books.Projekt.Ordner_Klassifizierung.First();
    auto& klasse = *bereich.Klassifizierungen.First();
    klasse.Kommentar_in_Berichten_anzeigen = true, klasse.Kommentar = "Ohne Spenden";
    bereich.Filtern = true, bereich.Auswahl = klasse.GetTitle();
    EXPECT_HAS(Text(lists[Balances]), "Ohne Spenden");
    bereich.Auswahl = "";
    EXPECT_HAS(Text(lists[Balances]), "Bereich: no class is selected");
}

TEST(Kontenberichte, AccountsStandInOrderAndTheTreeStaysAsItIs) {
    Books books;
    books.AddKonto(books.GetKonten(), "1000", "{\\b}Kasse\t\"bar\"");
    auto& small = books.AddKonto(books.GetKonten(), "900", "Bank");
    const int place = books.GetKonten().Konten.IndexOf(small);
    const auto text = Text(books.GetKonten().Vorschauen[Chart]);
    EXPECT_HAS(text, "1000 {\\b}Kasse 'bar'");
    EXPECT_LT(text.find("900 Bank"), text.find("1000"));
    EXPECT_EQ(books.GetKonten().Konten.IndexOf(small), place);
}

TEST(Kontenberichte, JournalsAreCopiedAndPrinted) {
    Books books;
    auto& geld = books.AddKonto(books.GetKonten(), "1", "Geld");
    auto& kasse = books.AddKonto(geld, "10", "Kasse");
    books.AddKonto(books.GetKonten(), "2", "Ertrag");
    auto& unnumbered = books.AddKonto(books.GetKonten(), "", "Ungenutzt");
    EXPECT_TRUE(Text(unnumbered.Vorschauen[0]).starts_with("Ungenutzt\n"));
    books.AddBuchung(books.GetBuchungen(), {2024, 1, 1}, "12", "10", "2");
    books.AddBuchung(books.GetBuchungen(), {2024, 1, 2}, "1/0", "10", "2");

    auto& preview = kasse.Vorschauen[0];
    EXPECT_HAS(Text(preview), "Summe 12.00 0.00 12.00");
    EXPECT_HAS(Text(preview), "1 booking is left out");
    EXPECT_LACKS(Text(preview), "State");
    Books::Change(books.GetKonten(), [&] { books.GetKonten().Status_in_Berichten_ausgeben = true; });
    EXPECT_HAS(Text(preview), "State");
    preview.OnCommand(Cmd::Copy);
    EXPECT_HAS(*Clipboard::Current().Get().GetData(COleDataObject::PlainText), "10: Kasse");

    TestPrinter printer;
    preview.OnCommand(Cmd::PreviewPrint);
    books.GetKonten().OnCommand(Cmd::AccountsPrintStatements);
    const ScopedValue leaves(g_Options.kein_Ausdruck_von_Kontoauszugen_von_Konten_mit_untergeordneten_Konten, true);
    books.GetKonten().OnCommand(Cmd::AccountsPrintStatements);
    std::vector<size_t> pages;
    for (auto& job : printer.Jobs) pages.push_back(job.Pages.size());
    EXPECT_EQ(pages, (std::vector<size_t>{1, 3, 2}));
}

}  // namespace
