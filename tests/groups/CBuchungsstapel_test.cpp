#include <gtest/gtest.h>

#include "Beispielprojekt.h"
#include "bookings/Nachrichten.h"
#include "groups/COrdner_Buchungsstapel.h"
#include "platform/CArchive.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "tree/IsEnabled.h"
#include "tree/Paste.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"
#include "util/CommandLine.h"

namespace {

class Batches : public testing::Test, protected Beispielprojekt {
protected:
    ~Batches() override { SetCommandLine({}); }
    CBuchungsstapel& Start() {
        User.Answers = {UserInterface::Answer::Yes};
        Folder.OnNeuerBuchungsstapel();
        return *Folder.Buchungsstapel.First()->As<CBuchungsstapel>();
    }
    CBuchung& BookRent() { return Book({2024, 4, 1}, "350", "4210", "1200"); }

    ManualClock Clock{COleDateTime(2024, 4, 2, 15, 30, 0)};
    ScriptedUser User;
    COrdner_Buchungsstapel& Folder = *InsertNew<COrdner_Buchungsstapel>(Projekt);
};

}  // namespace

TEST(Buchungsstapel, RecordsOfBothVersionsInTheirFolder) {
    const COleDateTime day(2021, 3, 4), closed(2021, 5, 6);
    for (int version : {1, 2}) {
        CArchive bytes;
        auto list = [&](int count) { bytes.WriteClass("CObArray", 0), bytes << uint16_t(count); };
        bytes << 1, bytes.WriteNull(), list(2);
        bytes.WriteClass("CBuchungsstapel");
        bytes << version, bytes.WriteNull();
        bytes << CString("März") << day << 1 << closed;
        if (version == 2) bytes << 7;
        list(0), list(0), list(0);
        bytes.WriteClass("COrdner_Buchungsstapel");
        bytes << 1, bytes.WriteNull(), list(0);

        COrdner_Buchungsstapel folder;
        CArchive reader(bytes.GetBytes());
        folder.Serialize(reader);
        ASSERT_EQ(folder.Buchungsstapel.GetCount(), 2u);
        EXPECT_TRUE(folder.Buchungsstapel[1].IsA<COrdner_Buchungsstapel>());
        auto& batch = *folder.Buchungsstapel[0].As<CBuchungsstapel>();
        EXPECT_EQ(batch.GetCaption(), "04.03.2021 März");
        EXPECT_TRUE(batch.geschlossen && batch.geschlossen_am == closed);
        EXPECT_EQ(batch.ID, version == 2 ? 7 : 0);

        batch.SetStoreVersion(version);
        EXPECT_EQ(ToRecord(folder), bytes.GetBytes());
    }
}

TEST_F(Batches, ANewOneHasWholeDaysInXmlAndTexts) {
    auto& batch = Start();
    EXPECT_EQ(ToXml(Folder, "Ordner_Buchungsstapel"),
              R"(<Ordner_Buchungsstapel TypeOf="Ordner_Buchungsstapel"><Buchungsstapel TypeOf="Buchungsstapel" )"
              R"(Datum="02.04.2024" geschlossen_am="02.04.2024" ID="1"/></Ordner_Buchungsstapel>)");
    auto text = [&] { return CString(*batch.CreateDataSource()->GetData(COleDataObject::PlainText)); };
    EXPECT_EQ(text(), "Bezeichnung:\tbooking batch\r\nDatum: 02.04.2024\r\ngeschlossen: nein\r\n");
    batch.geschlossen = true;
    EXPECT_TRUE(text().ends_with("geschlossen: ja\r\ngeschlossen am: 02.04.2024\r\n"));
}

TEST_F(Batches, OnlyTheFirstEntryOfTheFirstFolderIsCurrent) {
    auto& before = BookRent();
    EXPECT_TRUE(before.IsEditierbar()) << "a folder without batches locks nothing";
    Start();
    auto& first = BookRent();
    auto& batch = Start();
    auto& second = BookRent();
    batch.geschlossen = true;
    EXPECT_EQ(std::tuple(before.Buchungsstapel, first.Buchungsstapel, second.Buchungsstapel), std::tuple(0, 1, 2));
    EXPECT_TRUE(!before.IsEditierbar() && !first.IsEditierbar() && second.IsEditierbar());

    User.Answers = {UserInterface::Answer::Yes};
    InsertNew<COrdner_Buchungsstapel>(Projekt, {.Index = -1})->OnNeuerBuchungsstapel();
    EXPECT_EQ(Projekt.GetAktuelleBuchungsstapelId(), 2);
    InsertNew<CBuchungsstapel>(*InsertNew<COrdner_Buchungsstapel>(Folder));
    EXPECT_EQ(Projekt.GetAktuelleBuchungsstapelId(), 0);
}

TEST_F(Batches, FaultyBookingsOfTheCurrentOneHoldUpTheNext) {
    auto faulty = [&](CTreeEntry & parent, int year) -> auto& {
        return AddBuchung(parent, {year, 4, 1}, "5", "4210", "");
    };
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    faulty(GetBuchungen(), 2024).Buchungsstapel = 9;
    auto& draft = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    draft.auswerten = false;
    faulty(draft, 2024);
    auto &outsideFilter = faulty(GetBuchungen(), 2023), &subordinate = faulty(BookRent(), 2024);

    Folder.OnNeuerBuchungsstapel();
    EXPECT_EQ(User.Said, std::vector<CString>{"2 bookings with errors. At first these must be corrected."});
    EXPECT_TRUE(Folder.Buchungsstapel.IsEmpty());
    EXPECT_EQ(Projekt.Buchungsstapel_ID, 0);

    DeleteEntry(outsideFilter), DeleteEntry(subordinate);
    User.Answers = {UserInterface::Answer::No, UserInterface::Answer::Yes};
    Folder.OnNeuerBuchungsstapel();
    EXPECT_TRUE(User.Said.back().starts_with("Bookings that a new batch locks: 10. ")) << User.Said.back();
    EXPECT_TRUE(Folder.Buchungsstapel.IsEmpty());
    Folder.OnNeuerBuchungsstapel();
    EXPECT_EQ(Folder.Buchungsstapel.GetCount(), 1u);
}

TEST_F(Batches, TheNextOneKeepsAmountsAndTakesAlongWhatIsEmpty) {
    auto& formula = AddBuchung(GetBuchungen(), {2024, 4, 1}, "{1200}", "4210", "4210");
    auto& empty = *InsertNew<CBuchung>(GetBuchungen());
    const double amount = formula.GetBetrag();
    const int batch = Start().ID;
    BookRent();
    EXPECT_EQ(formula.GetBetrag(), amount);
    EXPECT_TRUE(empty.CanDelete() && empty.CanChange());
    ChangeEntry(empty, [&] { empty.Betrag_als_Zahl = 5; });
    EXPECT_EQ(empty.Buchungsstapel, batch);
    EXPECT_TRUE(empty.CanChange());
    // Older versions left an empty booking in the batch in which it was made.
    InsertNew<CBuchung>(GetBuchungen())->Buchungsstapel = batch - 1;
    InBothFormats(Document, [](CTreeDocument& read) {
        EXPECT_TRUE(read.GetRoot<CProjekt>().Ordner_Buchungen[0].Buchungen[0].IsEditierbar());
    });
}

TEST_F(Batches, AFilterLeavesNoAmountsBehind) {
    auto &formula = Book({2024, 12, 31}, "{4210}/2", "4910", "1600"),
         &accepted = Book({2024, 12, 31}, "{4210}/2", "4910", "1600");
    const double amount = formula.GetBetrag();
    SetDatumsbereich({2025, 1, 1}, {2025, 12, 31});
    CspBuchungAnnehmen accept;
    accepted.Spider(accept);
    Start();
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    EXPECT_EQ(formula.GetBetrag(), amount);
    EXPECT_EQ(accepted.GetBetrag(), amount);
}

TEST_F(Batches, NoIdComesTwice) {
    constexpr int Highest = std::numeric_limits<int>::max();
    struct {
        int Counter, OfBatch, OfBooking, Next;
    } cases[] = {{0, 0, 0, 1}, {8, 3, 3, 8}, {2, 5, 0, 6}, {-4, 1, 7, 8}, {Highest, 2, 1, 3}, {1, Highest, 1, 2}};
    auto& old = *InsertNew<CBuchungsstapel>(*InsertNew<COrdner_Buchungsstapel>(Folder));
    auto& booking = BookRent();
    for (auto [counter, ofBatch, ofBooking, next] : cases) {
        Projekt.Buchungsstapel_ID = counter, old.ID = ofBatch, booking.Buchungsstapel = ofBooking;
        auto& batch = Start();
        EXPECT_EQ(batch.ID, next);
        EXPECT_EQ(Projekt.Buchungsstapel_ID, next + 1);
        DeleteEntry(batch);
    }
}

TEST_F(Batches, OneWithoutIdInAFileKeepsItsBookingsOpen) {
    FromXml(Start(), R"(<Buchungsstapel TypeOf="Buchungsstapel" Datum="04.03.2021"/>)");
    InBothFormats(Document, [&](CTreeDocument& read) {
        auto& project = read.GetRoot<CProjekt>();
        EXPECT_EQ(project.Ordner_Buchungsstapel[0].Buchungsstapel[0].GetCaption(), "04.03.2021 booking batch");
        EXPECT_TRUE(project.Ordner_Buchungen[0].Buchungen[0].IsEditierbar());
    });
}

TEST_F(Batches, NoCommandPasteOrDropMakesAnotherOneCurrent) {
    auto &old = Start(), &current = Start();
    Beispielprojekt other;
    auto& otherFolder = *InsertNew<COrdner_Buchungsstapel>(other.Projekt);
    const CString before = ToXml(Projekt, "Projekt"), otherBefore = ToXml(other.Projekt, "Projekt");
    const std::vector<CTreeEntry*> targets{&Projekt, &Folder, &current, &old, &other.Projekt, &otherFolder};

    SetCommandLine({"/STAPELVERWALTUNG"});
    for (CTreeEntry* source : std::vector<CTreeEntry*>{&old, &current, &Folder}) {
        EXPECT_FALSE(IsEnabled(*source, Cmd::Copy) || source->OnCommand(Cmd::Copy));
        const auto data = *source->CreateDataSource();
        for (auto target : targets) {
            EXPECT_FALSE(PasteData(*target, data) || PasteData(*target, data, true));
            EXPECT_FALSE(DropEntry(*target, *source, false) || DropEntry(*target, *source, true));
        }
    }
    for (int command : {Menu::Buchungsstapel, Menu::Ordner_Buchungsstapel}) Folder.OnCommand(command);
    Projekt.OnCommand(Cmd::ProjectNewBatchFolder);
    EXPECT_EQ(ToXml(Projekt, "Projekt"), before);
    EXPECT_EQ(ToXml(other.Projekt, "Projekt"), otherBefore);
}

TEST_F(Batches, OnlyTheirOwnSwitchDeletesOneAndOpensTheOneBefore) {
    Start();
    auto& first = BookRent();
    auto& batch = Start();
    auto& second = BookRent();
    SetCommandLine({"/ENTSPERREN", "/EDIT"});
    EXPECT_FALSE(IsEnabled(batch, Cmd::Delete) || batch.CanEdit());
    batch.OnCommand(Cmd::Delete);
    EXPECT_EQ(User.Said.back(), "Entry can not be deleted.");

    SetCommandLine({"/STAPELVERWALTUNG"});
    EXPECT_FALSE(first.IsEditierbar() || IsEnabled(Folder, Cmd::Delete) || Folder.CanDelete());
    EXPECT_TRUE(IsEnabled(batch, Cmd::Delete));
    User.Answers = {UserInterface::Answer::Yes};
    batch.OnCommand(Cmd::Delete);
    EXPECT_TRUE(first.IsEditierbar() && !second.IsEditierbar());
    EXPECT_EQ(second.Buchungsstapel, 2);
}
