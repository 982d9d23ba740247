#include "Importe.h"
#include "classification/COrdner_Kostenstelle.h"
#include "platform/CArchive.h"
#include "project/Kostenstellen.h"
#include "tree/Paste.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"

namespace {

// Reads the record, which has to come out the same again.
template <class T>
std::unique_ptr<T> Load(const CArchive& stored, int version) {
    auto entry = std::make_unique<T>();
    FromRecordAndBack(*entry, stored.GetBytes(), version);
    return entry;
}

// The note's class is the archive's first object, and the note its second.
CArchive& BeginRule(CArchive& stored) {
    stored << 1 << 1;
    CDataNote::Now(17, "").Store(stored);
    return stored << uint16_t(2) << CString("Regel") << CString("Zweck") << 3;
}

}  // namespace

TEST(ImportRecords, DefinitionsWrittenByHand) {
    for (int version : {1, 4, 5, 8}) {
        SCOPED_TRACE(version);
        CArchive stored;
        stored << version;
        if (version >= 4) CDataNote::Now(5, "").Store(stored);
        stored << CString("a.csv") << CString("Comma") << 1;
        if (version >= 4) stored << 0 << 1 << CString("holen") << 0;
        if (version == 8) stored << 0 << 1;
        if (version != 5) {
            stored.WriteClass("CObArray", 0), stored.WriteCount(1), stored.WriteClass("CImport_Feld");
            stored << 6;
            CDataNote::Now(6, "").Store(stored);
            stored << CString("Amount") << CString("Betrag") << 4;
            for (int list = 0; list < 2; ++list) stored.WriteClass("CObArray", 0), stored.WriteCount(0);
        }
        EXPECT_EQ(ToXml(*Load<CImport_aus_Textdatei>(stored, version), "I"),
                  CString(R"(<I TypeOf="Import_aus_Textdatei" Textdatei_enthalt_eine_Kopfzeile="Y")") +
                      (version >= 4 ? R"( Programm_vor_Import_starten="Y" Warten_nach_Programmausfuhrung="N")" : "") +
                      (version == 8 ? R"( Oben_einfugen="Y")" : "") +
                      "><Dateiname>a.csv</Dateiname><Trennzeichen>Comma</Trennzeichen>" +
                      (version >= 4 ? "<Programm>holen</Programm>" : "") +
                      (version == 5 ? ""
                                    : R"(<Import_Feld TypeOf="Import_Feld" Spalte_in_Textdatei="4">)"
                                      "<Importname>Amount</Importname>"
                                      "<Spaltenname_in_Textdatei>Betrag</Spaltenname_in_Textdatei></Import_Feld>") +
                      "</I>");
    }
}

TEST(ImportRecords, RulesWrittenByHand) {
    const CString names = "><Bezeichnung>Regel</Bezeichnung><Spaltenname_in_Textdatei>Zweck</Spaltenname_in_Textdatei>";
    CArchive sign, search, range;
    BeginRule(sign) << 1 << CString("S") << 0 << 0 << CString("H") << 1;
    const auto rule = Load<CVorzeichen>(sign, 1);
    EXPECT_EQ(rule->GetId(), 17);
    EXPECT_EQ(ToXml(*rule, "R"), R"(<R TypeOf="Vorzeichen" Spalte_in_Textdatei="3" fester_Wert_="Y" Betrag_="N")" +
                                     names + "<Groesserwert>S</Groesserwert><Kleinerwert>H</Kleinerwert></R>");
    EXPECT_EQ(*rule->CreateDataSource()->GetData(COleDataObject::PlainText),
              "Bezeichnung:\tRegel\r\nSpaltenname in Textdatei:\tZweck\r\nfester Wert : ja\r\nGroesserwert:\tS\r\n"
              "Betrag : nein\r\nfester Wert: nein\r\nBetrag: ja\r\n");

    const CString values = "<Wert>w</Wert><Alternativtext>a</Alternativtext></R>";
    BeginRule(search) << CString("MIETE") << 0 << 1 << CString("w") << CString("a");
    EXPECT_EQ(ToXml(*Load<CSuchtext>(search, 1), "R"),
              R"(<R TypeOf="Suchtext" Spalte_in_Textdatei="3" gesuchten_Text_ubernehmen="N")"
              R"( anderen_Text_ubernehmen="Y")" +
                  names + "<Suchtext_>MIETE</Suchtext_>" + values);
    BeginRule(range) << 100 << 999 << 0 << 1 << CString("w") << CString("a");
    EXPECT_EQ(ToXml(*Load<CNummernkreis>(range, 1), "R"),
              R"(<R TypeOf="Nummernkreis" Spalte_in_Textdatei="3" min_Nummer="100" max_Nummer="999")"
              R"( Nummer_ubernehmen="N" Text_ubernehmen="Y")" +
                  names + values);
}

TEST_F(Importe, FileIsSplitIntoRows) {
    const std::pair<CString, CString> cases[] = {
        {"a;;b;\r\n c \n", "1:a||b|\n2: c \n"},
        {"\"a \"\"b\"\"; c\";\"\";\"\"\"\";\"d\"e\"", "1:a \"b\"; c||\"|de\"\n"},
        {"Monitor 27\" matt;1\nb;2", "1:Monitor 27\" matt|1\n2:b|2\n"},
        {"\"a\r\n\r\nb\";c\n\"\"\nd\n\ne", "1:a\n\nb|c\n4:\n5:d\n"},
    };
    for (auto& [text, expected] : cases) {
        Write(text);
        Importdatei file;
        ASSERT_TRUE(file.Open({{}, Path, ';'}));
        CString read;
        for (Importzeile row; file.Read(row) == Importdatei::Row; read += "\n")
            for (auto& field : row) read += (&field == &row[0] ? std::to_string(file.GetLine()) + ":" : "|") + field;
        EXPECT_EQ(read, expected);
    }
}

TEST(Importregeln, GiveTheirValues) {
    CVorzeichen sign;
    CSuchtext search;
    CNummernkreis range;
    search.Suchtext_ = "MIETE", range.min_Nummer = 50, range.max_Nummer = 999;
    search.Wert = range.Wert = "Wert", search.Alternativtext = range.Alternativtext = "sonst";
    using Cases = std::initializer_list<std::pair<CString, CString>>;
    auto expect = [](Spaltenregel& rule, Cases cases) {
        rule.Spalte_in_Textdatei = 2;
        for (auto& [cell, value] : cases) EXPECT_EQ(rule.GetImportValue({"", cell}), value) << cell;
    };
    EXPECT_EQ(sign.GetImportValue({"1"}) + search.GetImportValue({"MIETE"}) + range.GetImportValue({"60"}),
              "sonstsonst");

    expect(sign, {{"-7.5", "7,5000"}, {"0", "0,0000"}, {"1.080", "1080,0000"}, {"+", ""}, {"12 Stück", ""}});
    sign.Groesser = {true, "S", true}, sign.Kleiner = {false, "H", false};
    expect(sign, {{"-0,00", "S"}, {"12,50-", ""}});

    expect(search, {{"Auftrag MIETE Mai", "MIETE"}, {"Miete", "sonst"}});
    expect(range, {{"Rechnung 7 Nr.4711 471 vom 3.5.", "471"},
                   {"RE-081", "81"},
                   {"RE815", "815"},
                   {"60a 50", "50"},
                   {"a_b", "sonst"}});
    search.gesuchten_Text_ubernehmen = range.Nummer_ubernehmen = false;
    expect(search, {{"MIETE", "sonst"}}), expect(range, {{"60", "sonst"}});
    search.anderen_Text_ubernehmen = range.Text_ubernehmen = true;
    expect(search, {{"MIETE", "Wert"}}), expect(range, {{"60", "Wert"}});
}

TEST_F(Importe, FieldTakesItsColumnOrTheFirstValueOfARule) {
    auto& field = Feld(Define(Bank), "Comment");
    Add<CZusatzspalte>(field, 0).Prefix = "never";
    Add<CZusatzspalte>(field, 2), Add<CZusatzspalte>(field, 3).Prefix = "p";
    EXPECT_FALSE(field.HasSource());
    Add<CSuchtext>(field, 1).Suchtext_ = "a", Add<CSuchtext>(field, 1).Suchtext_ = "b";
    EXPECT_EQ(field.GetWert({"ba", "", ""}), "a\r\np");
    EXPECT_EQ(field.GetWert({"c", "x", "y"}), "x\r\npy");
    field.Spalte_in_Textdatei = 2;
    EXPECT_EQ(field.GetWert({"a", "", "y"}), "\r\npy");
}

// Without the column, the new rule would do nothing, and money that goes out would come in with its sign.
TEST_F(Importe, NewRuleTakesOverTheColumnOfItsField) {
    auto& field = Feld(Define(Bank), "Amount");
    field.Spaltenname_in_Textdatei = "Betrag", field.Spalte_in_Textdatei = 2;
    auto& sign = *InsertNew<CVorzeichen>(field);
    EXPECT_EQ(sign.Spaltenname_in_Textdatei, "Betrag");
    EXPECT_EQ(field.Spaltenname_in_Textdatei, "");
    EXPECT_EQ(field.GetWert({"", "-320,00"}), "320,0000");
    EXPECT_EQ(InsertNew<CSuchtext>(field)->Spalte_in_Textdatei, 0);
}

TEST_F(Importe, StandardFieldsComeOnceAndCopiesKeepTheirs) {
    auto& import = Define(Bank);
    EXPECT_EQ(Show(import.Felder, "Importname"),
              "Amount; Debit account number; Credit account number; Debit split account number; "
              "Debit split percentage; Credit split account number.; Credit split percentage; ID; Date; booking text; "
              "Document number; Is open position; Document; Bereich; Kostenstelle; Comment");
    auto& field = import.Felder[0];
    for (int command : {Cmd::ImportFieldNewSign, Cmd::ImportFieldNewExtraColumn, Cmd::ImportFieldNewNumberRange})
        field.OnCommand(command);
    EXPECT_TRUE(field.Importfelderganzungen[0].IsA<CNummernkreis>());
    PasteData(field.Importfelderganzungen[0], *CSuchtext().CreateDataSource());
    EXPECT_TRUE(field.Importfelderganzungen[1].IsA<CSuchtext>());

    auto copy = PasteData(import, *import.CreateDataSource());
    ASSERT_EQ(copy, &Bank.Importe[1]);
    EXPECT_EQ(ToXml(*copy, "I"), ToXml(import, "I"));
    EXPECT_FALSE(PasteData(GetBuchungen(), *import.CreateDataSource()));
}

TEST(Kostenstellenimport, GoesToTheClassificationFolder) {
    CProjekt project;
    project.Ordner_Kostenstelle.Attach(project, 0, std::make_unique<COrdner_Kostenstelle>());
    auto import = std::make_unique<CImport_aus_Textdatei>();
    import->Dateiname = "stellen.txt";
    project.Ordner_Kostenstelle[0].Importe.Attach(project.Ordner_Kostenstelle[0], 0, std::move(import));
    KonvertiereKostenstellen(project);
    ASSERT_EQ(project.Ordner_Klassifizierung[0].Importe.GetCount(), 1u);
    EXPECT_EQ(project.Ordner_Klassifizierung[0].Importe[0].Dateiname, "stellen.txt");
}
