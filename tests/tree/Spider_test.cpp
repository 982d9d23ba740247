#include <gtest/gtest.h>

#include "tree/Changes.h"
#include "tree/EntryType.h"
#include "tree/Panes.h"

namespace {

struct CspZahlen : CSpider {
    int Count = 0;
};

// An entry with a name fails to answer; the others hand the message on by themselves.
class CTestknoten : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Name; }
    bool Answer(CspZahlen& message) {
        if (!Name.empty()) throw std::runtime_error("broken");
        ++message.Count;
        SpiderChildren(message);
        return false;
    }
    CString Name;
    ChildList<CTestknoten> Knoten;
};
// clang-format off
const EntryType CTestknoten::Type = Describe<CTestknoten>("Testknoten")
    .field("Name", &CTestknoten::Name)
    .children("Testknoten", &CTestknoten::Knoten)
    .record(1, "Name, Testknoten")
    .onSpider(&CTestknoten::Answer);
// clang-format on

struct SpiderTest : testing::Test, Panes {
    SpiderTest() { Install(this); }
    ~SpiderTest() override { Install(nullptr); }
    void AddMeldung(const CString&, const CString&, CTreeEntry*) override {}
    void RemoveMeldung(const CString&, CTreeEntry*) override {}
    bool AreMeldungenShown() const override { return false; }
    void ShowError(const CString& text) override { Errors.push_back(text); }
    void SetFilterText(const CString&) override {}
    void Refresh() override {}
    std::vector<CString> Errors;
};

TEST_F(SpiderTest, AWalkGoesOnAndTellsOnceHowManyItLeftOut) {
    CTestknoten root;
    auto add = [](CTestknoten & parent, const char* name) -> auto& {
        auto& added = *InsertNew<CTestknoten>(parent, {.Index = -1});
        added.Name = name;
        return added;
    };
    auto& branch = add(root, "");
    add(branch, "a"), add(root, "b"), add(root, "c");
    auto& sound = add(root, "");

    CspZahlen message;
    root.Spider(message);
    EXPECT_EQ(message.Count, 3);
    sound.Spider(message);
    branch.Spider(message);
    EXPECT_EQ(Errors,
              (std::vector<CString>{"3 entries were left out, so what follows is not complete. The first: a: broken",
                                    "An entry was left out, so what follows is not complete: a: broken"}));
}

}  // namespace
