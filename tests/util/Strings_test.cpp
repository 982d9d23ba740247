#include "util/Strings.h"

#include <limits>

struct TextCase {
    CString Actual, Expected;
};

static void Check(std::initializer_list<TextCase> cases) {
    for (const auto& [actual, expected] : cases) EXPECT_EQ(actual, expected);
}

TEST(Strings, FormatStrPutsArgumentsInAsTheyAre) {
    Check({
        {FormatStr("%1 %2 %1", {"100 %2", "%s%n"}), "100 %2 %s%n 100 %2"},
        {FormatStr("Account '% s' or '%s' expects", {"1000 %s", "%1"}, FormatStyle::Printf),
         "Account '1000 %s' or '%1' expects"},
        {FormatStr("%1%9%8", {"1", "2", "3", "4", "5", "6", "7"}), "177"},
        {FormatStr("50 % %2 %s %s %", "x", FormatStyle::Printf), "50 % %2 x %s %"},
        {FormatStr("5% sind %1, 5%s", "x"), "5% sind x, 5%s"},
    });
}

TEST(Strings, PadsKeysAndLines) {
    Check({
        {PadLeft("abc", 5), "  abc"},
        {PadLeft("abcdef", 3), "abc"},
        {PadRight("ab", 4), "ab  "},
        {PadRight("abc", -1), ""},
        {RepeatStr("ab", 2) + RepeatStr("ab", -1), "abab"},
        {MakeIdentifier("Größe (A/B) \\ÄÖÜ"), "Groesse__A_B__AeOeue"},
        {MakeKey("Über 1.5", 8), "UEBER_1_"},
        {MakeKey("é", 3), "É  "},
        {TrimTrailingBlanks("a\r\n  b  \r\n c "), "a\r\n  b\r\n c "},
        {ExcelColumnStr(51) + ExcelColumnStr(52), "AZBA"},
        {ExcelColumnStr(701) + ExcelColumnStr(702), "ZZAAA"},
        {HtmlString("Größe \"<b>\"\r\n", true, true), "Gr&ouml;&szlig;e &quot;<b>&quot;<BR>"},
    });
    EXPECT_EQ(HexToColor("FF8000"), 255 + 128 * 256);
    EXPECT_EQ(HexToColor("xx 1-1"), 1 * 256);
}

TEST(Strings, TestsAndWholeNumbers) {
    EXPECT_TRUE(IsYes("ja") && IsYes("yes") && IsYes("1"));
    EXPECT_FALSE(IsYes("2") || IsYes(""));
    EXPECT_TRUE(StartsWith("Übertrag", "über", true));
    EXPECT_FALSE(StartsWith("Übertrag", "über") || StartsWith("a", "ab", true));
    EXPECT_TRUE(ContainsNoCase("Kasse Süd", "SÜD"));

    struct {
        CString Text;
        int Value;
    } cases[] = {{" 12x", 12}, {"+7", 7}, {"-7", -7}, {"+-7", 0}, {"", 0}, {"x1", 0}, {"99999999999", INT_MAX}};
    for (const auto& [text, value] : cases) EXPECT_EQ(StrToInt(text), value) << text;
}

TEST(Strings, TakesSeparatedTextsApart) {
    CString record = "a;\"b;c\";d";
    Check({
        {GetField(record, ';', 0), "a"},
        {GetField(record, ';', 1), "\"b;c\""},
        {GetField(record, ';', 2), "d"},
        {GetField(record, ';', 3), ""},
        {GetField("\"a\"\";\"\"b\";c", ';', 1), "c"},
        {GetField("a;\"b", ';', 0), "a"},
        {GetField("a;\"b", ';', 1), ""},
    });
    EXPECT_EQ(CountFields(record, ';'), 4);

    CString text = "1 Das ist rechts", right;
    EXPECT_TRUE(SplitAt(text, " ", text, right));
    EXPECT_EQ(text + "|" + right, "1|Das ist rechts");
    EXPECT_FALSE(SplitAt(text, ";", text, right));
    EXPECT_EQ(FindOutsideBrackets("aaab", "aab", "()"), 1);
}

TEST(Strings, ReadsRecordsOverSeveralLines) {
    std::string_view text = "a;b\r\n\r\n\"c\r\nd\";e\nf;\"open\ng";
    size_t position = 0;
    CString line;
    for (const char* expected : {"a;b", "", "\"c\nd\";e"}) {
        EXPECT_TRUE(ReadQuotedLine(text, position, line));
        EXPECT_EQ(line, expected);
    }
    EXPECT_FALSE(ReadQuotedLine(text, position, line));
    EXPECT_EQ(line, "f;\"open\ng");
    EXPECT_FALSE(ReadQuotedLine(text, position, line));
    EXPECT_EQ(line, "");
}
