#include "platform/CString.h"

#include "platform/DataObject.h"

TEST(CString, ClampsAndSearches) {
    CString text = "Kasse 1000";
    EXPECT_EQ(text.Left(5) + "|" + text.Right(4) + "|" + text.Mid(3, 2), "Kasse|1000|se");
    EXPECT_EQ(text.Left(99) + text.Right(99) + text.Mid(99) + text.Left(-1) + text.Mid(3, -1), text + text);
    EXPECT_EQ(text.Mid(-2, 2), "Ka");
    EXPECT_EQ(text.Find("0", 8), 8);
    EXPECT_EQ(text.Find('x'), -1);
    EXPECT_EQ(text.Find('0', 99), -1);
    EXPECT_EQ(text.ReverseFind('0'), 9);
    EXPECT_EQ(CString(" \t a \r\n").Trim(), "a");
    EXPECT_EQ(CString("   ").Trim(), "");

    CString doubled = "a-b-";
    EXPECT_EQ(doubled.Replace("-", "--"), 2);
    EXPECT_EQ(doubled, "a--b--");
    EXPECT_EQ(doubled.Replace("", "x"), 0);
    EXPECT_EQ(doubled.Remove('-'), 4);
}

TEST(CString, FoldsCaseByCodePage) {
    EXPECT_EQ(CString("äöüß éšœžÿ÷µ").Upper(), "ÄÖÜß ÉŠŒŽŸ÷µ");
    EXPECT_EQ(CString("ÄÖÜß ÉŠŒŽŸ×").Lower(), "äöüß éšœžÿ×");
    EXPECT_TRUE(CString("Konto").EqualsNoCase("kONTO"));
    EXPECT_FALSE(CString("ä").EqualsNoCase("Ä"));
    EXPECT_LT(CString("a").CompareNoCase("B"), 0);
    EXPECT_GT(CString("ä").CompareNoCase("z"), 0);
    EXPECT_LT(CString("AB").CompareNoCase("abc"), 0);
}

TEST(CString, ConvertsUtf8AtTheBorder) {
    EXPECT_EQ(ToUtf8("ä€"), "\xC3\xA4\xE2\x82\xAC");
    EXPECT_EQ(FromUtf8("\xE2\x80\x9E\xC3\xA4\xE2\x80\x9C"), "„ä“");
    CString all;
    for (int i = 0; i < 256; ++i) all += static_cast<char>(i);
    EXPECT_EQ(FromUtf8(ToUtf8(all)), all);

    struct {
        std::string Utf8;
        CString Text;
    } cases[] = {
        {"\xCE\xA9 \xF0\x9F\x98\x80", "# #"},              // not in the code page: one replacement each
        {"\xE4pfel", "äpfel"},                             // no UTF-8
        {"\xC0\x80\xED\xA0\x80", "\xC0\x80\xED\xA0\x80"},  // too long a form, half a surrogate
        {"a\xC3", "a\xC3"},                                // cut off
    };
    for (const auto& [utf8, text] : cases) EXPECT_EQ(FromUtf8(utf8, '#'), text);
}

TEST(Clipboard, IsAPlaceInMemoryUntilOneIsInstalled) {
    struct : Clipboard {
    } own;
    COleDataSource data;
    data.CacheData(COleDataObject::PlainText, "Kasse");
    Clipboard::Current().Set({});
    Clipboard::Install(&own);
    Clipboard::Current().Set(data);
    Clipboard::Install(nullptr);
    EXPECT_FALSE(Clipboard::Current().Get().IsDataAvailable(COleDataObject::PlainText));
    EXPECT_EQ(*own.Get().GetData(COleDataObject::PlainText), "Kasse");
}
