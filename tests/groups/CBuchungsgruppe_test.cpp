#include "groups/CBuchungsgruppe.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "accounts/COrdner_Konten.h"
#include "bookings/Anfragen.h"
#include "bookings/COrdner_Buchungen.h"
#include "bookings/Hauptbuch.h"
#include "groups/CBuchungsuebernahme.h"
#include "groups/CVerzeichnis_erstellen.h"
#include "platform/CArchive.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Paste.h"
#include "tree/Stored.h"
#include "util/CommandLine.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Options.h"

namespace {

const COleDateTime FixedAt(2021, 12, 31);

// Writes the item of an old record that the letter stands for. All lists are empty, but the list of groups holds one.
void WriteItem(CArchive& archive, char item) {
    auto list = [&](bool sorted, int count) {
        archive.WriteClass(sorted ? "CPropertySort" : "CObArray", sorted);
        archive << uint16_t(count);
    };
    switch (item) {
        case 'n':  // name
            archive << CString("Kasse");
            break;
        case 'e':  // evaluated
            archive << 0;
            break;
        case 'd':  // document
            archive << CString("Beleg.tif");
            break;
        case 'v':  // voucher folder
            archive << CString("Belege");
            break;
        case 'u':  // number from the voucher's name
        case 'f':  // fixed
            archive << 1;
            break;
        case 'k':  // comment
            archive << CString("Text");
            break;
        case 't':  // fixed at
            archive << FixedAt;
            break;
        case 'G':
            list(true, 1);
            archive.WriteClass("CBuchungsgruppe");
            archive << 1;
            archive.WriteNull();
            archive << CString("Innen") << 1 << CString();
            list(true, 0);
            list(true, 0);
            break;
        case 'B':
        case 'M':  // bookings, folders of templates
            list(true, 0);
            break;
        default:  // imports, exports, folders of rules, document references
            list(false, 0);
    }
}

}  // namespace

TEST(Buchungsgruppe, RecordsOfEveryVersion) {
    ManualClock clock;
    const CString records[] = {"nekBG",          "nedkGB",          "nedvkGB",       "nedvkGBI",
                               "nedvkGBIE",      "nedvftkGBIE",     "nedvkftBGIEM",  "nedvukftBGIEM",
                               "nedvukftBGIEMR", "nedvukftBGIEMRD", "nevukftBGIEMRD"};
    int version = 0;
    for (auto& items : records) {
        SCOPED_TRACE(++version);
        CArchive bytes;
        bytes << version;
        bytes.WriteNull();
        for (char item : items) WriteItem(bytes, item);

        CBuchungsgruppe group;
        FromRecord(group, bytes.GetBytes());
        EXPECT_EQ(group.Bezeichnung, "Kasse");
        EXPECT_FALSE(group.auswerten);
        EXPECT_EQ(group.Kommentar, "Text");
        EXPECT_EQ(group.Dokument, items.Contains("d") ? "Beleg.tif" : "");
        EXPECT_EQ(group.Beleg_Unterverzeichnis, items.Contains("v") ? "Belege" : "");
        EXPECT_EQ(group.Belegnummer_aus_Belegdateinamen_ubernehmen, items.Contains("u"));
        EXPECT_EQ(group.fixiert, items.Contains("f"));
        EXPECT_EQ(group.fixiert_am, items.Contains("t") ? FixedAt : GetCurrentTime());
        ASSERT_EQ(group.Buchungsgruppen.GetCount(), 1u);
        EXPECT_EQ(group.Buchungsgruppen[0].Bezeichnung, "Innen");

        group.Buchungsgruppen[0].SetStoreVersion(1);
        group.SetStoreVersion(version);
        EXPECT_EQ(ToRecord(group), bytes.GetBytes());
    }
}

namespace {

// A booking that refers to a group.
class CTestverweis : public CBuchung {
public:
    static const EntryType Type;
    EntryReference<CBuchungsgruppe> Gruppe;
};
// clang-format off
const EntryType CTestverweis::Type = Describe<CTestverweis, CBuchung>("Testverweis")
    .field("Gruppe", &CTestverweis::Gruppe)
    .record(1, "base, Gruppe");
// clang-format on

class BuchungsgruppeTest : public testing::Test {
protected:
    CBuchungsgruppe& AddGroup(CTreeEntry& parent, const CString& name) {
        auto& group = *InsertNew<CBuchungsgruppe>(parent, {.Index = -1});
        ChangeEntry(group, [&] { group.Bezeichnung = name; });
        return group;
    }
    CBuchung& AddBooking(CBuchungsgruppe& group, int id, const COleDateTime& date, const CString& debit,
                         const CString& text = {}) {
        auto& booking = *InsertNew<CBuchung>(group, {.Index = -1});
        ChangeEntry(booking, [&] {
            booking.ID = id;
            booking.Datum = date;
            booking.Buchungstext = text;
            booking.Betrag_als_Zahl = id;
            booking.SetKonto(Soll, debit);
            booking.SetKonto(Haben, "8400");
        });
        return booking;
    }
    CKonto& AddKonto(const CString& id) {
        auto& account = *InsertNew<CKonto>(*Root.Ordner_Konten.First());
        ChangeEntry(account, [&] { account.ID = id; });
        return account;
    }
    int64_t GetBankCents() {
        Root.UpdateFilter();
        return Hauptbuch::Get(Document).GetSalden(Bank).GetNeu();
    }
    static std::string Show(const CBuchungsgruppe& group) {
        std::set<int> numbers;
        for (auto& booking : group.Buchungen) numbers.insert(booking.ID);
        std::string text;
        for (int number : numbers) text += std::to_string(number) + " ";
        return text;
    }

    ScriptedUser User;
    CTreeDocument Document;
    CProjekt& Root = Document.GetRoot<CProjekt>();
    COrdner_Buchungen& Folder = *InsertNew<COrdner_Buchungen>(Root);
    COrdner_Konten& Accounts = *InsertNew<COrdner_Konten>(Root);
    CKonto &Bank = AddKonto("1200"), &Cash = AddKonto("1000"), &Sales = AddKonto("8400");
    CBuchungsgruppe &Year = AddGroup(Folder, "2024"), &Inner = AddGroup(Year, "Kasse");
};

}  // namespace

TEST_F(BuchungsgruppeTest, TakesOverWhatMeetsTheConditions) {
    struct Case {
        std::function<void(CBuchungsuebernahme&)> Set;
        const char *Taken, *Left;
    } cases[] = {
        {[](auto&) {}, "5 ", "1 2 3 4 9 "},
        {[](auto& c) { c.Datumsbereich = true, c.min__Datum = c.max__Datum = COleDateTime(2024, 1, 2); }, "2 5 ",
         "1 3 4 9 "},
        {[](auto& c) { c.Kontonummerbereich = true, c.min__Kontonummer = 900, c.max__Kontonummer = 1100; }, "1 5 ",
         "2 3 4 9 "},
        {[](auto& c) { c.Buchungstext_enthalt___ = true, c.Text = "Miete"; }, "3 5 ", "1 2 4 9 "},
        {[](auto& c) { c.Buchungstext_enthalt___ = true; }, "1 2 3 4 5 9 ", ""},
        {[](auto& c) { c.Folgebuchungen_vorhandener_Buchungen = true; }, "1 2 3 4 5 ", "9 "},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.Taken);
        AddBooking(Year, 1, {2024, 1, 1}, "1000");
        AddBooking(Year, 2, {2024, 1, 2}, "1200");
        auto& rent = AddBooking(Year, 3, {2024, 1, 3}, "1200", "Miete Januar");
        AddBooking(Year, 4, {2024, 1, 4}, "1200");
        AddBooking(Year, 9, {2024, 1, 5}, "1200");
        AddBooking(Inner, 5, {2024, 1, 5}, "1200");
        rent.angenommen = true;
        rent.Buchungsstapel = 7;
        int identity = rent.GetId();
        int64_t before = GetBankCents();

        CBuchungsuebernahme conditions;
        c.Set(conditions);
        Inner.UbernimmBuchungen(conditions);
        EXPECT_EQ(Show(Inner), c.Taken);
        EXPECT_EQ(Show(Year), c.Left);

        User.Answers = {UserInterface::Answer::Yes};
        Inner.Auflosen();
        EXPECT_EQ(Show(Inner), "");
        EXPECT_EQ(Show(Year), "1 2 3 4 5 9 ");
        EXPECT_EQ(Document.FindEntryById(identity), &rent);
        EXPECT_TRUE(rent.angenommen && rent.Buchungsstapel == 7 && rent.ID == 3 && !rent.IsEditierbar());
        EXPECT_EQ(GetBankCents(), before);
        while (auto booking = Year.Buchungen.Last()) DeleteEntry(*booking);
    }
}

TEST_F(BuchungsgruppeTest, LockedBookingsNeitherLeaveAFixedGroupNorTheBalances) {
    AddBooking(Year, 1, {2024, 1, 1}, "1200");
    AddBooking(Year, 2, {2024, 1, 1}, "1200").angenommen = true;
    AddBooking(Inner, 5, {2024, 1, 1}, "1200");
    CBuchungsuebernahme all;
    all.Buchungstext_enthalt___ = true;

    Inner.fixiert = true;
    Inner.Auflosen();
    Inner.OnCommand(13004);
    EXPECT_EQ(User.Said, std::vector<CString>(2, "Booking directory is already fixed"));
    EXPECT_EQ(Show(Inner) + "/" + Show(Year), "5 /1 2 ");

    Inner.fixiert = false;
    ChangeEntry(Inner, [&] { Inner.auswerten = false; });
    Inner.UbernimmBuchungen(all);
    EXPECT_EQ(Show(Inner) + "/" + Show(Year), "1 5 /2 ");
    EXPECT_TRUE(User.Said.back().ends_with("stay where they are: 1"));
}

TEST_F(BuchungsgruppeTest, WhatIsNotEvaluatedDoesNotCount) {
    auto& side = AddGroup(Year, "Nebenbuch");
    AddBooking(Inner, 5, {2024, 1, 1}, "1200");
    EXPECT_EQ(GetBankCents(), 500);
    for (auto group : {&Year, &Inner, &side}) {
        ChangeEntry(*group, [&] { group->auswerten = false; });
        EXPECT_EQ(GetBankCents(), 0);
    }
    Inner.OnCommand(13010);
    EXPECT_TRUE(Year.auswerten && Inner.auswerten);
    EXPECT_FALSE(side.auswerten);
    EXPECT_EQ(GetBankCents(), 500);
}

TEST_F(BuchungsgruppeTest, AFixedGroupTakesNoMoreBookings) {
    auto& booking = AddBooking(Inner, 5, {2024, 1, 1}, "1200");
    CopyToClipboard(booking);
    auto copiedBooking = Clipboard::Current().Get();
    CopyToClipboard(Inner);
    auto copiedGroup = Clipboard::Current().Get();
    auto& other = AddGroup(Folder, "2023");

    EXPECT_TRUE(Inner.CanDelete());
    ChangeEntry(Year, [&] { Year.fixiert = true; });
    EXPECT_TRUE(Inner.IstFixiert());
    EXPECT_FALSE(Year.CanDelete());
    for (auto group : {&Year, &Inner}) {
        EXPECT_FALSE(PasteData(*group, copiedBooking));
        EXPECT_FALSE(PasteData(*group, copiedGroup, true));
        EXPECT_FALSE(CanDropEntry(*group, booking));
        group->OnCommand(1155);
        group->OnCommand(1244);
    }
    EXPECT_EQ(Show(Inner), "5 ");
    EXPECT_EQ(Year.Buchungsgruppen.GetCount(), 1u);
    // Behind the fixed group there is room.
    EXPECT_TRUE(PasteData(Year, copiedGroup));
    EXPECT_EQ(Folder.Buchungsgruppen.GetCount(), 3u);
    EXPECT_TRUE(PasteData(other, copiedBooking));

    SetCommandLine({"/ENTSPERREN"});
    CScopeGuard reset([] { SetCommandLine({}); });
    EXPECT_TRUE(Year.CanDelete());
}

TEST_F(BuchungsgruppeTest, IsKnownByItsPlace) {
    auto& deep = AddGroup(Inner, "Porto");
    auto& other = AddGroup(Folder, "2025");
    auto& booking = static_cast<CTestverweis&>(*InsertChild(Inner, std::make_unique<CTestverweis>()));
    booking.Gruppe.SetText("2024\\Kasse\\Porto");
    EXPECT_EQ(booking.Gruppe.Get(booking), &deep);
    ChangeEntry(Year, [&] { Year.Bezeichnung = "Alt"; });
    EXPECT_EQ(booking.Gruppe.GetText(), "Alt\\Kasse\\Porto");
    EXPECT_TRUE(DropEntry(other, Inner, false));
    EXPECT_EQ(Inner.GetParent(), &Folder);
    EXPECT_EQ(booking.Gruppe.GetText(), "Kasse\\Porto");
}

TEST_F(BuchungsgruppeTest, GoesOnlyWithBookingsThatMayGo) {
    auto& booking = AddBooking(Inner, 5, {2024, 1, 1}, "1200");
    booking.angenommen = true;
    ChangeEntry(Inner, [&] { Inner.auswerten = false; });
    EXPECT_FALSE(Year.CanDelete());
    Year.OnCommand(2000);
    EXPECT_EQ(User.Said, std::vector<CString>{"Entry can not be deleted.\n\n2024\nLocked bookings in it: 1"});

    // Nor can the bookings of a fixed group leave it, alone or with a group around them.
    booking.angenommen = false;
    auto& below = static_cast<CBuchung&>(*InsertChild(booking, std::make_unique<CBuchung>()));
    below.Betrag_als_Zahl = 5;
    ChangeEntry(Year, [&] { Year.fixiert = true; });
    EXPECT_FALSE(booking.CanAcceptChild(CBuchung::Type));
    auto& other = AddGroup(Folder, "2025");
    for (CTreeEntry* entry : std::initializer_list<CTreeEntry*>{&booking, &below, &Inner}) {
        EXPECT_FALSE(DropEntry(other, *entry, false));
        EXPECT_TRUE(User.Said.back().starts_with("Entry can not be moved.")) << User.Said.back();
        EXPECT_TRUE(User.Said.back().ends_with("\nIts group is locked: no booking comes or goes."));
    }
}

TEST_F(BuchungsgruppeTest, TheFolderOfItsVouchers) {
    QTemporaryDir temp;
    const CString root = temp.path().toStdString();
    ScopedValue ask(g_Options.nicht_vorhandene_Verzeichnisse_fur_Belege_anlegen, true);
    CVerzeichnis_erstellen asked;
    auto& dialog = DialogFor<CVerzeichnis_erstellen>();
    CScopeGuard reset([&dialog, old = dialog] { dialog = old; });
    dialog = [&](CVerzeichnis_erstellen& question) {
        asked = question;
        question.Anlegen = true;
        question.Immer_nachfragen = false;
        return true;
    };

    EXPECT_EQ(Inner.GetTitle(), "2024\\Kasse");
    ChangeEntry(Year, [&] { Year.Beleg_Unterverzeichnis = root; });
    EXPECT_EQ(asked.Anzeigetext, "");
    ChangeEntry(Inner, [&] { Inner.Beleg_Unterverzeichnis = "Kasse"; });
    EXPECT_EQ(asked.Anzeigetext, "Directory\"" + root + "/Kasse\" existiert nicht. Soll es angelegt werden?");
    EXPECT_EQ(GetPathType(root + "/Kasse"), PathFolder);
    EXPECT_FALSE(g_Options.nicht_vorhandene_Verzeichnisse_fur_Belege_anlegen);

    EXPECT_EQ(Inner.GetNextFilename(), root + "/Kasse/B_0001.jpg");
    CFilename(root + "/Kasse/B_0001.tif").WriteText("x");
    CFilename(root + "/Kasse/B_0002.jpg").WriteText("x");
    auto& booking = AddBooking(Inner, 1, {2024, 1, 1}, "1200");
    EXPECT_EQ(Ask<CGetNextFilename>(booking).Dateiname, root + "/Kasse/B_0003.jpg");
    // A voucher whose file is missing for now keeps its name.
    ChangeEntry(booking, [&] { booking.Dokument = "B_0003.tif"; });
    EXPECT_EQ(Inner.GetNextFilename(), root + "/Kasse/B_0004.jpg");
    EXPECT_EQ(Ask<CttBuchungsordnerString>(booking).Text, "2024/Kasse");

    Inner.OnCommand(13008);
    EXPECT_EQ(User.Opened, (std::vector<CString>{root + "/Kasse/"}));
    Inner.Beleg_Unterverzeichnis = "fehlt";
    Inner.OnCommand(13008);
    EXPECT_EQ(User.Opened.size(), 1u);

    // The folder "Kasse" does not stand in for "Kass?".
    g_Options.nicht_vorhandene_Verzeichnisse_fur_Belege_anlegen = true;
    ChangeEntry(Inner, [&] { Inner.Beleg_Unterverzeichnis = "Kass?"; });
    EXPECT_EQ(GetPathType(root + "/Kass?"), PathFolder);

    Inner.Beleg_Unterverzeichnis = "Kasse";
    struct : ScriptedUser {
        bool OpenWithDesktop(const CString&) override { return false; }
    } bareDesktop;
    Inner.OnCommand(13008);
    EXPECT_TRUE(bareDesktop.Said.at(0).Contains("/Kasse"));
}
