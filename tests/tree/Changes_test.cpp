// Many entries in one step, and what a bulk change holds back.
#include "tree/Changes.h"

#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "tree/CTreeDocument.h"
#include "tree/Observers.h"
#include "tree/TestEntries.h"
#include "util/Guards.h"

namespace {

class ChangesTest : public testing::Test, private TreeView {
protected:
    ChangesTest() {
        Insert(Root, "abcde", {});
        Insert(Get('b'), "xy", {});
        Settle();
        Document.SetModifiedFlag(false);
        Document.AddView(*this);
        Heard.clear();
    }
    ~ChangesTest() override { Document.RemoveView(*this); }

    static const ChildListInfo& ListOf(CTreeEntry& parent) { return *parent.GetType().GetListFor(CTesteintrag::Type); }
    // Inserts an entry for each letter.
    static void Insert(CTreeEntry& parent, const CString& letters, const Insertion& how) {
        std::vector<std::unique_ptr<CTreeEntry>> entries;
        for (char letter : letters) {
            auto entry = std::make_unique<CTesteintrag>();
            entry->Bezeichnung = CString(1, letter);
            entries.push_back(std::move(entry));
        }
        InsertChildren(parent, ListOf(parent), std::move(entries), how);
    }
    CTesteintrag* Find(char letter) { return Document.FindByName<CTesteintrag>(Root, CString(1, letter)); }
    CTesteintrag& Get(char letter) { return *Find(letter); }
    std::vector<CTreeEntry*> Get(const CString& letters) {
        std::vector<CTreeEntry*> entries;
        for (char letter : letters) entries.push_back(Find(letter));
        return entries;
    }
    static std::string Show(const ChildList<CTesteintrag>& list) {
        std::string text;
        for (auto& entry : list) {
            EXPECT_EQ(entry.GetParentArray(), &list);
            text += entry.Bezeichnung + (entry.Eintrage.IsEmpty() ? "" : "(" + Show(entry.Eintrage) + ")");
        }
        return text;
    }
    std::string Show() { return Show(Root.Eintrage); }
    void Settle() {
        Time.Advance(1000);
        g_Jobs.ProcessDueJobs();
    }
    bool CommitInput() override { return Heard += "commit, ", true; }
    void OnUpdate(const Hint& hint) override { Heard += "hint " + std::to_string(hint.What) + ", "; }

    ManualClock Time{COleDateTime(2024, 1, 1)};
    CTreeDocument Document{"Testprojekt"};
    CTestprojekt& Root = Document.GetRoot<CTestprojekt>();
    std::string Heard;
    Notice<CTreeEntry>::Subscription Changed = g_EntryChanged.Subscribe([this](auto&) { Heard += "changed, "; }),
                                     Deleted = g_EntryDeleted.Subscribe([this](auto&) { Heard += "deleted, "; });
    Notice<CTreeDocument>::Subscription Burst = g_DocumentChanged.Subscribe([this](auto&) { Heard += "project, "; });
};

TEST_F(ChangesTest, ManyEnterMoveAndLeaveInOneStep) {
    Insert(Root, "fg", {.Index = 1});
    EXPECT_EQ(Show(), "afgb(xy)cde");
    EXPECT_EQ(Heard, "hint 6, project, ");

    const struct {
        const char* Entries;
        char Parent;
        int Index;
        const char* Result;
    } moves[] = {
        {"ea", 0, 4, "fgb(xy)eacd"},     // from both sides of the place
        {"dyf", 'b', 0, "gb(dyfx)eac"},  // from several lists
        {"bxg", 0, -1, "eacb(dyf)xg"},   // one out of another
    };
    for (auto& move : moves) {
        auto& parent = move.Parent ? static_cast<CTreeEntry&>(Get(move.Parent)) : Root;
        EXPECT_TRUE(MoveEntries(Get(move.Entries), parent, ListOf(parent), move.Index));
        EXPECT_EQ(Show(), move.Result);
    }

    Heard.clear();
    EXPECT_FALSE(MoveEntries(Get("ab"), Get('y'), ListOf(Get('y')), 0)) << "into itself";
    EXPECT_TRUE(MoveEntries(Get("ac"), Root, ListOf(Root), 2)) << "where they are";
    EXPECT_EQ(Show(), "eacb(dyf)xg");
    EXPECT_EQ(Heard, "");

    const int below = Get('d').GetId();
    EXPECT_EQ(DeleteEntries(Get("ebyge")), 4u);
    EXPECT_EQ(Show(), "acx");
    EXPECT_FALSE(Find('d') || Find('y') || Document.FindEntryById(below));
    EXPECT_EQ(Heard, "hint 6, project, ");
}

// Fails at every step of its own.
struct CTestversager : CTesteintrag {
    static const EntryType Type;
    static inline bool Fails = false;
    static void Step() {
        if (Fails) throw CUserException();
    }
    void TakeFreeNumbers() override { Step(); }
    void EnsureDefaults() override { Step(); }
    void OnCopyCreated(bool) override { Step(); }
    void OnInserted() override { Step(); }
    void OnCreated() override { Step(); }
    void OnMoved() override { Step(); }
    void OnDelete() override { Step(); }
    void OnRemoved() override { Step(); }
};
const EntryType CTestversager::Type = Describe<CTestversager, CTesteintrag>("Testversager").record(1, "base");

TEST_F(ChangesTest, AnEntryThatFailsOnItsWayLeavesNothingHalfDone) {
    const ScopedValue fails(CTestversager::Fails, true);
    std::vector<std::unique_ptr<CTreeEntry>> entries;
    auto failing = entries.emplace_back(std::make_unique<CTestversager>()).get();
    auto other = entries.emplace_back(Get('x').CloneForPaste()).get();
    failing->SetProperty("Bezeichnung", "f");
    auto expect = [&](const char* tree) {
        EXPECT_EQ(Show(), tree);
        EXPECT_TRUE(Document.IsModified());
        Document.SetModifiedFlag(false);
    };
    EXPECT_THROW(InsertChildren(Root, ListOf(Root), std::move(entries), {.What = Insertion::Copy}), CUserException);
    ASSERT_EQ(Root.Eintrage.GetCount(), 7u);
    expect("fxab(xy)cde");
    EXPECT_TRUE(other->IsNewEntry());
    EXPECT_THROW(MoveEntries(std::array{failing, other}, Get('c'), ListOf(Get('c')), 0), CUserException);
    expect("ab(xy)c(fx)de");
    EXPECT_THROW(DeleteEntries(std::array{failing, other}), CUserException);
    expect("ab(xy)cde");
}

TEST_F(ChangesTest, ViewsObserversAndJobsWaitForTheOutermostBulkChange) {
    g_Jobs.PostJob(
        "Earlier", 0, [this] { Heard += "job, "; }, &Document);
    {
        const BulkChange outer(Document);
        {
            const BulkChange inner(Document);
            ChangeEntry(Get('a'), [&] { Get('a').Bezeichnung = "z"; });
            Insert(Root, "n", {.Select = true});
            MoveEntry(Get('c'), Get('b'), ListOf(Get('b')), 0);
            DeleteEntry(Get('d'));
        }
        Settle();
        EXPECT_EQ(Heard, "");
        EXPECT_TRUE(Document.IsModified());
        EXPECT_TRUE(Find('z') && !Find('a'));
        // Saving needs what the forms hold.
        Document.CommitViews();
    }
    EXPECT_EQ(Heard, "commit, hint 6, hint 5, project, ");
    Heard.clear();
    Settle();
    EXPECT_EQ(Heard, "job, project, ");
}

TEST_F(ChangesTest, ABulkChangeInWhichNothingHappenedLeavesNoTrace) {
    const auto count = Document.GetChangeCount();
    {
        const BulkChange bulk(Document);
        ChangeEntry(Get('a'), [&] { Get('a').Aktiv = false; });
        Insert(Root, "", {});
        MoveEntries({}, Root, ListOf(Root), 0);
        DeleteEntries({});
    }
    Settle();
    EXPECT_EQ(Heard, "");
    EXPECT_FALSE(Document.IsModified());
    EXPECT_EQ(Document.GetChangeCount(), count);
}

}  // namespace
