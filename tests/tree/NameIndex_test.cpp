// References by name stay on the entry they meant when entries get other names.
#include <gtest/gtest.h>

#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/TestEntries.h"

namespace {

class NameIndexTest : public testing::Test {
protected:
    CTesteintrag& AddEntry(const CString& name) {
        auto entry = std::make_unique<CTesteintrag>();
        entry->Bezeichnung = name;
        return static_cast<CTesteintrag&>(*InsertChild(Root, std::move(entry), {.Index = -1}));
    }
    CTestbuchung& AddBooking(const CString& text) {
        auto booking = std::make_unique<CTestbuchung>();
        booking->Soll.SetText(text);
        return static_cast<CTestbuchung&>(*InsertChild(Root, std::move(booking), {.Index = -1}));
    }
    static void Rename(CTesteintrag& entry, const CString& name) {
        ChangeEntry(entry, [&] { entry.Bezeichnung = name; });
    }

    CTreeDocument Document{"Testbuchhaltung"};
    CTestbuchhaltung& Root = Document.GetRoot<CTestbuchhaltung>();
};

TEST_F(NameIndexTest, ReferencesFollowWhetherLookedUpBeforeOrNot) {
    auto &bank = AddEntry("1200"), &other = AddEntry("Kasse");
    auto &known = AddBooking("1200"), &unknown = AddBooking("1200 Bank"), &free = AddBooking("Post");
    EXPECT_EQ(known.Soll.Get(known), &bank);

    Rename(bank, "1210");
    for (auto booking : {&known, &unknown}) {
        EXPECT_EQ(booking->Soll.GetText(), "1210");
        EXPECT_EQ(booking->Soll.Get(*booking), &bank);
    }
    EXPECT_EQ(free.Soll.GetText(), "Post");
    Rename(other, "Post");
    EXPECT_EQ(free.Soll.Get(free), &other);
    EXPECT_EQ(known.Soll.Get(known), &bank);
}

TEST_F(NameIndexTest, AnotherEntryOfTheOldNameKeepsTheReferences) {
    auto& first = AddEntry("1200");
    auto& booking = AddBooking("1200");
    auto& second = AddEntry("1200");
    auto meant = booking.Soll.Get(booking);
    auto& left = meant == &first ? second : first;
    Rename(*meant, "1300");
    EXPECT_EQ(booking.Soll.GetText(), "1200");
    EXPECT_EQ(booking.Soll.Get(booking), &left);
}

TEST_F(NameIndexTest, OnlyNamesMoveTheIndex) {
    auto& bank = AddEntry("1200");
    const auto stamp = Document.GetNameStamp(CTesteintrag::Type);
    ChangeEntry(bank, [&] { bank.Aktiv = true; });
    EXPECT_EQ(Document.GetNameStamp(CTesteintrag::Type), stamp);
    Rename(bank, "1210");
    EXPECT_NE(Document.GetNameStamp(CTesteintrag::Type), stamp);
}

}  // namespace
