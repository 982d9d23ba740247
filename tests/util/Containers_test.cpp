#include "util/Containers.h"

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
