#include "tree/EmergencyCopy.h"

#include <QTemporaryDir>
#include <fstream>

#include "bookings/Books.h"
#include "bookings/Messages.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/TestEntries.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Jobs.h"

using Answer = UserInterface::Answer;

namespace {

// A project with the account "Kasse", in whose form something is being typed.
class Emergency : public testing::Test, TreeView {
protected:
    Emergency() : Account(Add<CTesteintrag>()) {
        qputenv("XDG_DATA_HOME", m_folder.path().toUtf8());
        ChangeEntry(Account, [&] { Account.Bezeichnung = "Kasse"; });
        Document->AddView(*this);
    }
    ~Emergency() override {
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
        auto copies = EmergencyCopy::FindLeft();
        if (copies.size() != 1) return nullptr;
        if (const CString path = copies[0]->Project; copies[0]->HasPath()) return copies.clear(), Restart(path, answer);
        Document = std::make_unique<CTreeDocument>("Testbuchhaltung");
        User.Answers = {answer};
        return Document->Restore(std::move(copies[0])) ? &Document->GetRoot<CTestbuchhaltung>() : nullptr;
    }
    CTestbuchhaltung* Restart(const CString& path, Answer answer) {
        Document = std::make_unique<CTreeDocument>("Testbuchhaltung");
        User.Answers = {answer};
        return Document->OnOpenDocument(path) ? &Document->GetRoot<CTestbuchhaltung>() : nullptr;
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

// A form of other books, and what is typed in it.
struct TypedForm : TreeView {
    TypedForm(CTreeDocument& document, CTreeEntry& entry) : Document(document), Typed(entry.Clone()) {
        Document.AddView(*this);
    }
    ~TypedForm() override { Document.RemoveView(*this); }
    void OnUpdate(const Hint&) override {}
    std::unique_ptr<CTreeEntry> GetTyped() const override { return Typed->Clone(); }
    CTreeDocument& Document;
    std::unique_ptr<CTreeEntry> Typed;
};

}  // namespace

TEST_F(Emergency, AProjectWithoutAFileIsOfferedUntilTheUserSaysNo) {
    Document->SaveForEmergency();
    EXPECT_TRUE(EmergencyCopy::FindLeft().empty());  // the running program still uses its copy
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

TEST_F(Emergency, IsGivenUpWithAProjectThatIsGone) {
    EXPECT_TRUE(Document->OnSaveDocument(At("a.pek")));
    std::filesystem::remove(At("a.pek").c_str());
    Type = [](CTesteintrag& account) { account.Bezeichnung = "typed"; };
    Document->SaveForEmergency();
    Type = {};
    EXPECT_FALSE(Restart(Answer::No));
    EXPECT_TRUE(EmergencyCopy::FindLeft().empty()) << "each start would ask again";
}

TEST_F(Emergency, HoldsWhatIsTypedWithReferencesThatFollow) {
    auto& other = Add<CTesteintrag>();
    ChangeEntry(other, [&] { other.Bezeichnung = "Bank"; });
    auto& booking = Add<CTestbuchung>();
    ChangeEntry(booking, [&] { booking.Soll.SetText("Kasse"); });
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    CString name;
    Type = [&](CTesteintrag& typed) { typed.Bezeichnung = name, typed.Anzahl = 7; };
    // Only the name is left out when it is empty for the moment, or when another entry has it.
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

// Bookings may name their account by its number alone.
TEST_F(Emergency, LeavesANumberOutThatAnotherAccountHas) {
    Books books;
    auto& account = books.AddKonto(books.GetKonten(), "1200", "Bank");
    books.AddKonto(books.GetKonten(), "1000", "Kasse");
    ASSERT_TRUE(books.Document.OnSaveDocument(At("x.pek")));
    const TypedForm form(books.Document, account);
    static_cast<CKonto&>(*form.Typed).ID = "1000", static_cast<CKonto&>(*form.Typed).Bezeichnung = "Giro";
    books.Document.SaveForEmergency();
    CTreeDocument copy;
    ASSERT_TRUE(copy.ReadAsTemplate(At("x.tmp_pek")));
    EXPECT_EQ(copy.FindByName<CKonto>(copy.GetRootEntry(), "1200")->Bezeichnung, "Giro");
    EXPECT_EQ(copy.FindByName<CKonto>(copy.GetRootEntry(), "1000")->Bezeichnung, "Kasse");
}

// Locked bookings below keep what they have taken from the typed one, as they do when the form is left.
TEST_F(Emergency, KeepsLockedSharesBelowWhatIsTyped) {
    Books books;
    auto& above = books.AddBuchung(books.GetBuchungen(), {2024, 1, 2}, "800", "1200", "4400");
    auto& share = books.AddBuchung(above, {2024, 1, 2}, "$/4", "1200", "4400");
    share.ubernehmen = share.angenommen = true;
    ASSERT_TRUE(books.Document.OnSaveDocument(At("x.pek")));
    const TypedForm form(books.Document, above);
    static_cast<CBuchung&>(*form.Typed).Betrag_als_Zahl = 8;
    static_cast<CBuchung&>(*form.Typed).Datum = COleDateTime(2024, 3, 4);
    books.Document.SaveForEmergency();
    CTreeDocument copy;
    ASSERT_TRUE(copy.ReadAsTemplate(At("x.tmp_pek")));
    const CBuchung& typed = *copy.GetRoot<CProjekt>().Ordner_Buchungen.First()->Buchungen.First();
    EXPECT_EQ(typed.GetBetrag(), 8);
    EXPECT_EQ(typed.Unterbuchungen.First()->GetBetrag(), 200);
    EXPECT_EQ(DateKeyStr(typed.Unterbuchungen.First()->GetDatum()), DateKeyStr(share.GetDatum()));
}

TEST_F(Emergency, TypingStartsTheClockAndTakenBackLeavesNoCopy) {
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

TEST_F(Emergency, TakesAtMostAFiftiethOfTheTime) {
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    uint64_t cost = 0;
    Type = [&](CTesteintrag& typed) { typed.Anzahl = 7, Clock.Advance(cost); };
    for (const auto& [milliseconds, isDue] : {std::pair{500, true}, {2000, false}}) {
        cost = milliseconds;
        Document->SaveForEmergency();
        std::filesystem::remove(At("x.tmp_pek").c_str());
        Document->PostAutoSave();
        Clock.Advance(60000);
        Document->AutoSaveIfOverdue();
        EXPECT_EQ(Exists("x.tmp_pek"), isDue) << cost;
    }
    Clock.Advance(40000);
    Document->AutoSaveIfOverdue();
    EXPECT_TRUE(Exists("x.tmp_pek"));
}

TEST_F(Emergency, FollowsAFailedSaveWhateverStandsOpen) {
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    std::filesystem::create_directories(At("folder/y").c_str());
    // The form hands its input over, but then the file can't take the place of a folder.
    Type = [](CTesteintrag& typed) { typed.Anzahl = 7; };
    EXPECT_FALSE(Document->OnSaveDocument(At("folder")));
    const CJobList::Hold question(g_Jobs);
    Document->AutoSaveIfOverdue();
    EXPECT_FALSE(Exists("x.tmp_pek"));
    Clock.Advance(60000);
    Document->AutoSaveIfOverdue();
    EXPECT_TRUE(Exists("x.tmp_pek"));
}

TEST_F(Emergency, GoesElsewhereWhereThereIsNoPlaceBesideTheProject) {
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
    EXPECT_EQ(Document->GetPathName(), At("x.pek"));
}

TEST_F(Emergency, GoesElsewhereWhereTheProjectsDriveNoLongerAnswers) {
    std::filesystem::create_directory(At("drive").c_str());
    ASSERT_TRUE(Document->OnSaveDocument(At("drive/x.pek")));
    ChangeEntry(Account, [&] { Account.Bezeichnung = "Bank"; });
    // Any access to the project's folder fails, as after a network has gone.
    std::filesystem::rename(At("drive").c_str(), At("away").c_str());
    std::filesystem::create_directory_symlink("drive", At("drive").c_str());
    Document->SaveForEmergency();
    const auto restored = Restart(Answer::Yes);
    ASSERT_TRUE(restored);
    EXPECT_EQ(restored->Eintrage[0].Bezeichnung, "Bank");
    EXPECT_FALSE(Document->Save());
    std::filesystem::remove(At("drive").c_str());
    std::filesystem::rename(At("away").c_str(), At("drive").c_str());
    EXPECT_TRUE(Document->Save());
    EXPECT_TRUE(EmergencyCopy::FindLeft().empty());
}

TEST_F(Emergency, StaysThoughAnotherComputerDeletesOrReplacesIt) {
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

TEST_F(Emergency, IsKnownWhereverItsProjectIsFound) {
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    std::filesystem::create_directory(At("links").c_str());
    std::filesystem::create_symlink("../x.pek", At("links/y.pek").c_str());
    ASSERT_TRUE(Restart(At("links/y.pek"), Answer::Yes));
    const auto write = [&](const CString& name) {
        auto& account = Document->GetRoot<CTestbuchhaltung>().Eintrage[0];
        ChangeEntry(account, [&] { account.Bezeichnung = name; });
        Document->SaveForEmergency();
        return ReadWholeFile(At("links/y.tmp_pek").c_str());
    };
    const std::string first = write("first");
    write("second");
    // This is what is left when the program is killed just before the second copy takes the place of the first.
    WriteFileSafely(At("links/y.tmp_pek").c_str(), first);
    const auto restored = Restart(At("x.pek"), Answer::Yes);
    ASSERT_TRUE(restored);
    EXPECT_EQ(restored->Eintrage[0].Bezeichnung, "first");
    EXPECT_FALSE(User.Said.back().Contains("elsewhere"));
    EXPECT_TRUE(Document->Save());
    EXPECT_FALSE(Exists("links/y.tmp_pek"));
}

TEST_F(Emergency, OfSomebodyElseGoesOnceItIsSaved) {
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    ASSERT_TRUE(Document->SaveCopy(At("x.tmp_pek")));
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(Restart(At("x.pek"), Answer::Yes));
        EXPECT_EQ(User.Said.back().Contains("elsewhere"), i == 0);
        Document->SaveForEmergency();
        EXPECT_TRUE(Exists("x.tmp_pek"));
    }
    User.Answers = {Answer::Yes};
    EXPECT_TRUE(Document->Save());
    EXPECT_FALSE(Exists("x.tmp_pek"));
}

TEST_F(Emergency, GoesWithAProjectThatIsReplaced) {
    ASSERT_TRUE(Document->OnSaveDocument(At("x.pek")));
    std::filesystem::create_directories(At("x.tmp_pek/y").c_str());
    ChangeEntry(Account, [&] { Account.Bezeichnung = "Bank"; });
    Document->SaveForEmergency();
    Document = std::make_unique<CTreeDocument>("Testbuchhaltung");
    EXPECT_EQ(EmergencyCopy::FindLeft().size(), 1u);
    EXPECT_TRUE(Document->OnSaveDocument(At("x.pek")));
    EXPECT_TRUE(EmergencyCopy::FindLeft().empty());
}

TEST_F(Emergency, IsTriedAgainAfterAFailureThatIsToldOnce) {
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
