#include <sys/resource.h>

#include <csignal>

#include "export/Exportprojekt.h"
#include "groups/CBuchungsgruppe.h"
#include "platform/Regional.h"
#include "util/Guards.h"

using enum UserInterface::Answer;

TEST_F(Exporte, SplitPartsAndRePostingsAreRowsOfTheirOwnAndTheFilterCounts) {
    auto& power = Book({2024, 2, 11}, "100+7", "4240", "1200", "Verein");
    AddUmbuchung(power, 7, "1576", "4240");
    Book({2024, 2, 12}, "5", "4240", "");
    auto& definition = AddExport(GetBuchungen(), "Amount, Debit account number, Haben Kontonummer, Date, Bereich");
    SetDatumsbereich({2024, 2, 2}, {2024, 2, 28});
    const CString rest = "107,00;4240;1200;11.02.2024;Verein\r\n7,00;1576;4240;11.02.2024;Verein\r\n";
    EXPECT_EQ(Export(definition), "100,00;4930;1600;10.02.2024;Jugend\r\n19,00;1576;1600;10.02.2024;Jugend\r\n" + rest);
    definition.Extra1 = false;
    EXPECT_EQ(Export(definition), "119,00;4930;1600;10.02.2024;Jugend\r\n" + rest);
    EXPECT_EQ(User.Said.back(), "Rows written: 3\n" + definition.Dateiname +
                                    "\n\nBookings that were left out, because an account is missing: 1");
}

TEST_F(Exporte, AGroupWritesItsOwnBookingsAndNoneThatAreNotEvaluated) {
    auto& outer = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    auto& inner = *InsertNew<CBuchungsgruppe>(outer);
    AddBuchung(AddBuchung(outer, {2024, 5, 1}, "1", "4240", "1200"), {2024, 5, 1}, "2", "4240", "1200");
    AddBuchung(inner, {2024, 5, 1}, "3", "4240", "1200");
    auto &ofOuter = AddExport(outer, "Amount"), &ofInner = AddExport(inner, "Amount");
    EXPECT_EQ(Export(ofOuter), "1,00\r\n2,00\r\n3,00\r\n");
    Change(inner, [&] { inner.auswerten = false; });
    EXPECT_EQ(Export(ofOuter), "1,00\r\n2,00\r\n");
    Change(inner, [&] { inner.auswerten = true; }), Change(outer, [&] { outer.auswerten = false; });
    EXPECT_EQ(Export(ofInner), "");

    ofOuter.bei_jedem_Speichern_des_Projektes_exportieren = true;
    ofOuter.Dateiname = GetPath("never.txt");
    User.Said.clear();
    Document.OnSaveDocument(GetPath("a.pek"));
    EXPECT_TRUE(User.Said.empty());
}

TEST_F(Exporte, NoTextShiftsTheColumns) {
    auto& folder = Projekt.Ordner_Klassifizierung[0];
    DeleteEntry(folder.Klassifizierungen[1]);
    folder.Klassifizierungen[0].Kommentar = "ü\";1,5\t\r\nb";
    auto& definition = AddExport(folder, "ID, Kommentar, unbekannt");
    definition.Kopfzeile_erstellen = true;
    definition.Felder[0].OnDoubleClick();
    definition.Felder[2].Exportname = "27\"";
    const struct {
        const char* Separator;
        bool Quoted;
        const char* Text;
    } cases[] = {{"Semicolon", false, "Kommentar;27\"\r\nü\" 1,5\t\\n b;\r\n"},
                 {"Comma", false, "Kommentar,27\"\r\nü\";1.5\t\\n b,\r\n"},
                 {"semicolon", false, "Kommentar\t27\"\r\nü\";1,5 \\n b\t\r\n"},
                 {"Semicolon", true, "\"Kommentar\";\"27\"\"\"\r\n\"ü\"\";1,5\t\\n b\";\"\"\r\n"}};
    for (auto& c : cases) {
        definition.Trennzeichen = c.Separator, definition.Textfelder_mit_Anfuhrungsstrichen = c.Quoted;
        EXPECT_EQ(Export(definition), c.Text);
    }
}

TEST_F(Exporte, ACellIsCutOrGivenAndThenEditedByItsRulesTheNewestFirst) {
    auto& field = AddExport(GetKonten(), "ID").Felder[0];
    for (auto [from, to] : {std::pair("b", "cc"), {"", "x"}, {"aa", "b"}}) {
        field.OnCommand(Cmd::ExportFieldNewReplacement);
        field.Textaustausche[0].suchen_nach = from, field.Textaustausche[0].ersetzen_mit = to;
    }
    field.Zeichenanzahl_begrenzen = true, field.Anzahl_Zeichen = 5;
    EXPECT_EQ(field.MakeCell("aaaA\nb"), "ccaA\\");
    field.Anzahl_Zeichen = -1;
    EXPECT_EQ(field.MakeCell("aaa"), "");
    field.Exportinhalt_vorgeben = true, field.Exporttext = "ab";
    EXPECT_EQ(field.MakeCell("x"), "acc");
}

TEST_F(Exporte, ConditionsCompareTextsAndAllMustHoldAlsoOfColumnsThatAreOff) {
    auto& definition = AddExport(GetKonten(), "ID, Bezeichnung");
    definition.Felder[1].exportieren = false;
    auto &range = *InsertNew<CBedingung>(definition.Felder[0]), &name = *InsertNew<CBedingung>(definition.Felder[1]);
    range.Beziehung = ">=", range.Wert = "811";  // Eintritt, Getränke, Eröffnung, Durchlaufend
    const char* const cases[][3] = {
        {"=", "Eintritt", "8110"},  {"=", "eintritt", ""},           {"<>", "Eintritt", "812090009100"},
        {"<", "Eintritt", "9100"},  {"<=", "Eintritt", "81109100"},  {">", "Erz", "81209000"},
        {">", "Eröffnung", "8120"}, {">=", "Eröffnung", "81209000"}, {"==", "", "8110812090009100"}};
    for (auto [relation, value, expected] : cases) {
        name.Beziehung = relation, name.Wert = value;
        CString text = Export(definition);
        text.Replace("\r\n", "");
        EXPECT_EQ(text, expected) << name.GetCaption();
    }
}

TEST_F(Exporte, ConditionsOfMoreOrLessCompareAmountsAndDays) {
    SetDatumsbereich({2030, 1, 1}, {2030, 12, 31});
    Book({2030, 1, 20}, "1000", "4240", "1200"), Book({2030, 2, 3}, "99.5", "4240", "1200");
    const auto german = RegionalSettings::German(), american = RegionalSettings::American();
    const CScopeGuard back([&] { SetRegionalSettings(german); });
    const struct {
        const RegionalSettings& Region;
        const char *Field, *Relation, *Value, *Rows;
    } cases[] = {{german, "Amount", ">=", "500", "1000,00"},    {german, "Amount", "<=", "99,50", "99,50"},
                 {german, "Amount", "=", "1000", ""},           {german, "Date", ">", "20.1.30", "99,50"},
                 {german, "Soll", "<", "5", "1000,0099,50"},    {american, "Amount", ">", "99.5", "1000.00"},
                 {american, "Date", "<", "2/1/2030", "1000.00"}};
    for (auto& [region, field, relation, value, rows] : cases) {
        SetRegionalSettings(region);
        auto& definition = AddExport(GetBuchungen(), CString("Amount, ") + field);
        definition.Felder[1].exportieren = false;
        auto& condition = *InsertNew<CBedingung>(definition.Felder[1]);
        condition.Beziehung = relation, condition.Wert = value;
        CString text = Export(definition);
        text.Replace("\r\n", "");
        EXPECT_EQ(text, rows) << field << condition.GetCaption();
    }
}

TEST_F(Exporte, ItSaysHowManyBookingsItLeftOut) {
    SetDatumsbereich({2024, 3, 1}, {2024, 3, 31});
    for (int month : {3, 3, 4}) Book({2024, month, 2}, "1/0", "4240", "1200");
    EXPECT_EQ(Export(AddExport(GetBuchungen(), "Amount")), "100,00\r\n");
    ASSERT_EQ(User.Said.size(), 1u);
    EXPECT_TRUE(User.Said[0].Contains("2 bookings were left out"));
}

TEST_F(Exporte, AFailureLeavesTheOldFileAndStartsNoProgram) {
    auto& definition = AddExport(GetKonten());
    definition.Programm_nach_Export_starten = true;
    definition.Programm = "touch " + GetPath("started");
    WriteFileSafely(ToNewPath(definition.Dateiname), "old");
    {
        rlimit before;
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit small{1000, before.rlim_max};
        const auto handler = std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &small);
        const CScopeGuard restore([&] { setrlimit(RLIMIT_FSIZE, &before), std::signal(SIGXFSZ, handler); });
        definition.RunExport();
    }
    EXPECT_EQ(User.Said.size(), 1u);
    User.Patience = 3;
    EXPECT_EQ(Export(definition), "old");
    EXPECT_EQ(User.Said.size(), 1u);
    User.Patience = {};

    Document.OnSaveDocument(GetPath("a.pek"));
    const CString project = Read("a.pek");
    for (CString name : {CString(), GetPath("missing/out.txt"), GetPath("a.pek")}) {
        User.Said.clear();
        definition.Dateiname = name;
        definition.OnCommand(Cmd::ExportRun);
        ASSERT_EQ(User.Said.size(), 1u);
        EXPECT_TRUE(User.Said[0].Contains(name));
    }
    EXPECT_EQ(Read("a.pek"), project);
    EXPECT_FALSE(FileExists(GetPath("started")));
}

TEST_F(Exporte, TheProgramStartsInTheCurrentFolderOnceTheFileIsThere) {
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(ToRealPath(GetPath("")));
    const CScopeGuard back([&] { std::filesystem::current_path(before); });
    auto& definition = AddExport(Projekt.Ordner_Klassifizierung[0], "Bezeichnung");
    definition.Dateiname = "out.txt";
    definition.Programm_nach_Export_starten = true;
    definition.Programm = "/bin/cp out.txt \"a copy\"";
    EXPECT_EQ(definition.GetAction().File, GetPath("out.txt"));
    Export(definition);
    EXPECT_EQ(Read("a copy"), "Verein\r\nJugend\r\n");
    EXPECT_EQ(User.Said, std::vector{"Rows written: 2\n" + GetPath("out.txt")});

    definition.Programm = "./missing";
    Export(definition);
    ASSERT_EQ(User.Said.size(), 2u);
    EXPECT_TRUE(User.Said[1].ends_with("./missing"));
}

TEST_F(Exporte, SavingAsksOnceForEachAndOneThatFailsKeepsNoOtherFromRunning) {
    auto& failing = AddExport(GetBuchungen(), "ID", "missing/out.txt");
    auto& refused = AddExport(GetBuchungen(), "ID", "refused.txt");
    auto& allowed = AddExport(GetKonten(), "ID", "allowed.txt");
    AddExport(GetKonten(), "ID", "by hand.txt");
    for (auto each : {&failing, &refused, &allowed}) each->bei_jedem_Speichern_des_Projektes_exportieren = true;
    refused.Programm_nach_Export_starten = true, refused.Programm = "touch " + GetPath("started");
    auto save = [&](std::vector<UserInterface::Answer> answers) {
        User.Said.clear(), User.Answers = std::move(answers);
        std::filesystem::remove(ToRealPath(allowed.Dateiname));
        EXPECT_TRUE(Document.OnSaveDocument(GetPath("a.pek")));
        return User.Said.size();
    };
    EXPECT_TRUE(Document.SaveCopy(GetPath("copy.pek")));
    EXPECT_TRUE(User.Said.empty());

    ASSERT_EQ(save({Yes, No, Yes}), 4u);
    EXPECT_TRUE(User.Said[2].Contains(refused.Dateiname) && User.Said[2].Contains(refused.Programm));
    EXPECT_EQ(save({}), 1u);
    EXPECT_TRUE(FileExists(allowed.Dateiname));
    for (auto name : {"refused.txt", "started", "by hand.txt"}) EXPECT_FALSE(FileExists(GetPath(name))) << name;

    // A user who runs the export from the menu allows its command for later saves, but not another command.
    DeleteEntry(failing);
    Export(refused);
    std::filesystem::remove(ToRealPath(GetPath("started")));
    EXPECT_EQ(save({}), 0u);
    EXPECT_TRUE(FileExists(GetPath("started")));
    refused.Programm += "2";
    EXPECT_EQ(save({No}), 1u);
    EXPECT_FALSE(FileExists(GetPath("started2")));
}
