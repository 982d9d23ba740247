#include "platform/CArchive.h"
#include "tree/CIdArray.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/TestEntries.h"
#include "util/Numbers.h"

using namespace std::string_literals;

TEST(EntryPaths, LeadFromTheRootToAnEntry) {
    CTreeDocument document("Testbuchhaltung");
    CTreeEntry& root = document.GetRootEntry();
    CTreeEntry& booking = *InsertChild(root, std::make_unique<CTestbuchung>());
    CTreeEntry& picture = *InsertChild(booking, std::make_unique<CTestbild>());
    CTreeEntry& other = *InsertChild(root, std::make_unique<CTesteintrag>());
    EXPECT_EQ(document.CountEntries(), 4);

    std::vector<CString> path{"before"};
    EXPECT_TRUE(picture.GetPath(path));
    EXPECT_EQ(path, (std::vector<CString>{IntStr(root.GetId()), "Testbuchung", IntStr(booking.GetId()), "Anhang",
                                          IntStr(picture.GetId())}));
    EXPECT_FALSE(CTesteintrag().GetPath(path));
    EXPECT_TRUE(path.empty());

    const CIdArray ids(picture);
    EXPECT_EQ(ids.CommonPrefixWithEntry(picture), 3);
    EXPECT_EQ(ids.CommonPrefixWithEntry(booking), 2);
    EXPECT_EQ(ids.CommonPrefixWithEntry(other), 1);
    EXPECT_EQ(ids.CommonPrefixLength(nullptr), 0);
}

TEST(EntryPaths, IdentitiesHaveTheseBytes) {
    const std::string bytes = "\2\0\1\0\0\0\5\1\0\0"s, tooFew = bytes.substr(0, 9);
    CArchive in(bytes), out, cut(tooFew);
    CIdArray ids;
    ids.Serialize(in);
    EXPECT_EQ(ids.Ids, (std::vector{1, 261}));
    ids.Serialize(out);
    EXPECT_EQ(out.GetBytes(), bytes);
    EXPECT_THROW(ids.Serialize(cut), CArchiveException);
}
