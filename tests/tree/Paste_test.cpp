#include "tree/Paste.h"

#include <gtest/gtest.h>

#include "platform/UserInterface.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/IsEnabled.h"
#include "tree/TestEntries.h"

namespace {

class PasteTest : public testing::Test {
protected:
    CTestbuchung& Add(CTreeEntry& parent, const CString& text) {
        auto& booking = *InsertNew<CTestbuchung>(parent, {.Index = -1});
        booking.Text = text;
        return booking;
    }
    static std::string Show(const ChildList<CTestbuchung>& list) {
        std::string text;
        for (auto& booking : list) {
            text += booking.Text;
            if (!booking.Unterbuchungen.IsEmpty()) text += "(" + Show(booking.Unterbuchungen) + ")";
        }
        return text;
    }
    std::string Show() { return Show(Root.Buchungen); }

    ScriptedUser User;
    CTreeDocument Document{"Testbuchhaltung"};
    CTestbuchhaltung& Root = Document.GetRoot<CTestbuchhaltung>();
    CTestbuchung &A = Add(Root, "a"), &B = Add(Root, "b"), &C = Add(Root, "c"), &Below = Add(A, "d");
};

TEST_F(PasteTest, GoesBehindTheTargetOrIntoIt) {
    CopyToClipboard(A);
    auto data = Clipboard::Current().Get();
    EXPECT_TRUE(CanPasteData(B, data));
    auto copy = PasteData(B, data);
    ASSERT_TRUE(copy);
    EXPECT_EQ(Show(), "a(d)ba(d)c");
    EXPECT_TRUE(copy->IsNewEntry());
    EXPECT_NE(copy->GetId(), A.GetId());
    EXPECT_NE(copy->As<CTestbuchung>()->Unterbuchungen[0].GetId(), Below.GetId());
    EXPECT_EQ(Document.FindEntryById(A.GetId()), &A);

    PasteData(C, data, true);
    PasteData(Root, data);
    EXPECT_EQ(Show(), "a(d)a(d)ba(d)c(a(d))");
}

TEST_F(PasteTest, IsRefusedWhereTheKindOrALockForbidsIt) {
    auto& image = *InsertNew<CTestbild>(A);
    CopyToClipboard(image);
    auto data = Clipboard::Current().Get();
    EXPECT_FALSE(CanPasteData(Root, data));
    EXPECT_TRUE(CanPasteData(B, data));
    B.gesperrt = true;
    EXPECT_FALSE(CanPasteData(B, data));
    EXPECT_FALSE(PasteData(B, data));

    COleDataSource broken;
    broken.CacheData("VOXAMTestbuchung", data.GetData("VOXAMTestbild")->substr(0, 20));
    EXPECT_FALSE(PasteData(A, broken));
    EXPECT_FALSE(PasteData(A, COleDataSource()));
    EXPECT_EQ(Show(), "a(d)bc");
}

TEST_F(PasteTest, DropMovesTheSameEntry) {
    int id = A.GetId();
    EXPECT_FALSE(DropEntry(Below, A, false)) << "into itself";
    EXPECT_TRUE(DropEntry(C, A, false));
    EXPECT_EQ(Show(), "bca(d)");
    EXPECT_TRUE(DropEntry(B, A, false));
    EXPECT_EQ(Show(), "ba(d)c");
    EXPECT_EQ(&Root.Buchungen[1], &A);
    EXPECT_EQ(A.GetId(), id);
    EXPECT_TRUE(DropEntry(Below, B, false));
    EXPECT_EQ(Show(), "a(db)c");

    B.gesperrt = true;
    EXPECT_FALSE(DropEntry(C, B, false));
    EXPECT_TRUE(DropEntry(C, B, true));
    EXPECT_EQ(Show(), "a(db)cb");

    CTreeDocument other("Testbuchhaltung");
    auto& otherRoot = other.GetRoot<CTestbuchhaltung>();
    EXPECT_TRUE(DropEntry(otherRoot, A, false));
    EXPECT_EQ(Show(), "cb");
    EXPECT_EQ(Show(otherRoot.Buchungen), "a(db)");
}

TEST_F(PasteTest, EveryEntryHasItsCommands) {
    auto countInsertChild = [](CTreeEntry& entry) {
        auto menu = entry.BuildContextMenu();
        return std::count_if(menu.Items.begin(), menu.Items.end(), [](auto& item) { return item.Command == 1255; });
    };
    Clipboard::Current().Set({});
    EXPECT_EQ(countInsertChild(B), 0);

    EXPECT_TRUE(B.OnCommand(2001));  // copy
    EXPECT_EQ(countInsertChild(B), 1);
    EXPECT_TRUE(C.OnCommand(1255));  // insert child
    EXPECT_TRUE(C.OnCommand(2003));  // paste
    EXPECT_EQ(Show(), "a(d)bc(b)b");
    EXPECT_TRUE(B.OnCommand(1155));   // new of the list's kind
    EXPECT_TRUE(B.OnCommand(13011));  // new of another kind in the same list
    EXPECT_EQ(Show(), "a(d)b(neu)c(b)b");
    EXPECT_TRUE(B.Anhange[0].IsA<CTestbild>());
    EXPECT_FALSE(B.OnCommand(1244));

    B.gesperrt = true;
    for (int command : {2000, 1155, 1255, 13011}) EXPECT_FALSE(IsEnabled(B, command)) << command;
    for (int command : {2000, 2001, 2003, 1155, 1255}) EXPECT_TRUE(IsEnabled(C, command)) << command;
    EXPECT_FALSE(IsEnabled(Root, 2000));
    EXPECT_TRUE(B.OnCommand(2000));
    User.Answers = {UserInterface::Answer::No, UserInterface::Answer::Yes};
    EXPECT_TRUE(C.OnCommand(2000));
    EXPECT_TRUE(C.OnCommand(2000));
    EXPECT_EQ(Show(), "a(d)b(neu)b");
    EXPECT_EQ(User.Said, (std::vector<CString>{"Entry can not be deleted.", "Really deleting entry?\n\nc",
                                               "Really deleting entry?\n\nc"}));
}

}  // namespace
