#include <random>

#include "Importe.h"
#include "classification/COrdner_Kostenstelle.h"
#include "export/CExport.h"
#include "groups/COrdner_Buchungsstapel.h"
#include "platform/Clock.h"
#include "platform/Regional.h"
#include "project/CNeues_Projekt.h"
#include "rules/Kontoregeln.h"
#include "tree/Session.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Strings.h"

#define EXPECT_SAYS(said, part) EXPECT_PRED_FORMAT2(testing::IsSubstring, std::string(part), std::string(said))

TEST_F(Importe, StatementBecomesBookingsOfTheExample) {
    const ManualClock clock({2025, 3, 6});
    const CString statement =
        "Tag;Name;Zweck;Betrag\n"
        "03.03.25;Bäckerei;Beitrag RE-0815;1.080\n"
        "04.03.25;Stadt;\"MIETE \"\"Halle\"\"; März\";-1.234,50\n"
        "05.03.25;Bank;Entgelt;12,50-\n";
    const CScopeGuard german([] { SetRegionalSettings(RegionalSettings::German()); });
    for (auto& [bytes, settings] : {std::pair<std::string, RegionalSettings>(statement, RegionalSettings::German()),
                                    {ToUtf8(statement), RegionalSettings::American()},
                                    {"\xEF\xBB\xBF" + ToUtf8(statement), RegionalSettings::British()}}) {
        SetRegionalSettings(settings);
        CTreeDocument example;
        ASSERT_TRUE(example.ReadAsTemplate(CNeues_Projekt().GetDatei()));
        auto& project = example.GetRoot<CProjekt>();
        Change(project, [&] { project.Datumsbereich = false; });
        auto balance = [&] { return Hauptbuch::Get(example).GetSalden(*example.FindByName<CKonto>(project, "1200")); };
        const int64_t before = balance().GetNeu();

        auto& group = *example.FindByName<CBuchungsgruppe>(project, "Bank");
        auto& import = Define(group, "Date");
        import.Textdatei_enthalt_eine_Kopfzeile = true;
        Add<CVorzeichen>(Feld(import, "Amount"), 4);
        auto& rent = Add<CSuchtext>(Feld(import, "Debit account number"), 3);
        rent.Suchtext_ = "MIETE", rent.Wert = "2660";
        std::swap(rent.gesuchten_Text_ubernehmen, rent.anderen_Text_ubernehmen);
        auto &debit = Add<CVorzeichen>(Feld(import, "Debit account number"), 4),
             &credit = Add<CVorzeichen>(Feld(import, "Credit account number"), 4);
        debit.Groesser = credit.Kleiner = {true, "1200", false};
        debit.Kleiner = credit.Groesser = {true, "", false};
        auto& voucher = Add<CNummernkreis>(Feld(import, "Document number"), 3);
        voucher.min_Nummer = 100, voucher.max_Nummer = 999;
        Feld(import, "booking text").Spalte_in_Textdatei = 3;
        Add<CZusatzspalte>(Feld(import, "booking text"), 2).Prefix = "von ";

        EXPECT_EQ(Run(import, bytes), "");
        EXPECT_EQ(balance().GetNeu() - before, -16700);
        const CString name = "Import " + DateStr({2025, 3, 6});
        SetRegionalSettings(RegionalSettings::German());
        auto& added = *group.Buchungsgruppen.First();
        EXPECT_EQ(
            Show(added.Buchungen, "Datum, Betrag, Soll Kontonummer, Haben Kontonummer, Belegnummer, Buchungstext"),
            "03.03.2025|1080,00|1200||815|Beitrag RE-0815/von Bäckerei; "
            "04.03.2025|1234,50|2660|1200||MIETE \"Halle\"; März/von Stadt; "
            "05.03.2025|12,50||1200||Entgelt/von Bank");
        EXPECT_EQ(added.Bezeichnung, name);
    }
}

TEST_F(Importe, BookingsComeCompleteAndNotNew) {
    auto& batches = *InsertNew<COrdner_Buchungsstapel>(Projekt);
    auto& batch = *InsertNew<CBuchungsstapel>(batches);
    Change(batch, [&] { batch.ID = 7; });
    auto& folder = Projekt.Ordner_Klassifizierung[0];
    auto& jugend = *folder.FindKlassifizierung("Jugend");
    Change(jugend, [&] { jugend.ID = "2"; });

    auto& import = Define(Bank, "ID, booking text, Bereich");
    auto& accepted = *InsertNew<CImport_Feld>(import);
    accepted.Importname = "angenommen", accepted.Spalte_in_Textdatei = 4;
    import.Oben_einfugen = true;
    const ScopedValue inPlace(g_Options.Import_erstellt_neue_Buchungsgruppe, false);
    const ScopedValue message(g_Options.Meldung_nach_Import, 1);
    AddBuchung(Bank, {2024, 1, 1}, "1", "1200", "1600");
    ASSERT_EQ(Projekt.Buchungs_ID, 10);

    // The first row must not take the number that the second brings.
    const CString from = "Import from " + Path + "\n\nBank\nImported ";
    EXPECT_EQ(Run(import, ";a\\nb;2\n10;c;;ja\n;d\n"), from + "3 bookings. ");
    EXPECT_EQ(Show(Bank.Buchungen, "ID, Buchungstext, Buchungsstapel, Bereich"),
              "12|d|7|; 10|c|7|; 11|a/b|7|2 Jugend; 9||7|");
    EXPECT_EQ(Bank.Buchungen[2].Buchungstext, "a\r\nb");
    EXPECT_EQ(Bank.Buchungen[2].Klassifizierungen.at(0).ID, jugend.GetId());
    EXPECT_TRUE(Bank.Buchungen[0].CanChange());
    EXPECT_FALSE(Bank.Buchungen[1].CanChange());
    EXPECT_FALSE(g_Session.g_bImport);
    EXPECT_EQ(Run(import, "10;c\n"), from + "0 bookings. ") << "it has run, and nothing was edited";
    EXPECT_EQ(Run(import, ""), "");
}

TEST_F(Importe, AStatementIsReadTwiceOnlyWhenTheUserAgrees) {
    auto& import = Define(Bank, "Date, Amount, booking text");
    const std::string statement = "03.03.2025;10,00;Miete\n03.03.2025;10,00;Miete\n04.03.2025;-5,00;Porto\n";
    EXPECT_EQ(Run(import, statement) + Asked, "") << "two alike in one file are two";
    for (auto [answer, count] : {std::pair(UserInterface::Answer::No, 2u), {UserInterface::Answer::Yes, 5u}}) {
        Says = answer;
        EXPECT_EQ(Run(import, "03.03.2025;10,00;Miete\n" + statement + "05.03.2025;7,00;neu\n"), "");
        EXPECT_SAYS(Asked, "date and amount: 3. Import them again?\n\n03.03.2025, 10,00, Miete\n03.03.2025");
        EXPECT_EQ(Imported().GetCount(), count);
        DeleteEntry(*Bank.Buchungsgruppen.First());
    }
    Run(import, "05.03.2025;7,00;\"neu\nMai\"\n");
    auto& booking = Imported()[0];
    // The booking is as after reading an XML file, and a part of its amount lies in a booking below it.
    Change(booking, [&] { booking.Buchungstext = "neu\r\nMai", booking.Betrag_als_Zahl = 5; });
    booking.SetKonto(Haben, "1200");
    AddBuchung(booking, {2025, 3, 5}, "$-3", "", "1200");
    Run(Define(*InsertNew<CBuchungsgruppe>(GetBuchungen()), "Date, Amount, booking text"));
    EXPECT_SAYS(Asked, "date and amount: 1.");
    // A heading is no payment. What lies below may take its date from there.
    auto& heading = AddBuchung(Bank, {2025, 3, 6}, "0", "", "1200");
    auto& fee = AddBuchung(heading, {}, "7", "", "1200");
    heading.Buchungstext = fee.Buchungstext = "Beitrag", fee.ubernehmen = true;
    Run(import, "06.03.2025;7,00;Beitrag\n06.03.2025;7,00;Beitrag\n");
    EXPECT_SAYS(Asked, "date and amount: 1.");

    // The same charge on another bank account is another booking. Text and counter-account may have been corrected.
    for (int day : {30, 31}) AddBuchung(Bank, {2025, 3, day}, "0", "1710", "1210").Buchungstext = "Entgelt";
    auto& other = Define(*InsertNew<CBuchungsgruppe>(GetBuchungen()),
                         "Date, Debit account number, Credit account number, booking text");
    for (auto [rows, isAgain] : {std::pair("30.03.2025;1710;1200;Entgelt\n", false),
                                 {"31.03.2025;1710;1200;Entgelt\n01.04.2025;1700;1200;Porto\n", false},
                                 {"01.04.2025;1710;1200;Porto\n", true},
                                 {"30.03.2025;1710;1600;Entgelt\n", false},
                                 {"31.03.2025;1700;1210;Gebuehr\n02.04.2025;1710;1210;Porto\n", true}}) {
        Run(other, rows);
        EXPECT_EQ(!Asked.empty(), isAgain) << rows;
    }
    // Sign rules enter the bank's account, and on top one for all else. The text and that account may have been
    // corrected, though all rows name both.
    for (auto konto : {"1200", "1210", "1410", "1420", "1600"}) AddBuchung(Bank, {2025, 1, 1}, "1", "1790", konto);
    auto& debit = Feld(other, "Debit account number");
    auto& forAllElse = Add<CVorzeichen>(debit, 1);
    forAllElse.Groesser = {true, "", false}, forAllElse.Kleiner = {true, "1710", false};
    Add<CVorzeichen>(debit, 1).Groesser = {true, "1790", false};
    for (bool isAgain : {false, true}) {
        Run(other, "31.03.2025;;1710;Entgelt\n");
        EXPECT_EQ(!Asked.empty(), isAgain);
        ForEach<CBuchung>(*other.GetParent(),
                          [](CBuchung& b) { b.Konten[Haben].Ref.SetText("1700"), b.Buchungstext = "Porto"; });
    }
    // A card lists what is paid as positive. Its account is entered on both sides, and one for all else on one.
    auto& card = Define(*InsertNew<CBuchungsgruppe>(GetBuchungen()), "Date, Amount, booking text");
    auto &to = Add<CVorzeichen>(Feld(card, "Debit account number"), 2),
         &from = Add<CVorzeichen>(Feld(card, "Credit account number"), 2);
    to.Groesser = {true, "4930", false}, to.Kleiner = from.Groesser = {true, "1600", false};
    for (bool isAgain : {false, true}) {
        Run(card, "05.05.2025;12,00;Hotel\n");
        EXPECT_EQ(!Asked.empty(), isAgain);
        ForEach<CBuchung>(*card.GetParent(),
                          [](CBuchung& b) { b.Konten[Soll].Ref.SetText("1700"), b.Buchungstext = "Messe"; });
    }
    // The file begins with the newest row, and the text of the booking that is there was corrected.
    auto& groups = static_cast<CBuchungsgruppe&>(*other.GetParent()).Buchungsgruppen;
    Run(other, "30.06.2025;;1710;alt\n");
    groups.First()->Buchungen[0].Buchungstext = "Beitrag";
    Says = UserInterface::Answer::No;
    Run(other, "30.06.2025;;1710;neu\n30.06.2025;;1710;alt\n");
    EXPECT_EQ(Show(groups.First()->Buchungen, "Buchungstext"), "neu");
}

TEST_F(Importe, RulesCompleteWhatIsNewAlsoOutsideTheDateRange) {
    const ScopedValue automatic(g_Options.Regeln_automatisch_anwenden, true);
    AddKontoregel(Konto("8110"), Haben, "", {}, {"1776", 19});
    SetDatumsbereich({2025, 1, 1}, {2025, 12, 31});
    Run(Define(Bank, "Date, Credit account number"), "30.12.2024;8110\n02.01.2025;8110\n");
    EXPECT_EQ(Show(Imported(), "Haben Split Kontonummer"), "1776; 1776");
}

TEST_F(Importe, BookingsThatAreThereChangeOnlyWhenTheUserAgrees) {
    auto& rent = AddBuchung(*InsertNew<CBuchungsgruppe>(GetBuchungen()), {2024, 5, 6}, "10", "1200 Bank", "1600");
    Change(rent, [&] { rent.Buchungstext = "Miete"; });
    auto& import = Define(Bank, "ID, Date, Amount, booking text");
    import.Datei_nach_Import_loschen = true;
    ASSERT_EQ(rent.ID, 9);
    using enum UserInterface::Answer;
    for (auto [answer, left] :
         {std::pair(No, "not taken: 1\nLine 1: 9, 06.05.2024, Miete\n\nThe file was not deleted"), {Yes, ""}}) {
        Says = answer;
        EXPECT_SAYS(Run(import, "9;06.05.2024;12,00;Miete Mai\n;07.05.2024;5,00;Porto\n"), left);
        EXPECT_SAYS(Asked, "Import from " + Path + "\n\nThe file has other values for bookings that are there: 1. " +
                               "Change them?\n\n9, 06.05.2024, Miete: Amount \"10,00\" becomes \"12,00\", ");
        EXPECT_EQ(Show(Imported(), "Buchungstext"), "Porto");
        EXPECT_EQ(rent.Buchungstext, answer == Yes ? "Miete Mai" : "Miete");
        DeleteEntry(*Bank.Buchungsgruppen.First());
    }
    // The user has copied the row for a new booking, and edited both rows.
    EXPECT_SAYS(Run(import, "9;06.06.2024;12,00;Miete Juni\n9;06.05.2024;12,00;Miete\n"), "Line 1: 9, 06.05.2024");
    EXPECT_EQ(rent.Buchungstext, "Miete");
    // The ID in the row is a number of another program.
    EXPECT_SAYS(Run(import, "9;06.06.2024;13,00;Papier\n"), "Line 1: 9, 06.05.2024, Miete");
    EXPECT_EQ(rent.Buchungstext + Asked, "Miete");
}

// Five bookings, so that a question shows all that would change; and few values, so that other books look like these.
TEST_F(Importe, NoFileFromElsewhereChangesABookingUnasked) {
    std::mt19937 random(41);
    const auto pick = [&](auto... from) { return std::array{CString(from)...}[random() % sizeof...(from)]; };
    using Row = std::vector<CString>;
    const Row columns = {"ID", "Date", "Amount", "Debit account number", "Credit account number", "booking text"};
    const auto makeRow = [&](const CString& id) {
        return Row{id,
                   pick("09.01.2026", "15.01.2026", "15.02.2026", "09.01.2025"),
                   pick("320,00", "20,00", "7,90"),
                   pick("4210", "1600"),
                   pick("1200", "1210"),
                   pick("Miete", "Porto", "Miete, Januar")};
    };
    for (int i = 0; i < 5; ++i) AddBuchung(Bank, {2026, 1, 9 + i}, "320", "4210", "1200");
    auto& import = Define(Bank, "ID, Date, Amount, Debit account number, Credit account number, booking text");
    const auto readBookings = [&] {
        std::vector<Row> rows;
        for (auto& booking : Bank.Buchungen)
            for (rows.emplace_back(); auto& name : columns) rows.back().push_back(booking.GetProperty(name));
        return rows;
    };
    int changes = 0;
    for (int file = 0; file < 200; ++file) {
        SCOPED_TRACE(file);
        const auto before = readBookings();
        // An export, in parts perhaps; then other books' rows, edits, copies with another date and text, and new ones.
        std::vector<Row> rows = before;
        rows.resize(random() % 6);
        const bool isUntouched = random() % 4 == 0;
        for (int i = isUntouched ? 0 : 1 + random() % 4; i > 0; --i) {
            const Row& meant = before[random() % before.size()];
            Row row = makeRow(pick(meant[0], meant[0], meant[0], "", "700"));
            const int same = random() % 3;  // columns are as in the booking: none, all but one, all but date and text
            for (size_t edited = 1 + random() % 5, column = 1; column < row.size(); ++column)
                if (same == 1 ? column != edited : same == 2 && column != 1 && column != 5) row[column] = meant[column];
            rows.insert(rows.begin() + random() % (rows.size() + 1), row);
        }
        // The dates are as a spreadsheet elsewhere writes them. At least one has a day above 12, which shows the order.
        const bool isEnglish = random() % 2 && std::ranges::any_of(rows, [](auto& r) { return r[1] > "13"; });
        std::string text;
        for (auto& row : rows) {
            if (isEnglish) row[1] = row[1].Mid(3, 2) + "/" + row[1].Left(2) + "/" + row[1].Right(2);
            for (auto& cell : row) text += cell + (&cell == &row.back() ? "\n" : ";");
        }
        Says = random() % 2 ? UserInterface::Answer::Yes : UserInterface::Answer::No;
        const CString said = Run(import, text);
        EXPECT_TRUE(!isUntouched || (said + Asked).empty()) << text << said << Asked;
        const auto after = readBookings();
        for (size_t i = 0; i < before.size(); ++i)
            for (size_t column = 0; column < columns.size(); ++column) {
                if (after[i][column] == before[i][column]) continue;
                ++changes;
                EXPECT_EQ(Says, UserInterface::Answer::Yes) << text;
                const CString line = (Asked + "\n").Mid(Asked.Find("\n" + before[i][0] + ", ") + 1);
                EXPECT_SAYS(line.Left(line.Find('\n')), columns[column] + " \"" + before[i][column] + "\" becomes");
            }
        while (!Bank.Buchungsgruppen.IsEmpty()) DeleteEntry(*Bank.Buchungsgruppen.First());
    }
    EXPECT_GT(changes, 25);
}

TEST_F(Importe, MovedColumnsAreFoundByTheirNames) {
    auto& import = Define(Bank, "ID, Amount, booking text, Comment");
    import.Textdatei_enthalt_eine_Kopfzeile = true;
    for (auto& field : import.Felder) field.Spaltenname_in_Textdatei = field.Importname;
    const CString said = Run(import, "Comment;ID;new;booking text;Amount\nK;500;x;Miete;10,00\n");
    EXPECT_TRUE(said.Contains("another order")) << said;
    EXPECT_EQ(Show(Imported(), "ID, Betrag, Buchungstext, Kommentar"), "500|10,00|Miete|K");
    // A column that is gone leaves its field alone, and no row can do without its ID.
    Run(import, "ID;booking text;Comment\n500;Miete;neu\n");
    EXPECT_EQ(Show(Imported(), "ID, Betrag, Buchungstext, Kommentar"), "500|10,00|Miete|neu");
    EXPECT_TRUE(Run(import, "Amount;booking text\n10,00;Miete\n").Contains("no column with the IDs"));
    EXPECT_TRUE(Run(import, "ID,Amount,booking text\n500,10,Miete\n").Contains("Is the separator right"));
    // A column whose name the bank has changed is found by its number.
    EXPECT_FALSE(Run(import, "ID;Value;booking text;Comment\n500;11,00;Miete;neu\n").Contains("another order"));
    EXPECT_EQ(Show(Imported(), "ID, Betrag"), "500|11,00");
    // New bookings would lack what stood there.
    Feld(import, "ID").Spalte_in_Textdatei = 0;
    EXPECT_SAYS(Run(import, "booking text;Value;Comment\nMiete;12,00;neu\n"), "no longer has the column \"Amount\"");
}

TEST_F(Importe, RowsWithAKnownIdUpdateWhatIsNotLocked) {
    auto& resting = *InsertNew<CBuchungsgruppe>(Bank);
    Change(resting, [&] { resting.auswerten = false; });
    auto& open = AddBuchung(resting, {2024, 1, 1}, "1", "1200", "1600");
    auto &accepted = AddBuchung(Bank, {2024, 1, 1}, "2", "1200", "1600"),
         &earlier = AddBuchung(Bank, {2024, 1, 1}, "3", "1200", "1600");
    Change(open, [&] { open.SetProperty("Bereich", "Verein"); });
    Change(accepted, [&] { accepted.angenommen = true; });
    Change(earlier, [&] { earlier.Buchungsstapel = 99; });
    auto& import = Define(Bank, "ID, Amount, Bereich");
    Add<CSuchtext>(Feld(import, "Comment"), 0).Alternativtext = "Regel";
    const ScopedValue message(g_Options.Meldung_nach_Import, 2);

    EXPECT_SAYS(
        Run(import, "9;10;Jugend\n10;20\n11;30\n50;40\n50;41\n"),
        "Import from " + Path +
            "\n\nBank\nImported 2 bookings. \n\nRows that were not taken: 2\nLine 2: The booking with the ID 10 is "
            "locked.\n"
            "Line 3: The booking with the ID 11 is locked.\n\nRows left out, so that these bookings stay as they "
            "are: 1. To import one as a new booking, delete its ID in the file.\nLine 5: 50, ");
    EXPECT_EQ(Show(resting.Buchungen, "Betrag, Kommentar, Bereich"), "10,00||Jugend");
    EXPECT_EQ(open.Klassifizierungen.at(0).ID,
              Projekt.Ordner_Klassifizierung[0].FindKlassifizierung("Jugend")->GetId());
    EXPECT_EQ(Show(Bank.Buchungen, "Betrag"), "2,00; 3,00");
    EXPECT_EQ(Show(Imported(), "ID, Betrag, Kommentar"), "50|40,00|Regel");

    const ScopedValue inPlace(g_Options.Import_erstellt_neue_Buchungsgruppe, false);
    Document.SetModifiedFlag(false);
    Run(import, "9;11\n");
    EXPECT_TRUE(Document.IsModified());
}

TEST_F(Importe, EditsThatCannotTakeEffectAreNamed) {
    auto& above = AddBuchung(Bank, {2024, 1, 1}, "100+19", "4930", "1600");
    auto& below = AddBuchung(above, {2024, 1, 2}, "10", "1200", "1600");
    Change(below, [&] { below.Buchungstext_ubernehmen = true; });
    auto& split = AddBuchung(Bank, {2024, 1, 3}, "119", "4930", "1600");
    Change(split, [&] { split.Split[Soll] = 19, split.SetKonto(SollSplit, "1576"); });
    for (auto account : {"1410", "1420"}) Change(Konto(account), [&] { Konto(account).Externe_ID = "1400"; });
    auto& import = Define(Bank, "ID, Amount, Debit account number, Credit account number, booking text, Comment");
    const CString said = Run(import,
                             "9;7;4930;1600;;C:\\neu\n10;viel;1200;1600;Text;neu\n11;105;4930;1600\n"
                             "11;19;1576;1600\n10;11;1400;1410\n");
    EXPECT_SAYS(
        said,
        "not taken: 1\nLine 3: This row is a re-posting or a part of the booking with the ID 11. An import does "
        "not change it.\n\nRows left out, so that these bookings stay as they are: 1. To import one as a new booking, "
        "delete its ID in the file.\nLine 5: 10, 02.01.2024, \n\nValues that could not be taken over: "
        "3\nLine 1: The booking with the ID 9 has a formula, which gives its amount.\nLine 2: \"viel\" can't be "
        "read (Amount).\nLine 2: The booking with the ID 10 takes this over from the booking above it: booking "
        "text\n\nRows of re-postings and parts of bookings, left out because nothing was edited in them: 1");
    EXPECT_EQ(above.Kommentar + below.Kommentar, "C:\r\neuneu");
    EXPECT_SAYS(Run(import, "11;119;1400;1600\n"), "Line 1: The number 1400 means more than one account.");
    EXPECT_EQ(Show(Bank.Buchungen, "Betrag, Soll Kontonummer"), "119,00|4930; 119,00|4930");
    // Without a date, or with the date that files use for none, a booking would count nowhere. A spreadsheet drops
    // leading zeros.
    Change(Konto("1210"), [&] { Konto("1210").ID = "0420"; });
    Change(split, [&] { split.Belegnummer = "0042", split.SetProperty("Bereich", "0100"); });
    auto& dates = Define(Bank, "ID, Date, Debit account number, Document number, Bereich");
    EXPECT_SAYS(Run(dates, "9;;4930;007;\n11;01.01.1999;420;42;100\n"),
                "be taken over: 2\nLine 1: \"\" can't be read (Date).\nLine 2: \"01.01.1999\" can't be read (Date).");
    EXPECT_EQ(Show(Bank.Buchungen, "Datum, Soll, Belegnummer, Bereich"),
              "01.01.2024|4930 Bürobedarf|007|; 03.01.2024|0420 Sparkonto|0042|0100");

    // A new row: a path has no line breaks.
    Run(Define(Bank, "Document, Comment"), "2026\\november\\r1.pdf;a\\n b\n");
    EXPECT_EQ(Imported()[0].Dokument + Imported()[0].Kommentar, "2026\\november\\r1.pdfa\r\nb");
}

TEST_F(Importe, RowsWhoseIdsOnlyBeginAlikeDoNotOverwriteEachOther) {
    auto& import = Define(Bank, "ID, Amount");
    EXPECT_SAYS(Run(import, "20250303000001;1\n20250303000002;2\n2025-001;3\n2025-002;4\n 0050 ;5\nnew;6\n"),
                "not taken: 4\nLine 1: \"20250303000001\" can't be the ID");
    EXPECT_EQ(Show(Imported(), "ID, Betrag"), "50|5,00; 51|6,00");
}

TEST_F(Importe, FileIsDeletedOnlyWhenAllOfItWasTaken) {
    auto& import = Define(Bank, "booking text, Comment");
    Add<CZusatzspalte>(Feld(import, "booking text"), 2);
    import.Datei_nach_Import_loschen = true;
    const struct {
        CString File, Texts, Said;
        std::optional<int> Patience = {};
    } cases[] = {
        {"a;\nb;\n\n \n", "a; b", ""},
        {"a;\n\nb;\n", "a", "Line 2 is empty"},
        {"\"a\nb\";\nshort\nc;\n", "a/b; c", "taken: 1\nLine 3: The row has no column 2."},
        {"a;\n\"b\n\";\"c\nd;\n", "a", "A quote opens in line 3"},
        {"a;\n\"b;\nc;\n\"d\";\n", "a", "A quote opens in line 2"},
        {"a;\rb;\r", "a; b", ""},
        {"a;\nb;\nc;\n", "a; b", "cancelled. Nothing was read from line 3 on", 2},
        {RepeatStr("short\n", 12), "", "Line 10: The row has no column 2.\n...\n"},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.File);
        User.Patience = c.Patience;
        while (!Bank.Buchungsgruppen.IsEmpty()) DeleteEntry(Bank.Buchungsgruppen[0]);
        const CString said = Run(import, c.File);
        EXPECT_EQ(Bank.Buchungsgruppen.IsEmpty() ? CString() : Show(Imported(), "Buchungstext"), c.Texts);
        EXPECT_SAYS(said, c.Said);
        EXPECT_EQ(said.Contains("The file was not deleted"), !c.Said.empty());
        EXPECT_TRUE(FileExists(Path)) << "its bookings are not saved yet";
        ASSERT_TRUE(Document.OnSaveDocument(Folder + "saved.pek"));
        EXPECT_EQ(FileExists(Path), !c.Said.empty());
    }
    // The next file is read before the bookings of the first are saved.
    Run(import, "a;\n");
    import.Dateiname = Folder + "next.csv";
    std::ofstream(import.Dateiname) << "b;\n";
    Run(import);
    ASSERT_TRUE(Document.OnSaveDocument(Folder + "saved.pek"));
    EXPECT_FALSE(FileExists(Path) || FileExists(import.Dateiname));
}

TEST_F(Importe, FileThatGrewWhileItWasReadStays) {
    struct Bystander : ScriptedUser {
        std::unique_ptr<Progress> ShowProgress(const CString& title) override {
            std::ofstream(File, std::ios::app) << "b\n";
            return ScriptedUser::ShowProgress(title);
        }
        CString File;
    } user;
    user.File = Path;
    auto& import = Define(Bank, "booking text");
    import.Datei_nach_Import_loschen = true;
    Run(import, "a\n");
    EXPECT_EQ(Show(Imported(), "Buchungstext"), "a");
    ASSERT_TRUE(Document.OnSaveDocument(Folder + "saved.pek") && FileExists(Path));
    EXPECT_SAYS(user.Said.at(0), "not deleted");
}

TEST_F(Importe, SaysWhyItReadsNothing) {
    auto& import = Define(Bank, "booking text");
    EXPECT_SAYS(Run(import), "does not exist");
    for (const CString& name : {Folder, CString("/dev/null")}) {
        import.Dateiname = name;
        EXPECT_SAYS(Run(import), "can't be read");
    }

    import.Dateiname = Folder + "*.csv";
    EXPECT_SAYS(Run(import, "another file\n"), "does not exist");

    import.Dateiname = Path;
    EXPECT_SAYS(Run(import, std::string("\xFE\xFF\0a\0b\0\n", 8)), "can't be read");
    EXPECT_SAYS(Run(import, std::string("a\0b\0\n\0", 6)), "can't be read");
    import.Programm_vor_Import_starten = true;
    import.Programm = Folder + "missing";
    EXPECT_SAYS(Run(import, "of last time\n"), "can't be started");
    import.Programm = "sleep 30";
    User.Patience = 0;
    EXPECT_EQ(Run(import), "");

    User.Patience = {};
    import.Programm_vor_Import_starten = false;
    Change(Bank, [&] { Bank.fixiert = true; });
    EXPECT_SAYS(Run(import), "fixed");

    auto& without = Define(*InsertNew<CBuchungsgruppe>(GetBuchungen()));
    Add<CSuchtext>(Feld(without, "booking text"), 0).Alternativtext = "always";
    Add<CZusatzspalte>(Feld(without, "Comment"), 2);
    EXPECT_SAYS(Run(without, "Date;Amount\n"), "no column is chosen");
    EXPECT_SAYS(Run(without, "Date,Amount\n"), "Is the separator right");
    EXPECT_TRUE(Bank.Buchungsgruppen.IsEmpty());
}

TEST_F(Importe, AccountsClassificationsAndCostCentres) {
    auto& accounts = Define(GetKonten(), "ID, Bezeichnung, Fester Wert");
    EXPECT_EQ(accounts.Felder.GetCount(), 15u);
    accounts.Oben_einfugen = true;
    EXPECT_SAYS(Run(accounts, " 1200 ;Zweite Bank\n 7000; Neu ;1.500\n7000;Doppelt\n;Ohne\n;Auch ohne\n"),
                "taken: 2\nLine 1: The account number 1200 is taken.\nLine 3: The account number 7000 is taken.");
    EXPECT_TRUE(Show(GetKonten().Konten, "ID, Bezeichnung").starts_with("|Auch ohne; |Ohne; 7000|Neu; |Bestand"));
    EXPECT_EQ(Konto("7000").Fester_Wert, 1500);
    EXPECT_EQ(Konto("7000").Vorschauen.GetCount(), 1u);

    auto& folder = Projekt.Ordner_Klassifizierung[0];
    auto& classes = Define(folder, "ID, Bezeichnung");
    EXPECT_EQ(Show(classes.Felder, "Importname"), "ID; Bezeichnung; Kommentar in Berichten anzeigen; Kommentar");
    classes.Trennzeichen = "Tabulator";
    EXPECT_EQ(Run(classes, "3\tA;B\n3\tC\n"), "");
    EXPECT_EQ(Show(folder.Klassifizierungen, "ID, Bezeichnung"), "|Verein; |Jugend; 3|A;B; 3|C");

    CTreeDocument old("Ordner_Kostenstelle");
    auto& centres = Define(old.GetRootEntry(), "Bezeichnung");
    centres.Trennzeichen = "unknown";
    Run(centres, "a;b,c\n");
    EXPECT_EQ(Show(old.GetRoot<COrdner_Kostenstelle>().Kostenstellen, "Bezeichnung"), "a;b,c");
}

TEST_F(Importe, AtOpeningItAsksBeforeItStartsOrDeletes) {
    ManualClock clock;
    auto define = [&](CBuchungsgruppe & group) -> auto& {
        auto& import = Define(group, "booking text");
        import.immer_beim_Offnen_des_Projektes_importieren = true;
        return import;
    };
    auto& fetching = define(*InsertNew<CBuchungsgruppe>(GetBuchungen()));
    fetching.Programm_vor_Import_starten = fetching.Datei_nach_Import_loschen = true;
    fetching.Programm = "cp " + Folder + "fetched.csv " + Path;
    // These imports start no program: two do not find their file, one does, and two lie in groups where no import runs.
    for (const char* name : {"missing.csv", "b*.csv", "bank.csv"}) define(Bank).Dateiname = Folder + name;
    for (bool fixed : {false, true}) {
        auto& group = *InsertNew<CBuchungsgruppe>(Bank);
        define(group).Dateiname = Folder + "bank.csv";
        group.auswerten = group.fixiert = fixed;
    }
    std::ofstream(Folder + "bank.csv") << "Beitrag\n";
    std::ofstream(Folder + "fetched.csv") << "Beitrag, geholt\n";
    Write("of last time\n");

    auto open = [&](const CString& name, std::vector<UserInterface::Answer> answers, bool asPattern = false) {
        EXPECT_TRUE(Document.SaveCopy(Folder + name));
        User.Said.clear(), User.Answers = answers;
        CTreeDocument opened;
        EXPECT_TRUE(asPattern ? opened.ReadAsTemplate(Folder + name) : opened.OnOpenDocument(Folder + name));
        clock.Advance(2000);
        g_Jobs.ProcessDueJobs();
        EXPECT_EQ(User.Said.size(), answers.size());
        int count = 0;
        ForEach<CBuchung>(opened.GetRootEntry(), [&](CBuchung& b) { count += b.Buchungstext.starts_with("Beitrag"); });
        EXPECT_TRUE(asPattern || opened.Save());
        return count;
    };
    using enum UserInterface::Answer;
    EXPECT_EQ(open("a.xpek", {}, true), 0);
    EXPECT_EQ(open("a.xpek", {No}), 1);
    EXPECT_SAYS(User.Said.at(0), "delete the file\n" + Path);
    EXPECT_SAYS(User.Said.at(0), fetching.Programm);
    EXPECT_EQ(open("a.xpek", {}), 1);
    EXPECT_EQ(ReadWholeFile(Path.c_str()), "of last time\n");

    EXPECT_EQ(open("b.pek", {Yes}), 2);
    EXPECT_FALSE(FileExists(Path));
    EXPECT_EQ(open("b.pek", {}), 2);
    fetching.Programm += " -f";
    EXPECT_EQ(open("b.pek", {No}), 1);

    Run(fetching);
    EXPECT_TRUE(Document.GetPermissions().Ask(fetching.GetOutsideAction()));
}

TEST_F(Importe, PropertiesReadAmountsAndDatesAlikeEverywhere) {
    SetRegionalSettings(RegionalSettings::American());
    CBuchung b;
    for (auto [text, day] : {std::pair("05.03.24", 5), {"13.03.2024 10:00", 13}, {"2024.03.06", 6}, {"03/07/24", 7}}) {
        b.SetProperty("Date", text);
        EXPECT_EQ(b.Datum, COleDateTime(2024, 3, day)) << text;
    }
    b.SetProperty("überprüft am", "05.03.24");
    EXPECT_EQ(b.uberpruft_am, COleDateTime(2024, 3, 5));
    for (auto name : {"Betrag als Zahl", "Soll Split", "Credit split percentage"}) b.SetProperty(name, "7.125");
    EXPECT_EQ(b.Betrag_als_Zahl, 7125);
    EXPECT_EQ(b.Split, (std::array{7.125, 7.125}));
    b.SetProperty("Amount", "1 250,50-");
    EXPECT_EQ(b.Betrag_als_Zahl, -1250.5);
    SetRegionalSettings(RegionalSettings::German());
}

TEST_F(Importe, TellsWhatNeedsALook) {
    SetDatumsbereich({2025, 1, 1}, {2025, 12, 31});
    auto& import = Define(Bank, "Date, Amount, Debit split percentage");
    import.Datei_nach_Import_loschen = true;
    const CString said = Run(import, "30.12.2024;14,85;19 %\n02.01.2025;EUR 5,00;\n20250105;1,00;full\n");
    EXPECT_SAYS(said,
                "taken over: 3\nLine 2: \"EUR 5,00\" can't be read (Amount).\nLine 3: \"full\" can't be read (Debit "
                "split percentage).\nLine 3: \"20250105\" can't be read");
    EXPECT_SAYS(said, "outside the project's date range: 1");
    EXPECT_SAYS(said, "not deleted");

    // Money in and out in two columns, of which one may hold a dash.
    auto& signs = Define(Bank, "Date");
    for (int column : {2, 3}) Add<CVorzeichen>(Feld(signs, "Amount"), column);
    EXPECT_SAYS(Run(signs, "02.01.2025;-;5,00\n02.01.2025;;EUR -17,00\n02.01.2025;5,11 S;\n02.01.2025;;\n"),
                "taken over: 2\nLine 2: \"EUR -17,00\" can't be read (Amount).\nLine 3: \"5,11 S\" can't be read");
    EXPECT_EQ(Show(Imported(), "Betrag"), "5,00; 0,00; 0,00; 0,00");
}

TEST_F(Importe, ADateThatCanBeReadInOneWayTellsHowTheOthersAreMeant) {
    auto& import = Define(Bank, "Date, booking text");
    const auto run = [&](const RegionalSettings& settings, const std::string& text) {
        SetRegionalSettings(settings);
        Run(import, text);
        SetRegionalSettings(RegionalSettings::German());
        return Show(Imported(), "Datum");
    };
    EXPECT_EQ(run(RegionalSettings::American(), ";none\n01/02/2026;a\n31/12/2026;b\n12/13/2026;c\n"),
              "??.??.????; 01.02.2026; 31.12.2026; 13.12.2026");
    EXPECT_EQ(run(RegionalSettings::German(), "1/2/2026 10:00;a\n12/31/2026;b\n"), "02.01.2026; 31.12.2026");
    EXPECT_EQ(run(RegionalSettings::German(), "01/02/26;a\n12/31/26;b\n"), "02.01.2026; 31.12.2026");
    EXPECT_EQ(run(RegionalSettings::American(), "01/02/2026;a\n2026/12/31;b\n03.04.2026;c\n"),
              "02.01.2026; 31.12.2026; 03.04.2026");
    EXPECT_EQ(run(RegionalSettings::American(), "Date;text\n01/02/2026;a\n31/12/2026;b\n"),
              "??.??.????; 01.02.2026; 31.12.2026");
    EXPECT_EQ(run(RegionalSettings::American(), "1st quarter;\n2026-01-01;a\n01/02/2026;b\n31/12/2026;c\n"),
              "??.??.????; 01.01.2026; 01.02.2026; 31.12.2026");
}

TEST_F(Importe, AnAmountThatCanBeReadInOneWayTellsHowTheOthersAreMeant) {
    auto &import = Define(Bank, "Amount"), &signs = Define(Bank);
    for (int column : {1, 2}) Add<CVorzeichen>(Feld(signs, "Amount"), column);
    const struct {
        RegionalSettings Settings;
        std::string File;
        CString Amounts;
    } cases[] = {
        {RegionalSettings::American(), "14.875;\n12.5;\n", "14,88; 12,50"},
        {RegionalSettings::American(), "14,875;\n12,5;\n", "14,88; 12,50"},
        {RegionalSettings::German(), "1,500;\n1,500.00;\n", "1500,00; 1500,00"},
        {RegionalSettings::German(), "1.500;\n12,50;\n", "1500,00; 12,50"},
        {RegionalSettings::German(), "200.-;\n1.500;\n", "200,00; 1500,00"},
    };
    for (auto& c : cases)
        for (auto definition : {&import, &signs}) {
            SetRegionalSettings(c.Settings);
            Run(*definition, c.File);
            SetRegionalSettings(RegionalSettings::German());
            EXPECT_EQ(Show(Imported(), "Betrag"), c.Amounts) << c.File;
        }
    // A text that shows the amount, too, is taken as it stands.
    Feld(import, "booking text").Spalte_in_Textdatei = 1;
    Run(import, "14.875;\n12.5;\n");
    EXPECT_EQ(Show(Imported(), "Buchungstext"), "14.875; 12.5");
}

TEST_F(Importe, NarrowBlankAndMinusSignKeepTheirMeaning) {
    Run(Define(Bank, "Amount"),
        "1\xE2\x80\xAF"
        "250,50\n12,50\xE2\x88\x92\n");
    EXPECT_EQ(Show(Imported(), "Betrag"), "1250,50; -12,50");
}

TEST_F(Importe, ALetterAndItsAccentAreOne) {
    Run(Define(Bank, "booking text"), "Mu\xCC\x88ller, Cafe\xCC\x81\n");
    EXPECT_EQ(Show(Imported(), "Buchungstext"), "Müller, Café");
}

TEST_F(Importe, ExportedBookingsComeBackAsUpdates) {
    auto& paper = AddBuchung(Bank, {2024, 2, 1}, "119", "4930", "1200");
    Change(paper,
           [&] { paper.Buchungstext = "Papier; \"weiß\"", paper.Split[Soll] = 19, paper.SetKonto(SollSplit, "1576"); });
    AddBuchung(Bank, {2024, 3, 5}, "1080", "1200", "8010");
    auto& exported = *InsertNew<CExport>(Bank);
    exported.Dateiname = Path;
    exported.Textfelder_mit_Anfuhrungsstrichen = exported.Kopfzeile_erstellen = true;
    exported.Extra1 = false;
    exported.RunExport();

    auto& import = Define(Bank);
    import.Textdatei_enthalt_eine_Kopfzeile = true;
    const auto names = ReadSpaltennamen({{}, Path, ';'});
    for (auto& field : import.Felder)
        field.Spalte_in_Textdatei = static_cast<int>(std::ranges::find(names, field.Importname) - names.begin()) + 1;
    CString text = ReadWholeFile(Path.c_str());
    text.Replace("1080,00", "1090,00");
    EXPECT_EQ(Run(import, text), "");
    EXPECT_TRUE(Bank.Buchungsgruppen.IsEmpty());
    EXPECT_EQ(Show(Bank.Buchungen, "Datum, Betrag, Soll Kontonummer, Soll Split Prozent, Buchungstext"),
              "01.02.2024|119,00|4930|19,0|Papier; \"weiß\"; 05.03.2024|1090,00|1200|0,0|");
}

TEST_F(Importe, SplitPartsInRowsOfTheirOwnAreWholeAgainInOtherBooks) {
    auto& sale = AddBuchung(Bank, {2024, 2, 1}, "100.01", "1200", "8010");
    Change(sale, [&] {
        sale.Split = {19, 7};
        sale.SetKonto(SollSplit, "1576"), sale.SetKonto(HabenSplit, "1600");
    });
    auto& exported = *InsertNew<CExport>(Bank);
    exported.Dateiname = Path, exported.Kopfzeile_erstellen = exported.Extra1 = true;
    exported.RunExport();
    DeleteEntry(sale);

    auto& import = Define(Bank);
    import.Textdatei_enthalt_eine_Kopfzeile = true;
    for (int column = 0; auto& name : ReadSpaltennamen({{}, Path, ';'}))
        if (++column; name != "Debit Credit Indicator" && name != "Date (short form)")
            Feld(import, name).Spalte_in_Textdatei = column;
    EXPECT_EQ(std::ranges::count(ReadWholeFile(Path.c_str()), '\n'), 4);
    EXPECT_EQ(Run(import), "");
    EXPECT_EQ(Show(Imported(), "Betrag, Soll Split Kontonummer, Haben Split Kontonummer"), "100,01|1576|1600");

    // Without the percentages, the whole amount would go to the main accounts.
    DeleteEntry(*Bank.Buchungsgruppen.First());
    for (auto name : {"Debit split percentage", "Credit split percentage"}) Feld(import, name).Spalte_in_Textdatei = 0;
    EXPECT_SAYS(Run(import), "left out, so that these bookings stay as they are: 2");
    EXPECT_EQ(Show(Imported(), "Betrag"), "77,50");
}
