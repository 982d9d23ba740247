#include "classification/COrdner_Kostenstelle.h"
#include "export/Exportprojekt.h"
#include "groups/CBuchungsgruppe.h"
#include "platform/CArchive.h"
#include "project/Kostenstellen.h"
#include "templates/CMuster.h"
#include "templates/COrdner_Muster.h"
#include "tree/Paste.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"

namespace {

// The names of the columns, with those that are switched off in brackets.
CString GetColumns(const CExport& definition) {
    CString text;
    for (auto& field : definition.Felder) text += field.exportieren ? field.Feldname + "|" : "(" + field.Feldname + ")";
    return text;
}

void WriteList(CArchive& archive, const char* onlyChild) {
    archive.WriteClass("CObArray", 0);
    archive.WriteCount(1);
    archive.WriteClass(onlyChild);
}

}  // namespace

TEST(CExport, OldestRecordsWrittenByHand) {
    CArchive stored;
    stored << 1 << CString("a.txt") << CString("Comma") << 1;
    WriteList(stored, "CExport_Feld");
    stored << 2 << CString("ID") << CString("Nr");
    WriteList(stored, "CBedingung");
    stored << 1 << CString("<>") << CString("0");

    CExport definition;
    FromRecord(definition, stored.GetBytes());
    EXPECT_FALSE(definition.GetDataNote());
    EXPECT_EQ(ToXml(definition, "Export"),
              "<Export TypeOf=\"Export\" Kopfzeile_erstellen=\"Y\"><Dateiname>a.txt</Dateiname>"
              "<Trennzeichen>Comma</Trennzeichen><Export_Feld TypeOf=\"Export_Feld\"><Feldname>ID</Feldname>"
              "<Exportname>Nr</Exportname><Bedingung TypeOf=\"Bedingung\"><Beziehung>&amp;#60;&amp;#62;</Beziehung>"
              "<Wert>0</Wert></Bedingung></Export_Feld></Export>");
}

TEST(CExport, NewestRecordsWrittenByHand) {
    CArchive stored;
    stored << 8;
    CDataNote::Now(5, "Export").Store(stored);
    stored << CString("a.txt") << CString("Semicolon") << 0 << 1 << 0 << 1 << CString("send") << 0 << 1 << 0 << 1;
    WriteList(stored, "CExport_Feld");
    stored << 8;
    CDataNote::Now(6, "Export-Feld").Store(stored);
    stored << CString("ID") << CString() << 0 << 1 << 12 << 0 << CString("fest");
    WriteList(stored, "CBedingung");
    stored << 4;
    CDataNote::Now(7, "Bedingung").Store(stored);
    stored << CString("=") << CString("1");
    WriteList(stored, "CExport_Textaustausch");
    stored << 1;
    CDataNote::Now(8, "Export Textaustausch").Store(stored);
    stored << CString("a") << CString("b");

    CExport definition;
    FromRecord(definition, stored.GetBytes());
    EXPECT_EQ(ToXml(definition, "Export"),
              "<Export TypeOf=\"Export\" bei_jedem_Speichern_des_Projektes_exportieren=\"Y\" "
              "Programm_nach_Export_starten=\"Y\" Warten_nach_Programmausfuhrung=\"N\" Extra1=\"Y\" Extra3=\"Y\">"
              "<Dateiname>a.txt</Dateiname><Programm>send</Programm><Export_Feld TypeOf=\"Export_Feld\" "
              "exportieren=\"N\" Zeichenanzahl_begrenzen=\"Y\" Anzahl_Zeichen=\"12\"><Feldname>ID</Feldname>"
              "<Exporttext>fest</Exporttext><Bedingung TypeOf=\"Bedingung\"><Wert>1</Wert></Bedingung>"
              "<Export_Textaustausch TypeOf=\"Export_Textaustausch\"><suchen_nach>a</suchen_nach>"
              "<ersetzen_mit>b</ersetzen_mit></Export_Textaustausch></Export_Feld></Export>");
    EXPECT_EQ(ToRecord(definition), stored.GetBytes());
}

TEST_F(Exporte, ANewOneOfBookingsHasTheStandardColumnsAndSplitRows) {
    const CString main =
        "Amount|Debit Credit Indicator|Credit account number|Debit account number|Date|booking text|Document number|";
    GetBuchungen().OnCommand(Cmd::NewExport);
    auto& all = GetBuchungen().Exporte[0];
    EXPECT_EQ(GetColumns(all), main +
                                   "(Debit split account number)(Debit split percentage)(Credit split account number.)"
                                   "(Credit split percentage)(Date (short form))(ID)(Is open position)(Document)"
                                   "(Bereich)(Kostenstelle)(Comment)");
    EXPECT_TRUE(all.Extra1 && all.Felder[5].Zeichenanzahl_begrenzen);

    auto& own = AddExport(GetBuchungen(), "ID");
    own.OnCommand(Cmd::AddStandardFields);
    EXPECT_EQ(GetColumns(own), "ID|" + GetColumns(all));

    auto& group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    group.OnCommand(Cmd::NewExport);
    EXPECT_EQ(
        GetColumns(group.Exporte[0]),
        main +
            "Debit split account number|Debit split percentage|Credit split account number.|"
            "Credit split percentage|Date (short form)|ID|Is open position|Document|Bereich|Kostenstelle|Comment|");
    EXPECT_TRUE(group.Exporte[0].Extra1 && !group.Exporte[0].Felder[5].Zeichenanzahl_begrenzen);
}

TEST_F(Exporte, EveryOtherFolderOffersThePropertiesOfItsEntriesAndWritesThemAtEveryLevel) {
    const CTreeDocument old("Ordner_Kostenstelle");
    auto& centres = old.GetRootEntry();
    InsertNew<CKostenstelle>(*InsertNew<CKostenstelle>(centres))->Bezeichnung = "Lager";
    auto& templates = *InsertNew<COrdner_Muster>(Projekt);
    InsertNew<CMuster>(*InsertNew<CMuster>(templates))->Bezeichnung = "Miete";
    const struct {
        CTreeEntry& Owner;
        const EntryType& Kind;
        int Command;
        size_t Columns;
        long Lines;
        const char* LastLine;
    } cases[] = {{GetKonten(), CKonto::Type, Cmd::NewExport, 15, 30, "9100;;Durchlaufend;"},
                 {Projekt.Ordner_Klassifizierung[0], CKlassifizierung::Type, Cmd::NewExport, 4, 2, ";Jugend;"},
                 {centres, CKostenstelle::Type, Cmd::NewExport, 3, 2, ";Lager;"},
                 {templates, CMuster::Type, Cmd::TemplatesNewExport, 24, 2, ";Miete;"}};
    for (auto& c : cases) {
        SCOPED_TRACE(c.Kind.Name);
        c.Owner.OnCommand(c.Command);
        auto& definition = static_cast<CExport&>(c.Owner.GetChildArray("Export")->At(0));
        EXPECT_FALSE(definition.Extra1);
        EXPECT_EQ(definition.Felder.GetCount(), c.Columns);
        for (auto& field : definition.Felder)
            EXPECT_TRUE(c.Kind.HasProperty(field.Feldname) || field.Feldname == "BuchungsklassifizierungpArray")
                << field.Feldname;
        definition.Dateiname = GetPath("out.txt");
        const CString text = Export(definition);
        EXPECT_EQ(std::ranges::count(text, '\n'), c.Lines);
        EXPECT_NE(text.find(c.LastLine, text.rfind('\n', text.size() - 2)), text.npos) << text;
    }
}

TEST_F(Exporte, CopiesStayAsTheyAreAndReadingAddsNoColumns) {
    auto& definition = AddExport(GetBuchungen(), "ID");
    definition.Extra1 = false;
    auto& field = definition.Felder[0];
    field.OnCommand(Cmd::ExportFieldNewCondition), field.OnCommand(Cmd::ExportFieldNewReplacement);
    ASSERT_TRUE(DropEntry(definition, field, true));
    for (auto& each : definition.Felder) EXPECT_EQ(each.Bedingungen.GetCount() + each.Textaustausche.GetCount(), 2u);
    auto& pasted = *PasteData(definition, *definition.CreateDataSource())->As<CExport>();
    EXPECT_EQ(GetColumns(pasted), "ID|ID|");
    EXPECT_FALSE(pasted.Extra1);

    while (!definition.Felder.IsEmpty()) DeleteEntry(definition.Felder[0]);
    for (auto name : {"a.pek", "a.xpek"}) {
        CTreeDocument read;
        ASSERT_TRUE(Document.SaveCopy(GetPath(name)) && read.OnOpenDocument(GetPath(name)));
        EXPECT_EQ(GetColumns(read.GetRoot<CProjekt>().Ordner_Buchungen[0].Exporte[0]), "");
    }
}

TEST(CExport, GoesAlongWhenCostCentresBecomeClassifications) {
    for (int version : {0, 8}) {
        CProjekt project;
        project.SetStoreVersion(version);
        auto old = std::make_unique<COrdner_Kostenstelle>();
        InsertNew<CExport>(*old);
        project.Ordner_Kostenstelle.Attach(project, 0, std::move(old));
        KonvertiereKostenstellen(project);
        EXPECT_EQ(GetColumns(project.Ordner_Klassifizierung.Last()->Exporte[0]), "ID|Bezeichnung|Kommentar|");
        // The old format has no place for the new folder.
        EXPECT_EQ(project.Ordner_Kostenstelle.IsEmpty() ? 0 : project.Ordner_Kostenstelle[0].Exporte.GetCount(),
                  version == 8 ? 1u : 0u);
    }
}
