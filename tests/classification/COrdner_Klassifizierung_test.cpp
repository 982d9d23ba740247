#include "classification/COrdner_Klassifizierung.h"

#include <gtest/gtest.h>

#include "bookings/COrdner_Buchungen.h"
#include "export/CExport.h"
#include "import/CImport_aus_Textdatei.h"
#include "project/CProjekt.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Paste.h"

namespace {

class KlassifizierungTest : public testing::Test {
protected:
    COrdner_Klassifizierung& AddFolder(const CString& name) {
        auto& folder = *InsertNew<COrdner_Klassifizierung>(Root, {.Index = -1});
        ChangeEntry(folder, [&] { folder.Bezeichnung = name; });
        return folder;
    }
    static CKlassifizierung& AddClass(CTreeEntry& parent, const CString& id, const CString& name) {
        auto& added = *InsertNew<CKlassifizierung>(parent, {.Index = -1});
        Rename(added, id, name);
        return added;
    }
    static void Rename(CKlassifizierung& k, const CString& id, const CString& name) {
        ChangeEntry(k, [&] { k.ID = id, k.Bezeichnung = name; });
    }
    CBuchung& AddBooking(std::vector<CBuchungsklassifizierung> values) {
        auto& booking = *InsertNew<CBuchung>(Bookings, {.Index = -1});
        booking.Klassifizierungen = std::move(values);
        return booking;
    }
    static std::string Show(const CBuchung& booking) {
        std::string text;
        for (auto& value : booking.Klassifizierungen) text += value.Klasse + "=" + value.Wert + ";";
        return text;
    }

    CTreeDocument Document;
    CProjekt& Root = Document.GetRoot<CProjekt>();
    COrdner_Buchungen& Bookings = *InsertNew<COrdner_Buchungen>(Root);
    COrdner_Klassifizierung& Bereich = AddFolder("Bereich");
    CKlassifizierung& Reise = AddClass(Bereich, "10", "Reise");
    CKlassifizierung& Hotel = AddClass(Reise, "10.1", "Hotel");
    CKlassifizierung& Fest = AddClass(Bereich, "", "Fest");
    CKlassifizierung& Doppelt = AddClass(Bereich, "10", "Bahn");
};

TEST_F(KlassifizierungTest, RenamingReachesTheBookingsOfThisClassOnly) {
    struct Case {
        CKlassifizierung& Changed;
        CString ID, Bezeichnung, Before, After;
    } cases[] = {
        {Reise, "11", "Fahrt", "10 Reise", "11 Fahrt"},
        {Reise, "11", "Fahrt", "10 Reise und Urlaub", "11 Fahrt"},
        {Reise, "", "Fahrt", "10 Reise", "Fahrt"},
        {Reise, "", "", "10 Reise", "10 Reise"},
        {Reise, "11", "Fahrt", "10.1 Hotel", "10.1 Hotel"},
        {Reise, "11", "Fahrt", "10 Bahn", "10 Bahn"},
        {Reise, "11", "Fahrt", "10", "11 Fahrt"},
        {Reise, "11", "Fahrt", "Reise", "Reise"},
        {Reise, "11", "Fahrt", "100 Reise", "100 Reise"},
        {Hotel, "10.2", "Hotel", "10.1 Hotel", "10.2 Hotel"},
        {Fest, "20", "Feste", "Fest", "20 Feste"},
        {Fest, "20", "Feste", "Festschrift", "Festschrift"},
        {Fest, "20", "Feste", " ", " "},
        {Fest, "20", "Feste", "", ""},
    };
    auto& group = *InsertNew<CBuchungsgruppe>(Bookings);
    group.auswerten = false;
    for (auto& c : cases) {
        SCOPED_TRACE(c.Before + " -> " + c.ID + " " + c.Bezeichnung);
        CString id = c.Changed.ID, name = c.Changed.Bezeichnung;
        auto& booking = *InsertNew<CBuchung>(*InsertNew<CBuchung>(group));
        booking.Klassifizierungen = {{"Ort", c.Before}, {"Bereich", c.Before}, {"Bereich", c.Before}};
        Rename(c.Changed, c.ID, c.Bezeichnung);
        EXPECT_EQ(Show(booking), "Ort=" + c.Before + ";Bereich=" + c.After + ";Bereich=" + c.Before + ";");
        Rename(c.Changed, id, name);
    }
}

TEST_F(KlassifizierungTest, TheFilterFollowsItsClass) {
    auto& booking = AddBooking({{"Bereich", "10 Reise"}});
    Bereich.Filtern = true;
    Bereich.Auswahl = "10 Reise";
    // The second folder has the same name, as one that comes from the cost centres of an old project may have.
    AddFolder("Zweiter").Bezeichnung = "Bereich";
    Root.UpdateFilter();
    Rename(Reise, "11", "Fahrt");
    EXPECT_EQ(Bereich.Bezeichnung, "Bereich");
    EXPECT_EQ(Bereich.Auswahl, "11 Fahrt");
    EXPECT_TRUE(booking.IstImFilter);
    Root.UpdateFilter();
    EXPECT_TRUE(booking.IstImFilter);
    EXPECT_EQ(Bereich.GetAuswahl(), &Reise);
    Rename(Hotel, "", "");
    Bereich.Auswahl = "";
    EXPECT_FALSE(Bereich.GetAuswahl());
    EXPECT_EQ(Bereich.GetTitles(), (std::vector<CString>{"11 Fahrt", "", "Fest", "10 Bahn"}));
}

TEST_F(KlassifizierungTest, ACopiedFolderHidesNoBookings) {
    auto& booking = AddBooking({{"Bereich", "Fest"}});
    ChangeEntry(Bereich, [&] { Bereich.Filtern = true, Bereich.Auswahl = "Fest"; });
    CopyToClipboard(Bereich);
    ASSERT_TRUE(PasteData(Bereich, Clipboard::Current().Get()));
    Root.UpdateFilter();
    EXPECT_TRUE(booking.IstImFilter && Bereich.Filtern);
}

TEST_F(KlassifizierungTest, RenamingAFolderTakesItsOwnBookingsAndColumnsAlong) {
    auto& booking = AddBooking({{"Bereich", "Fest"}, {"Ort", "Ulm"}, {"Bereich", "unbekannt"}});
    auto& group = *InsertNew<CBuchungsgruppe>(Bookings);
    auto& read = *InsertNew<CImport_Feld>(*InsertNew<CImport_aus_Textdatei>(group));
    auto& written = *InsertNew<CExport_Feld>(*InsertNew<CExport>(group));
    read.Importname = written.Feldname = "Bereich";
    auto& copy = *InsertChild(Root, Bereich.CloneForPaste(), {Insertion::Copy});
    auto& second = static_cast<COrdner_Klassifizierung&>(copy);
    EXPECT_EQ(second.Bezeichnung, "Bereich(1)") << "before either of them is changed";
    EXPECT_EQ(AddFolder("Bereich").Bezeichnung, "Bereich(2)");
    ChangeEntry(second, [&] { second.Bezeichnung = "Kopie"; });
    EXPECT_EQ(Show(booking), "Bereich=Fest;Ort=Ulm;Bereich=unbekannt;");
    ChangeEntry(Bereich, [&] { Bereich.Bezeichnung = "Kopie"; });
    EXPECT_EQ(Show(booking), "Kopie(1)=Fest;Ort=Ulm;Kopie(1)=unbekannt;");
    EXPECT_EQ(read.Importname + written.Feldname, "Kopie(1)Kopie(1)");

    // Files of older versions may hold two folders with one name.
    second.Bezeichnung = "Kopie(1)";
    ChangeEntry(second, [&] { second.Bezeichnung = "Neu"; });
    EXPECT_EQ(Show(booking), "Kopie(1)=Fest;Ort=Ulm;Kopie(1)=unbekannt;");

    read.Importname = "Date";
    for (auto name : {"Date", "Data"}) ChangeEntry(Bereich, [&] { Bereich.Bezeichnung = name; });
    EXPECT_EQ(read.Importname + written.Feldname, "DateKopie(1)") << "a booking's own date";
}

TEST_F(KlassifizierungTest, ClassesStayInFoldersOfTheirName) {
    auto& other = AddFolder("Ort");
    CopyToClipboard(Reise);
    auto copied = Clipboard::Current().Get();
    EXPECT_FALSE(CanPasteData(other, copied));
    EXPECT_FALSE(PasteData(other, copied));
    EXPECT_FALSE(CanDropEntry(other, Reise));
    EXPECT_TRUE(PasteData(Fest, copied));
    EXPECT_TRUE(std::ranges::none_of(Fest.BuildContextMenu().Items, [](auto& item) { return item.Command == 1806; }))
        << "no \"insert child\"";
    EXPECT_TRUE(CanDropEntry(Bereich, Hotel));
    EXPECT_EQ(Bereich.GetTitles(),
              (std::vector<CString>{"10 Reise", "10.1 Hotel", "Fest", "10 Reise", "10.1 Hotel", "10 Bahn"}));
    CopyToClipboard(Bereich);
    EXPECT_TRUE(PasteData(other, Clipboard::Current().Get()));
    EXPECT_EQ(Root.Ordner_Klassifizierung.GetCount(), 3u);
}

}  // namespace
