#include "util/RegEx.h"

TEST(RegEx, PlaceholdersAndCarriageReturns) {
    EXPECT_EQ(RegExReplace("a/b\r\n-\\", "a:slash:\rb\n:minus::backslash:", "x"), "x");
    EXPECT_EQ(RegExRebuild("a-bz", "[a:minus:z]", "$&"), "a-z");
}

TEST(RegEx, ABadPatternOrAnEmptyMatchEndsTheWork) {
    EXPECT_TRUE(RegExRebuild("a", "(a", "").starts_with("regex_error caught: "));
    std::vector<CString> matches{"before"};
    EXPECT_FALSE(RegExFind("a", "(a", matches));
    EXPECT_TRUE(RegExFind("aab a", "a*", matches));
    EXPECT_EQ(matches, (std::vector<CString>{"before", "aa"}));
}
