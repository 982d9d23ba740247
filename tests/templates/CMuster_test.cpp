#include "templates/CMuster.h"

#include "bookings/Messages.h"
#include "platform/CArchive.h"
#include "templates/Musterprojekt.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"

namespace {

// Items of a record, beside texts and numbers.
struct List {};
struct Values {
    std::vector<std::pair<CString, CString>> Pairs;
};

// Writes a record item by item, and reads it as a template.
struct Record {
    template <class... Items>
    Record(int version, const Items&... items) {
        Stored << version;
        Stored.WriteNull();  // no data note
        (Write(items), ...);
        CArchive archive(Stored.GetBytes());
        Muster.Serialize(archive);
        EXPECT_EQ(archive.GetRemaining(), 0u) << "version " << version;
    }
    void Write(int number) { Stored << number; }
    void Write(double number) { Stored << number; }
    void Write(const char* text) { Stored << CString(text); }
    void Write(List) { Stored.WriteClass("CObArray", 0), Stored.WriteCount(0); }
    void Write(const Values& values) {
        Stored.WriteCount(values.Pairs.size());
        for (auto& [klasse, wert] : values.Pairs) {
            Stored.WriteClass("CBuchungsklassifizierung");
            Stored << 1 << klasse << wert << 0;
        }
    }

    // The properties that are set, and the classification values.
    CString Read() const {
        CString text;
        for (auto& field : CMuster::Type.GetFields())
            if (CString value = Muster.GetProperty(field.Name); value != CMuster().GetProperty(field.Name))
                text += field.FileName + "=" + value + " ";
        for (auto& value : Muster.Klassifizierungen) text += "[" + value.Klasse + "=" + value.Wert + "]";
        return text.Trimmed();
    }
    CArchive Stored;
    CMuster Muster;
};

using Muster = Musterprojekt;

}  // namespace

TEST(Mustersatz, RecordsWrittenByHand) {
    EXPECT_EQ(Record(1, "N", "T", "B", 1.5, "S", "H", 0, 0).Read(),
              "Bezeichnung=N Buchungstext=T Belegnummer=B Betrag_als_Zahl=1,50 Soll=S Haben=H");
    EXPECT_EQ(
        Record(5, "N", "", "", 2.0, "S", 1, "H", 2, 19.0, "SS", 3, 7.0, "HS", 4, " 10 Halle ", 5, 1, List()).Read(),
        "Kostenstelle=10 Halle Bezeichnung=N Betrag_als_Zahl=2,00 Soll=S Haben=H Soll_Split=19,00 SollSplit=SS "
        "Haben_Split=7,00 HabenSplit=HS ist_offener_Posten=Ja [Kostenstelle=10 Halle]");
    EXPECT_EQ(Record(9, "N", "K", "T", "B", "12.5", "S", 0, "H", 0, 0.0, "", 0, 0.0, "", 0, "", 0, 0, 2, List(), List())
                  .Read(),
              "Bezeichnung=N Kommentar=K Buchungstext=T Belegnummer=B SBetrag=12.5 Soll=S Haben=H "
              "Belegnummer_vergeben=2");

    auto twelve = [](const Values& values) {
        return Record(12, values, "Halle", 0, "N", "", "", "", 3.0, 1, "B*2", "", 0, "", 0, 0.0, "", 0, 0.0, "", 0, 0,
                      0, 1, List(), List())
            .Read();
    };
    const CString fields =
        "Kostenstelle=Halle Bezeichnung=N Betrag_als_Zahl=3,00 Formel=Ja SBetrag=B*2 "
        "folgende_Buchungen_sind_untergeordnete_Buchungen=Ja ";
    EXPECT_EQ(twelve({{{"Ort", "Ulm"}}}), fields + "[Ort=Ulm][Kostenstelle=Halle]");
    EXPECT_EQ(twelve({{{"Kostenstelle", "Platz"}}}), fields + "[Kostenstelle=Platz]");

    Record newest(16, "Halle", 9, "N", "K", 1, 0, Values{{{"Ort", "Ulm"}}}, "T", "B", 0, 4.0, 1, "KS", 8, 0, 1, "F",
                  "S", 1, "H", 2, 19.0, "SS", 3, 7.0, "HS", 4, 0, 1, 0, List(), List());
    EXPECT_EQ(newest.Read(),
              "Kostenstelle=Halle Bezeichnung=N Kommentar=K Buchungstext_ubernehmen=Ja Buchungstext=T Belegnummer=B "
              "Betrag_als_Zahl=4,00 Betrag_aus_Kontosaldo_bestimmen=Ja Kontensaldo=KS Formel=Ja SBetrag=F Soll=S "
              "Haben=H Soll_Split=19,00 SollSplit=SS Haben_Split=7,00 HabenSplit=HS Belegnummer_vergeben=1 [Ort=Ulm]");
    EXPECT_EQ(ToRecord(newest.Muster), newest.Stored.GetBytes());
}

TEST_F(Muster, TheFirstVersionsStoreTheNumberOrWhatTheFormulaGives) {
    auto& muster = AddMuster(Ordner, "N", 3);
    muster.SetStoreVersion(8);
    for (auto [flag, formula, stored] :
         {std::tuple(false, "B*2", 3.0), {true, "B*2+{4210}", 356.0}, {true, "viel", 3.0}, {true, "1/0", 3.0}}) {
        muster.Formel = flag, muster.SBetrag = formula;
        CMuster read;
        FromRecord(read, ToRecord(muster));
        EXPECT_EQ(read.Betrag_als_Zahl, stored) << formula;
    }
}

TEST_F(Muster, XmlAndClipboardText) {
    auto& muster = AddMuster(Ordner, "Papier", 1.5, "4930");
    muster.Datum_ubernehmen = muster.negativ = true, muster.Belegnummer_vergeben = 2;
    muster.Kontensaldo.Ref.SetText("1200"), muster.Split[Soll] = 7.125;
    AddMuster(muster, {});
    EXPECT_EQ(ToXml(muster, "Muster"),
              "<Muster TypeOf=\"Muster\" Datum_ubernehmen=\"Y\" negativ=\"Y\" Belegnummer_vergeben=\"2\">"
              "<Bezeichnung>Papier</Bezeichnung><Buchungstext>Papier</Buchungstext>"
              "<Betrag_als_Zahl>1,50</Betrag_als_Zahl><Kontensaldo>1200</Kontensaldo><Soll>4930</Soll>"
              "<Soll_Split>7,125</Soll_Split><Muster TypeOf=\"Muster\"/></Muster>");
    muster.Split[Soll] = 19;
    EXPECT_EQ(*muster.CreateDataSource()->GetData(COleDataObject::PlainText),
              "Kostenstelle:\t\r\nBezeichnung:\tPapier\r\nKommentar:\t\r\nBuchungstext übernehmen: nein\r\n"
              "Datum übernehmen: ja\r\nBuchungstext:\tPapier\r\nBelegnummer:\t\r\nBelegnummer übernehmen: nein\r\n"
              "Betrag_als_Zahl: 1,50\r\nBetrag aus Kontosaldo bestimmen: nein\r\nFormel: nein\r\nSoll:\t4930\r\n"
              "Haben:\t\r\nSoll Split: 19,00\r\nSollSplit:\t\r\nHaben Split: 0,00\r\nHabenSplit:\t\r\n"
              "ist offener Posten: nein\r\nfolgende Buchungen sind untergeordnete Buchungen: nein\r\n");
}

TEST_F(Muster, ChecksItsAccounts) {
    Messages messages;
    auto& muster = AddMuster(Ordner, "N");
    const std::pair<std::array<const char*, 4>, const char*> cases[] = {
        {{"1200", "", "", ""}, "19"},  {{"x", "1200", "", ""}, "20"},       {{"x", "y", "x", "y"}, "22 21"},
        {{"", "", "x", "1776"}, "21"}, {{"1200", "1600", " ", "1776"}, ""}, {{"", "", "", ""}, ""}};
    for (auto& [accounts, codes] : cases) {
        for (auto role : Kontorollen) muster.Konten[role].Ref.SetText(accounts[role]);
        muster.CheckEntry();
        EXPECT_EQ(messages.GetCodes(), codes);
    }
}

TEST_F(Muster, FollowsRenamedClassificationsAlsoInAGroupThatIsNotEvaluated) {
    Change(Kasse, [&] { Kasse.auswerten = false; });
    auto& muster = AddMuster(AddMuster(*InsertNew<COrdner_Muster>(Kasse), "oben"), "unten");
    auto& folder = Projekt.Ordner_Klassifizierung[0];
    auto& klasse = folder.Klassifizierungen[0];
    muster.Klassifizierungen = {{"Bereich", klasse.GetTitle()}};
    Change(klasse, [&] { klasse.Bezeichnung = "Alle"; });
    Change(folder, [&] { folder.Bezeichnung = "Sparte"; });
    EXPECT_EQ(muster.Klassifizierungen[0].Klasse + "=" + muster.Klassifizierungen[0].Wert.Trimmed(), "Sparte=Alle");
}
