#include "util/Split.h"

TEST(Split, KeepsQuotedFieldsWhole) {
    struct {
        CString Text;
        char Separator;
        int Maximum;
        std::vector<CString> Fields;
    } cases[] = {
        {"a;\"b;c\";d", ';', 1000, {"a", "b;c", "d"}},
        {";;", ';', 1000, {"", "", ""}},
        {"", ';', 1000, {""}},
        {"\"x\"y;a\"b;\"open;", ';', 1000, {"xy", "a\"b", "open;"}},
        {"abcd efg,a b", ',', 3, {"abcd", "efg", "a b"}},
    };
    for (const auto& [text, separator, maximum, fields] : cases) {
        EXPECT_EQ(SplitQuoted(text, separator, maximum), fields) << text;
    }
}

TEST(Split, TakesHtmlApart) {
    EXPECT_EQ(GetHtmlBody("<BODY x>a<meta y><P>&nbsp;</P><p style=\"MARGIN-RIGHT: 0px\">b</BODY>"), "a\r\n<p>b");
    EXPECT_EQ(RemoveHtmlElement("</p>a<p", "p"), "</p>a<p");
}
