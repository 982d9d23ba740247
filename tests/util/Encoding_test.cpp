#include "util/Encoding.h"

TEST(Encoding, ConvertsThereAndBack) {
    for (CString text : {"äöüÄÖÜß €", ""}) {
        EXPECT_EQ(ConvertUTF8ToMultiByte(ConvertMultiByteToUTF8(text)), text);
        EXPECT_EQ(WideToAnsi(AnsiToWide(text)), text);
        EXPECT_EQ(ConvertUTF8ToUnicode(ConvertMultiByteToUTF8(text)), AnsiToWide(text));
    }
    std::u16string outside = u"ä😀";
    EXPECT_EQ(ConvertUnicodeToUTF8(outside), "\xC3\xA4\xF0\x9F\x98\x80");
    EXPECT_EQ(ConvertUTF8ToUnicode("\xC3\xA4\xF0\x9F\x98\x80"), outside);
    EXPECT_EQ(ConvertUTF8ToUnicode("a\xC3"), u"");
    EXPECT_EQ(WideToAnsi(outside), "ä?");
}

TEST(Encoding, EscapesTextsToOneLine) {
    struct {
        CString Text, Escaped, Back;
    } cases[] = {
        {" a  b\r\nc", "#20;a#20;#20;b\\nc", " a  b\r\nc"},
        {"50% & 5 €", "50% &#38; 5 &euro;", "50% & 5 €"},
        {"§ – „x“ »µ\x81", "&#167; &#8211; &#8222;x&#8220; &#187;&micro;&#129;", "§ – „x“ »µ\x81"},
        {"<ä> \"°\"", "&#60;&#228;&#62; &#34;&#176;&#34;", "<ä> \"°\""},
        {"#20;", "#35;20;", "#20;"},
        {"&#167;", "&#38;#35;167;", "&#167;"},
        {"~", "&#38;sim;", "~"},
        {"C:\\neu\\\\t", "C:\\\\neu\\\\\\\\t", "C:\\neu\\\\t"},
        {"a   b", "a#20;#20; b", "a   b"},
        {"  a  ", "#20; a #20;", "  a  "},
        {" ", "#20;", " "},
        {"  ", "#20;#20;", "  "},
        {"a\tb\n\r", "a b\\n\\n", "a b\r\n\r\n"},
    };
    for (const auto& [text, escaped, back] : cases) {
        EXPECT_EQ(EscapeText(text), escaped);
        EXPECT_EQ(UnescapeText(escaped), back);
    }
    // Codes that stand for nothing stay; "&#937;" is no character of the code page.
    for (CString text : {"a\\t\\", "&sum; &#937; &#0; &#99999999999; &#12", "# &"}) EXPECT_EQ(UnescapeText(text), text);
    EXPECT_EQ(UnescapeText("&sim;"), "~");
}
