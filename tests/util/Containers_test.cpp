#include "util/Containers.h"

#include "platform/CArchive.h"
#include "util/CIndexArray.h"
#include "util/CStringTable.h"
#include "util/PointerContainers.h"

using namespace std::string_literals;

TEST(Containers, DictionaryKeepsBlanksAroundAText) {
    CDictionary dictionary;
    dictionary.Add(" ABC ", "Text für ABC ");
    dictionary.Add("ABC", "zweiter");
    EXPECT_EQ(dictionary.Translate("  ABC"), "  Text für ABC");
    EXPECT_EQ(dictionary.Translate(" DEF"), " DEF");
}

TEST(Containers, UniqueTextsKeepTheirOrder) {
    CUniqueStr texts;
    for (const char* text : {"Cherry", "Apple", "Banana", "Apple"}) texts.Add(text);
    EXPECT_EQ(texts.GetTexts(), (std::vector<CString>{"Cherry", "Apple", "Banana"}));
    EXPECT_FALSE(texts.Contains("Durian"));
}

TEST(Containers, ARangeIsSortedAloneAndEqualOnesKeepTheirOrder) {
    int values[] = {9, 2, 1, 2, 0};
    std::vector<int*> array{values, values + 1, values + 2, values + 3, values + 4};
    const auto compare = [](int* a, int* b) { return *a - *b; };
    CQuickSort(array, compare, 1, 4);
    EXPECT_EQ(array, (std::vector{values, values + 2, values + 1, values + 3, values + 4}));
    EXPECT_THROW(CQuickSort(array, compare, -1, 4), std::out_of_range);

    CUnique<int> unique;
    EXPECT_THROW(unique.InsertAt(-1, values), std::out_of_range);
    EXPECT_FALSE(unique.Contains(values));
    unique.Add(values);
    EXPECT_THROW(unique[-1], std::out_of_range);
    unique.RemoveFirst();
    EXPECT_FALSE(unique.Contains(values));
}

TEST(Containers, AnIndexFindsEqualKeysAndNothingBehindItsEnd) {
    CIndexArray<const char> index;
    const auto find = [&](const char* text) {
        const CIndexResult result = index.FindPrefix(text);
        return std::array{result.GetFirstIndex(), result.GetLastIndex(), result.GetCount()};
    };
    EXPECT_EQ(find("A"), (std::array{-1, 0, 0}));
    index.InsertSorted("Ä", "umlaut");
    index.InsertSorted("B", "first");
    index.InsertSorted("B", "second");
    EXPECT_STREQ(index[0], "second");
    EXPECT_EQ(find("B"), (std::array{0, 1, 2}));
    EXPECT_EQ(find("Ä"), (std::array{2, 2, 1}));
    EXPECT_EQ(find("Ö"), (std::array{2, 2, 0}));
}

TEST(Containers, AStringTableHasTheseBytes) {
    const std::string bytes =
        "\1\0\0\0\2\0"s                                      // version, count
        "\xFF\xFF\1\0\x0F\0CStringToString\1\0\0\0\1x\2yz"s  // a new class, a pair
        "\1\x80\1\0\0\0\0\1\xE4"s;                           // that class again, a pair
    CStringTable table;
    table.Pairs = {{"x", "yz"}, {"", "ä"}};
    CArchive stored;
    table.Serialize(stored);
    EXPECT_EQ(stored.GetBytes(), bytes);

    const auto load = [](const std::string& from) {
        CArchive archive(from);
        CStringTable read;
        read.Serialize(archive);
        return read.Pairs;
    };
    const auto pairs = load(bytes);
    ASSERT_EQ(pairs.size(), 2u);
    EXPECT_EQ(pairs[0].First + "|" + pairs[0].Second + "|" + pairs[1].First + "|" + pairs[1].Second, "x|yz||ä");
    // The table's version, the class's name, the pair's version.
    for (const size_t place : {0, 12, 27})
        EXPECT_THROW(load(std::string(bytes).replace(place, 1, "\2")), CArchiveException);
}
