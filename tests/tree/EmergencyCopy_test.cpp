#include <QTemporaryDir>
#include <fstream>

#include "bookings/Messages.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/TestEntries.h"
#include "util/Files.h"
#include "util/Jobs.h"

using Answer = UserInterface::Answer;

namespace {

// A project with the account "Kasse", in whose form something is being typed.
class EmergencyCopy : public testing::Test, TreeView {
protected:
    EmergencyCopy() : Account(Add<CTesteintrag>()) {
        qputenv("XDG_DATA_HOME", m_folder.path().toUtf8());
        ChangeEntry(Account, [&] { Account.Bezeichnung = "Kasse"; });
        Document->AddView(*this);
    }
    ~EmergencyCopy() override {
        if (Document) Document->OnCloseDocument();
        qputenv("XDG_DATA_HOME", m_data);
    }
    template <class T>
    T& Add() {
        return *InsertNew<T>(Document->GetRootEntry(), {.Index = -1});
    }
    void OnUpdate(const Hint&) override {}
    bool CommitInput() override {
        if (Type) ChangeEntry(Account, [this] { Type(Account); });
        return true;
    }
    std::unique_ptr<CTreeEntry> GetTyped() const override {
        if (!Type) return {};
        auto copy = Account.Clone();
        Type(static_cast<CTesteintrag&>(*copy));
        return copy;
    }
    // The program is killed, and started again.
    CTestbuchhaltung* Restart(Answer answer) {
        Document.reset();
        const auto copies = CTreeDocument::GetOwnCopies();
        if (copies.size() != 1) return nullptr;
        Document = std::make_unique<CTreeDocument>("Testbuchhaltung");
        User.Answers = {answer};
        return Document->RestoreOwnCopy(copies[0]) ? &Document->GetRoot<CTestbuchhaltung>() : nullptr;
    }
    CString At(const CString& name) const { return CString(m_folder.path().toStdString()) + "/" + name; }
    bool Exists(const CString& name) const { return std::filesystem::is_regular_file(At(name).c_str()); }

    ScriptedUser User;
    ManualClock Clock{COleDateTime(2022, 3, 10, 12, 0, 0)};
    std::unique_ptr<CTreeDocument> Document = std::make_unique<CTreeDocument>("Testbuchhaltung");
    CTesteintrag& Account;
    std::function<void(CTesteintrag&)> Type;

private:
    QTemporaryDir m_folder;
    const QByteArray m_data = qgetenv("XDG_DATA_HOME");
};

}  // namespace

TEST_F(EmergencyCopy, AProjectWithoutAFileIsOfferedUntilTheUserSaysNo) {
    Document->SaveForEmergency();
    EXPECT_TRUE(CTreeDocument::GetOwnCopies().empty());  // somebody is at work on it
    EXPECT_FALSE(Restart(Answer::Cancel));
    const auto restored = Restart(Answer::Yes);
    ASSERT_TRUE(restored);
    EXPECT_EQ(restored->Eintrage[0].Bezeichnung, "Kasse");
    EXPECT_TRUE(Document->IsModified() && Document->GetPathName().IsEmpty());
    EXPECT_EQ(Document->GetTitle(), "Without name");
    EXPECT_FALSE(Restart(Answer::No));
    EXPECT_EQ(User.Said.size(), 3u);
    EXPECT_FALSE(Restart(Answer::Yes));
    EXPECT_EQ(User.Said.size(), 3u);
}

TEST_F(EmergencyCopy, HoldsWhatIsTypedWithReferencesThatFollow) {
    auto& other = Add<CTesteintrag>();
    ChangeEntry(other, [&] { other.Bezeichnung = "Bank"; });
    auto& booking = Add<CTestbuchung>();
    ChangeEntry(booking, [&] { booking.Soll.SetText("Kasse"); });
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    CString name;
    Type = [&](CTesteintrag& typed) { typed.Bezeichnung = name, typed.Anzahl = 7; };
    // A name that is empty for the moment, or another's, is left out alone.
    for (const auto& [typed, expected] : {std::pair{"Bank", "Kasse"}, {"", "Kasse"}, {"Barkasse", "Barkasse"}}) {
        SCOPED_TRACE(typed);
        name = typed;
        Document->SaveForEmergency();
        EXPECT_EQ(Account.Bezeichnung, "Kasse");
        EXPECT_EQ(booking.Soll.GetText(), "Kasse");
        CTreeDocument copy("Testbuchhaltung");
        ASSERT_TRUE(copy.ReadAsTemplate(At("x.tmp_pek")));
        auto& root = copy.GetRoot<CTestbuchhaltung>();
        EXPECT_EQ(root.Eintrage[0].Bezeichnung, expected);
        EXPECT_EQ(root.Eintrage[0].Anzahl, 7);
        EXPECT_EQ(root.Buchungen[0].Soll.GetText(), expected);
    }
}

TEST_F(EmergencyCopy, TypingStartsTheClockAndTakenBackLeavesNoCopy) {
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    for (const bool types : {true, false}) {
        Type = types ? [](CTesteintrag& typed) { typed.Anzahl = 7; } : std::function<void(CTesteintrag&)>();
        Document->PostAutoSave();
        Clock.Advance(30000);
        g_Jobs.ProcessDueJobs();
        EXPECT_EQ(Exists("x.tmp_pek"), types);
        EXPECT_FALSE(Document->IsModified());
    }
}

TEST_F(EmergencyCopy, FollowsAFailedSaveWhateverStandsOpen) {
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    std::filesystem::create_directories(At("folder/y").c_str());
    // The form hands its input over, and then there is no place for the file.
    Type = [](CTesteintrag& typed) { typed.Anzahl = 7; };
    EXPECT_FALSE(Document->OnSaveDocument(At("folder")));
    const CJobList::Hold question(g_Jobs);
    Document->AutoSaveIfOverdue();
    EXPECT_FALSE(Exists("x.tmp_pek"));
    Clock.Advance(60000);
    Document->AutoSaveIfOverdue();
    EXPECT_TRUE(Exists("x.tmp_pek"));
}

TEST_F(EmergencyCopy, GoesElsewhereWhereThereIsNoPlaceBesideTheProject) {
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    std::filesystem::create_directories(At("x.tmp_pek/y").c_str());
    // Each copy replaces the one before, also that of a project that may only be read.
    std::filesystem::permissions(At("x.pek").c_str(), std::filesystem::perms::owner_read);
    for (const CString name : {"Sparbuch", "Bank"}) {
        ChangeEntry(Account, [&] { Account.Bezeichnung = name; });
        Document->SaveForEmergency();
    }
    const auto restored = Restart(Answer::Yes);
    ASSERT_TRUE(restored);
    EXPECT_EQ(restored->Eintrage[0].Bezeichnung, "Bank");
    EXPECT_EQ(Document->GetTitle(), "x");
    EXPECT_TRUE(Exists("x.pek"));
}

TEST_F(EmergencyCopy, GoesElsewhereWhereTheProjectsDriveNoLongerAnswers) {
    std::filesystem::create_directory(At("drive").c_str());
    ASSERT_TRUE(Document->OnSaveDocument(At("drive/x.pek")));
    ChangeEntry(Account, [&] { Account.Bezeichnung = "Bank"; });
    // Any look at a file there is an error, as after a network has gone.
    std::filesystem::rename(At("drive").c_str(), At("away").c_str());
    std::filesystem::create_directory_symlink("drive", At("drive").c_str());
    Document->SaveForEmergency();
    const auto restored = Restart(Answer::Yes);
    ASSERT_TRUE(restored);
    EXPECT_EQ(restored->Eintrage[0].Bezeichnung, "Bank");
}

TEST_F(EmergencyCopy, StaysThoughAnotherComputerDeletesOrReplacesIt) {
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    ChangeEntry(Account, [&] { Account.Bezeichnung = "Bank"; });
    const auto wait = [&] { Clock.Advance(60000), g_Jobs.ProcessDueJobs(); };
    wait();
    ASSERT_TRUE(std::filesystem::remove(At("x.tmp_pek").c_str()));
    wait();
    EXPECT_TRUE(Exists("x.tmp_pek"));
    std::ofstream(At("x.tmp_pek")) << "theirs";
    wait();
    EXPECT_EQ(ReadWholeFile(At("x.tmp_pek").c_str()), "theirs");
    const auto restored = Restart(Answer::Yes);
    ASSERT_TRUE(restored);
    EXPECT_EQ(restored->Eintrage[0].Bezeichnung, "Bank");
}

TEST_F(EmergencyCopy, IsTriedAgainAfterAFailureThatIsToldOnce) {
    Messages panes;
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    std::filesystem::create_directories(At("x.tmp_pek/y").c_str());
    std::filesystem::create_directories(At("KaluAccounting").c_str());
    std::ofstream(At("KaluAccounting/Unsaved"));
    ChangeEntry(Account, [&] { Account.Bezeichnung = "Bank"; });
    const auto wait = [&] { Clock.Advance(60000), g_Jobs.ProcessDueJobs(); };
    wait(), wait();
    EXPECT_EQ(panes.Errors.size(), 1u);
    std::filesystem::remove(At("KaluAccounting/Unsaved").c_str());
    wait();
    EXPECT_EQ(panes.Errors.size(), 1u);
    EXPECT_TRUE(Restart(Answer::Yes));
}
