#include <gtest/gtest.h>

#include "forms/Briefprojekt.h"
#include "output/CBericht.h"
#include "output/CBericht_Vorschau.h"
#include "platform/CArchive.h"
#include "reports/CBericht_.h"
#include "reports/COrdner_Bericht.h"
#include "resources/menus.h"
#include "tree/Changes.h"
#include "tree/EntryType.h"
#include "tree/Paste.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"

using namespace std::string_literals;

namespace {

using Gruppe = CFormular_Zeichenelementgruppe;

// Captions, with the children in brackets; "*" for what is out of sight.
CString Show(const CTreeEntry& entry) {
    CString children;
    for (auto& list : entry.GetType().GetLists())
        for (auto& child : list.In(entry).GetAll()) children += (children.empty() ? "" : ",") + Show(*child);
    return (entry.IsShownInTree() ? entry.GetCaption() : "*") + (children.empty() ? "" : "(" + children + ")");
}

class Formularlayout : public testing::Test, protected Briefprojekt {
protected:
    CFormularlayout& Layout = Get<CFormularlayout>();
    Gruppe& Kopf = Get<Gruppe>();
    CFormular_Text& Anrede = Get<CFormular_Text>();
    CFormular_Bitmap& Logo = Get<CFormular_Bitmap>();
    CFormularbedingung& Bedingung = Get<CFormularbedingung>();
    COrdner_Bericht& Ordner = Get<COrdner_Bericht>();
};

TEST_F(Formularlayout, IsKeptByBothFilesAndTravelsWithItsFolder) {
    const CString xml = ToXml(Layout, "Bericht_");
    EXPECT_EQ(xml,
              R"(<Bericht_ TypeOf="Formularlayout"><Bezeichnung>Brief</Bezeichnung>)"
              R"(<Schriftgrose_Uberschrift>16,50</Schriftgrose_Uberschrift>)"
              R"(<Berichtelement TypeOf="Formular_Text" Schriftgrose="11" Ausrichtung="7" fett="Y">)"
              R"(<Bezeichnung>Anrede</Bezeichnung><Text>Guten Tag</Text><x>2,50</x></Berichtelement>)"
              R"(<Berichtelement TypeOf="Rahmenelement"/>)"
              R"(<Berichtelement TypeOf="Formular_Zeichenelementgruppe"><Bezeichnung>Kopf</Bezeichnung>)"
              R"(<Formularbedingung TypeOf="Formularbedingung" Relation="2"><Text1>Seite</Text1><Text2>1</Text2>)"
              R"(</Formularbedingung><Berichtelement TypeOf="Formular_Bitmap"><Bezeichnung>Logo</Bezeichnung>)"
              R"(<Dateiname>logo.bmp</Dateiname><Breite>4,00</Breite></Berichtelement></Berichtelement></Bericht_>)");
    auto findLayout = [](CTreeDocument& document) {
        auto layout = document.FindByName<CFormularlayout>(document.GetRootEntry(), "Brief");
        return layout ? ToXml(*layout, "Bericht_") : CString();
    };
    InBothFormats(Document, [&](CTreeDocument& read) { EXPECT_EQ(findLayout(read), xml); });
    CTreeDocument other;
    ASSERT_TRUE(PasteData(other.GetRootEntry(), *Ordner.CreateDataSource()));
    EXPECT_EQ(findLayout(other), xml);
}

TEST_F(Formularlayout, LeavesTheReportBesideItAloneAndIsDeletedAfterOneQuestion) {
    ASSERT_EQ(Ordner.Berichte.GetCount(), 1u);
    auto getReport = [&] { return JoinReportLines(*Ordner.Berichte[0].BerichtVorschau[0].GetBericht(), "\n"); };
    const CString report = getReport();
    EXPECT_TRUE(report.Contains("48,50"));
    User.Answers = {UserInterface::Answer::Yes};
    Layout.OnCommand(Cmd::Delete);
    EXPECT_EQ(User.Said.size(), 1u);
    EXPECT_EQ(Ordner.Berichte.GetAll().size(), 1u);
    EXPECT_EQ(getReport(), report);
}

TEST_F(Formularlayout, MakesWhatItsMenuSaysInFront) {
    auto makeAll = [](CTreeEntry& holder, int first, int last) {
        CString made;
        for (int command = first; command <= last; ++command)
            made += holder.OnCommand(command) ? holder.GetChildArray("Berichtelement")->At(0).GetType().Name + " " : "";
        return made;
    };
    const CString kinds =
        "Formular_Text Formular_Linie Formular_Bitmap Formular_Zeichenelementgruppe Layouteinstellungen ";
    EXPECT_EQ(makeAll(Layout, 13004, 13008), kinds);
    EXPECT_EQ(makeAll(Kopf, 13005, 13009), kinds);
    Kopf.OnCommand(13003);
    EXPECT_EQ(Show(Kopf), "Kopf( = ,Seite 1,Layout settings,,,,,Logo)");
    Bedingung.SetProperty("Relation", "1");
    EXPECT_EQ(Bedingung.GetCaption(), "Seite <> 1");
}

TEST(FormularPaste, GoesWhereADropGoes) {
    const struct {
        const char *What, *Onto;
        CString Result;  // empty: refused
    } cases[] = {
        {"Logo", "Brief", "Logo,Anrede,*,Kopf(Seite 1,Logo)"},
        {"Logo", "Anrede", "Anrede,Logo,*,Kopf(Seite 1,Logo)"},
        {"Anrede", "Kopf", "Anrede,*,Kopf(Seite 1,Anrede,Logo)"},
        {"Anrede", "Logo", "Anrede,*,Kopf(Seite 1,Logo,Anrede)"},
        {"Seite 1", "Kopf", "Anrede,*,Kopf(Seite 1,Seite 1,Logo)"},
        {"Kopf", "Anrede", "Anrede,Kopf(Seite 1,Logo),*,Kopf(Seite 1,Logo)"},
        {"Seite 1", "Brief", ""},
        {"Seite 1", "Logo", ""},
        {"Anrede", "Seite 1", ""},
        {"Anrede", "Cash", ""},
        {"Brief", "Cash", ""},
        {"Cash", "Brief", ""},
    };
    for (auto& [what, onto, result] : cases)
        for (bool drop : {false, true}) {
            SCOPED_TRACE(what + " onto "s + onto);
            Briefprojekt project;
            std::map<CString, CTreeEntry*> entries;
            ForEachTreeEntry(project.Get<COrdner_Bericht>(), [&](CTreeEntry& e) { entries[e.GetCaption()] = &e; });
            auto &source = *entries.at(what), &target = *entries.at(onto);
            EXPECT_EQ(drop ? DropEntry(target, source, true) : !!PasteData(target, *source.CreateDataSource()),
                      !result.empty());
            if (result.empty()) continue;
            EXPECT_EQ(Show(*entries["Brief"]), "Brief(" + result + ")");
        }
}

TEST_F(Formularlayout, PutsAGroupBehindAGroupUnlessItIsInsertedAsAChild) {
    Gruppe fuss;
    fuss.Bezeichnung = "Fuss";
    CopyToClipboard(fuss);
    Kopf.OnCommand(Cmd::Paste);
    EXPECT_EQ(Show(Layout), "Brief(Anrede,*,Kopf(Seite 1,Logo),Fuss)");

    auto offersInsertChild = [&] {
        return std::ranges::any_of(Kopf.BuildContextMenu().Items, [](auto& item) { return item.Command > 13100; });
    };
    EXPECT_TRUE(offersInsertChild());
    Kopf.OnCommand(13108);
    EXPECT_EQ(Show(Layout), "Brief(Anrede,*,Kopf(Seite 1,Fuss,Logo),Fuss)");
    CopyToClipboard(Anrede);
    EXPECT_FALSE(offersInsertChild());

    EXPECT_FALSE(DropEntry(Logo, Kopf, false));
    EXPECT_TRUE(DropEntry(Layout.Berichtelement[3], Kopf, false));
    EXPECT_EQ(Show(Layout), "Brief(Anrede,*,Fuss,Kopf(Seite 1,Fuss,Logo))");
}

TEST_F(Formularlayout, StaysWhereItIsWhenDraggedOntoAnother) {
    auto& other = InsertChild(Ordner, *Layout.GetParentList(), std::make_unique<CFormularlayout>());
    EXPECT_FALSE(DropEntry(other, Layout, false));
    EXPECT_EQ(Ordner.Berichte.GetAll().size(), 3u);
    EXPECT_EQ(Show(other), "");
}

TEST_F(Formularlayout, DescribesItselfOnTheClipboard) {
    auto plain = [](const CTreeEntry& entry) { return *entry.CreateDataSource()->GetData(COleDataObject::PlainText); };
    auto rich = [](const CTreeEntry& entry) {
        const std::string text = *entry.CreateDataSource()->GetData(COleDataObject::RichText);
        return text.substr(text.find("\\fs28 ") + 6);
    };
    EXPECT_EQ(rich(Layout),
              R"(Formularlayout\b0\fs20\par {\b Bezeichnung}:\tab Brief\par Schriftgrößen\par )"
              R"(\pard\li568\tx3408 {\b Schriftgröße}:\tab 12,00\par )"
              R"({\b Schriftgröße Überschrift}:\tab 16,50\par {\b Schriftgröße Tabelle}:\tab 12,00\par )"
              R"(\pard\li0 Berichtelement\par \pard\li568\tx3408 Anrede\par \par Kopf\par \pard\li0 \par})");
    EXPECT_EQ(plain(Anrede),
              "Bezeichnung:\tAnrede\r\nText:\tGuten Tag\r\nx: 2,50\r\ny: 0,00\r\nSchriftname:\t\r\nfett: ja\r\n"
              "kursiv: nein\r\n");
    EXPECT_EQ(plain(Bedingung), "Text1:\tSeite\r\nText2:\t1\r\n");
    EXPECT_EQ(plain(CLayouteinstellungen()),
              "Start Y: 5,00\r\nAbstand unten: 3,00\r\nAbstand links: 2,00\r\nAbstand rechts: 2,00\r\n"
              "Spalteneinzug links: 0,50\r\nSpalteneinzug rechts: 0,10\r\nZeilenabstand: 0,20\r\n");

    EXPECT_TRUE(plain(Logo).ends_with("Höhe: 0,00\r\nnicht isometrisch: nein\r\n"));
    Logo.SetProperty("nicht isometrisch", "ja"), Logo.SetProperty("Breite", "1.234,5");
    EXPECT_TRUE(plain(Logo).ends_with("nicht isometrisch: ja\r\nBreite: 1234,50\r\n"));
    Logo.Dateiname = R"(C:\temp\bild.bmp)";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, R"(\tab C:\\temp\\bild.bmp\par )", rich(Logo));
}

// Records

std::string Int(int32_t value) { return {reinterpret_cast<const char*>(&value), sizeof value}; }
std::string Numbers(std::initializer_list<double> values) {
    return {reinterpret_cast<const char*>(values.begin()), values.size() * sizeof(double)};
}
std::string NewClass(const std::string& name, char schema = 1) {
    return "\xFF\xFF"s + schema + '\0' + char(name.size()) + '\0' + name;
}
const std::string Null = "\0\0"s;
// In these archives, the class of the note has the number 1 and the note itself the number 2.
const std::string Date = Int(0) + Numbers({45000});
const std::string Note = NewClass("CDataNote") + Int(2) + Int(42) + Int(0) + '\0' + Date + Date + Date + Date + '\0';
const std::string NoteAgain = "\2\0"s;
const std::string EmptyList = NewClass("CObArray", 0) + "\0\0"s;

std::unique_ptr<CTreeEntry> Read(const EntryType& type, const std::string& bytes) {
    auto entry = type.Create();
    FromRecord(*entry, bytes);
    return entry;
}

TEST(FormularRecords, AreReadInEveryVersionAndWrittenInTheNewest) {
    auto layout = [](int version, const std::string& fields) { return Int(version) + Note + fields + EmptyList; };
    auto text = [](int version, const std::string& alignment) {
        return Int(version) + Null + "\1T\2Hi" + Numbers({1, 2}) + "\4Sans" + Int(9) + alignment + Int(1) + Int(0);
    };
    const std::string sizes = "\1L" + Numbers({9, 10, 11}), sized = layout(4, Null + sizes);
    const std::string unsized = layout(4, Null + "\1L" + Numbers({12, 14, 12}));
    const std::string line = Null + "\1S" + Numbers({1, 2, 3, 4}) + Int(5);
    const std::string picture = Null + "\1B\1f" + Numbers({1, 2, 3});
    const std::string frame = Int(1) + Int(1) + Note + NoteAgain;
    const struct {
        const EntryType& Type;
        std::string Bytes;
        CString Values;
        std::string Written = Bytes;
    } cases[] = {
        {CFormularlayout::Type, layout(1, "\1L"), "L 12,00 14,00 12,00", unsized},
        {CFormularlayout::Type, layout(2, "\1L" + Numbers({7})), "L 12,00 14,00 12,00", unsized},
        {CFormularlayout::Type, layout(3, sizes + Numbers({1, 2, 3, 4, 5, 6, 7})), "L 9,00 10,00 11,00", sized},
        {CFormularlayout::Type, sized, "L 9,00 10,00 11,00"},
        {CFormularlayout::Type, layout(4, NoteAgain + sizes), "L 9,00 10,00 11,00", sized},
        {CFormularlayout::Type, layout(4, "\xFF\x7F" + Int(2) + sizes), "L 9,00 10,00 11,00", sized},
        {CFormularlayout::Type, layout(4, NewClass("CFormular_Text") + text(1, "") + sizes), "L 9,00 10,00 11,00",
         sized},
        {CFormular_Text::Type, text(1, ""), "T Hi 1,00 2,00 Sans 9 0 Ja Nein", text(2, Int(0))},
        {CFormular_Text::Type, text(2, Int(2)), "T Hi 1,00 2,00 Sans 9 2 Ja Nein"},
        {CFormular_Linie::Type, Int(1) + line, "S 1,00 2,00 3,00 4,00 5 Nein", Int(2) + line + Int(0)},
        {CFormular_Linie::Type, Int(2) + line + Int(1), "S 1,00 2,00 3,00 4,00 5 Ja"},
        {CFormular_Bitmap::Type, Int(1) + picture + Numbers({4}), "B f 1,00 2,00 3,00 Nein 4,00",
         Int(2) + picture + Int(0) + Numbers({4})},
        {CFormularbedingung::Type, Int(1) + Null + "\1a" + Int(1) + "\1b", "a 1 b"},
        {CRahmenelement::Type, Int(1) + Note, ""},
        {CLayouteinstellungen::Type, frame + Numbers({1, 2, 3, 4, 5, 6, 7}), "1,00 2,00 3,00 4,00 5,00 6,00 7,00"},
        {Gruppe::Type, frame + "\1G" + EmptyList + "\3\x80\0\0"s, "G"},
    };
    for (auto& [type, bytes, values, written] : cases) {
        SCOPED_TRACE(type.Name + " " + std::to_string(bytes[0]));
        const auto entry = Read(type, bytes);
        CString read;
        for (auto& field : type.GetFields()) read += entry->GetProperty(field.Name) + " ";
        EXPECT_EQ(read.Trimmed(), values);
        EXPECT_EQ(ToRecord(*entry), written);
    }
}

TEST(FormularRecords, GiveAnEntryThatWasPointedAtEarlierToItsList) {
    auto layout = [](const std::string& parent, const std::string& children) {
        return Int(4) + Null + parent + "\1L" + Numbers({9, 10, 11}) + NewClass("CObArray", 0) + children;
    };
    // The line and the condition each get the number 2 in their archive.
    const std::string line = NewClass("CFormular_Linie") + Int(1) + Note + "\1S" + Numbers({1, 2, 3, 4}) + Int(5);
    const std::string condition = NewClass("CFormularbedingung") + Int(1) + Null + "\1a" + Int(1) + "\1b";
    const auto read = Read(CFormularlayout::Type, layout(line, "\1\0\2\0"s));
    ASSERT_EQ(Show(*read), "L(S)");
    EXPECT_EQ(read->GetChildArray("Berichtelement")->At(0).GetId(), 42);
    // Refused are an entry that comes twice, another object, and an entry in a list that does not take it.
    for (auto& bytes : {layout(line, "\2\0\2\0\2\0"s), layout(line, "\1\0\4\0"s), layout(condition, "\1\0\2\0"s)})
        EXPECT_THROW(Read(CFormularlayout::Type, bytes), CArchiveException);
}

TEST(FormularRecords, AreRefusedWhereSomethingWouldBeLost) {
    const std::string head = Int(4) + Null, rest = "\1L" + Numbers({9, 10, 11});
    std::string endless = head + NewClass("CFormularlayout");
    for (int i = 0; i < 100'000; ++i) endless += head + "\1\x80";
    for (auto& bytes : {Int(5) + Null + Null + rest + EmptyList, head + "\7\0"s + rest + EmptyList, endless,
                        head + Null + rest + NewClass("CObArray", 0) + "\1\0"s + NewClass("CFormular_Kreis")})
        EXPECT_THROW(Read(CFormularlayout::Type, bytes), CArchiveException);

    for (auto kind : {"Formular_Kreis", "Formularbedingung"}) {
        CFormularlayout layout;
        EXPECT_THROW(FromXml(layout, "<L><Berichtelement TypeOf='"s + kind + "'/></L>"), CArchiveException) << kind;
    }
}

}  // namespace
