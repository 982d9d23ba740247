#include "expr/Ausdrucke.h"

#include <gtest/gtest.h>

#include <set>

#include "platform/Clock.h"
#include "util/Strings.h"

namespace {

template <class Value>
struct Case {
    CString Text;
    Value Result;
    CString Unread = {};
};

template <class Value, class Parse>
void ExpectValues(Parse parse, std::initializer_list<Case<Value>> cases) {
    for (const auto& [text, result, unread] : cases) {
        SCOPED_TRACE(text.Left(80));
        CScanner scanner(text);
        const auto tree = parse(scanner);
        ASSERT_TRUE(tree);
        EXPECT_EQ(tree->Evaluate(), result);
        EXPECT_EQ(tree->Evaluate(), result);
        EXPECT_EQ(scanner.Mid(scanner.Pos), unread);
    }
}

// The error's position and number; the reading must have been taken back.
template <class Parse>
std::pair<int, int> GetError(Parse parse, const CString& text) {
    CScanner scanner(text);
    EXPECT_FALSE(parse(scanner)) << text.Left(80);
    EXPECT_EQ(scanner.Pos, 0) << text.Left(80);
    return {scanner.ErrorPos, scanner.ErrorNumber};
}

CString Nested(const CString& open, const CString& inner, int levels) {
    return RepeatStr(open, levels) + inner + CString(levels, ')');
}

}  // namespace

TEST(Ausdrucke, Numbers) {
    constexpr double Impossible = 99999999999;
    // clang-format off
    ExpectValues<double>(ParseZahlAusdruck, {
        {"2+3*4", 14}, {"(2+3)*4", 20}, {"2*3^2", 36}, {"2^3^2", 64}, {"10-2-3", 5}, {"8/2/2", 2},
        {"-2^2", Impossible}, {"2^-1", 0.5}, {"0^0", 1}, {"SQRT(-1)^2", Impossible}, {"5/(2-2)", Impossible},
        {"3--2", 5}, {"- 5", -5}, {"+1 . 5", 1.5}, {"1.080", 1.08}, {"1,5", 1, ",5"}, {"12abc", 12},
        {"SQRT(16)", 4}, {"sqr(3)", 9}, {"ABS(-2.5)", 2.5}, {"RND(0)", 1},
        {"1 + 2 x", 3, " x"}, {"4 * (1", 4, " * (1"},
        {"0" + RepeatStr("+1*1", 100'000), 100'000},
    });
    // clang-format on
}

TEST(Ausdrucke, Texts) {
    const ManualClock clock(COleDateTime(2022, 3, 9, 8, 7, 6));
    // clang-format off
    ExpectValues<CString>(ParseStringAusdruck, {
        {R"("a" & 'b"' & |it's|)", "ab\"it's"}, {"\"a\nb", "a\nb"}, {"'x' & 5", "x", " 5"}, {" 5", "", "5"},
        {"LEFT('abc')", "", "LEFT('abc')"}, {"LEFT(, 3)", ""},
        {"MID('abcdef', 2, 3)", "cde"}, {"MID('abc', -1, 2)", "ab"}, {"MID('abc', 5, 2)", ""},
        {"MID('abc', 1, 1/0)", "bc"}, {"MID('abc', SQRT(-1), 2)", "ab"}, {"left('abc', 2.9)", "ab"},
        {"RIGHT('abc', 2)", "bc"}, {"RIGHT('abc', -1)", ""}, {"RIGHT('abc', 1/0)", "abc"}, {"LEFT('abc', 0-1/0)", ""},
        {"MAKEUPPER('straße é')", "STRASE É"}, {"MAKELOWER('ÄRGER')", "ärger"}, {"MAKEREVERSE('ab' & 'c')", "cba"},
        {"CAMELCASE('hello  big über-world')", "helloBigUeber_world"}, {"IDENTIFER('Größe (m²)')", "Groesse__m²_"},
        {"TRIM(' \t\u00A0a\v \r\n')", "\u00A0a\v"}, {"NUMBERSTR(2.5, 2)", "2,50"}, {"NUMBERSTR(7, -1)", "7"},
        {"SPANINCLUDING('321abc', '123')", "321"}, {"SPANINCLUDING('ab', '')", ""},
        {"SPANEXCLUDING('ab;cd', ';')", "ab"}, {"SPANEXCLUDING('ab', '')", "ab"},
        {"'[DA' & 'TE] [TIME] [date]'", "09.03.2022 08:07:06 [date]"},
        {"'[YEAR]-[MONTH]-[DAY] [HOUR]h[MINUTE]'", "2022-03-09 08h07"}, {"LEFT('[YEAR]', 2)", "20"},
    });
    // clang-format on
}

TEST(Ausdrucke, Conditions) {
    // clang-format off
    ExpectValues<bool>(ParseVergleich, {
        {"1=1 AND 2=2 AND 3=4", true, " AND 3=4"}, {"1=1 and 2=3", false}, {"1=2 AND 2=2", false},
        {"(1=1 AND 2=3) OR 3=3", true}, {"1=2 or False", false}, {"TRUE OR", true, " OR"},
        {"not(false)", true}, {"NOT(1=1)", false}, {"TRUEX", true, "X"}, {"(1+1)*2 = 4.0", true},
        {"SQRT(-1) = SQRT(-1)", false}, {"SQRT(-1) <> 0", true}, {"SQRT(-1) >= 0", false},
        {"'1' = '1.0'", false}, {"' äb ' = 'ÄB'", true}, {"'a' $= 'A'", true}, {"'a' $= 'b'", false},
        {"'a' <> 'A'", false}, {"'a' <> 'b'", true}, {"'a' $<> 'A '", false}, {"'a' $<> ''", true},
        {"'5' = 5", false, "5"}, {"=", true},
        {"'b' IN ['a', ' B', 'c']", true}, {"'' IN []", true}, {"'x' IN []", false},
    });
    // clang-format on
    // Against a larger, an equal and a smaller number.
    for (const auto& [sign, results] : {std::pair<CString, CString>("=", "010"),
                                        {"<>", "101"},
                                        {">", "001"},
                                        {">=", "011"},
                                        {"<", "100"},
                                        {"<=", "110"}})
        for (int i = 0; i < 3; ++i) ExpectValues<bool>(ParseVergleich, {{"2 " + sign + "321"[i], results[i] == '1'}});
}

TEST(Ausdrucke, AConditionStopsWhenItsResultIsKnown) {
    const auto draws = [](const CString& text) {
        std::srand(1);
        const int first = std::rand();
        std::srand(1);
        CScanner scanner(text);
        ParseVergleich(scanner)->Evaluate();
        return std::rand() != first;
    };
    EXPECT_FALSE(draws("1=2 AND RND(6)>0"));
    EXPECT_FALSE(draws("1=1 OR RND(6)>0"));
    EXPECT_FALSE(draws("'b' IN ['a', 'B', NUMBERSTR(RND(6), 0)]"));
    EXPECT_TRUE(draws("'c' IN ['a', 'B', NUMBERSTR(RND(6), 0)]"));
}

TEST(Ausdrucke, EveryEvaluationThrowsTheDiceAnew) {
    CScanner scanner("RND(3)");
    const auto dice = ParseZahlAusdruck(scanner);
    std::multiset<double> thrown;
    for (int i = 0; i < 3000; ++i) thrown.insert(dice->Evaluate());
    for (const double face : {1, 2, 3}) EXPECT_GT(thrown.erase(face), 800u);
    thrown.erase(4);
    EXPECT_TRUE(thrown.empty());
}

TEST(Ausdrucke, AFailureTellsHowFarTheTextCouldBeRead) {
    EXPECT_EQ(GetError(ParseZahlAusdruck, ".5"), std::pair(2, 19));
    EXPECT_EQ(GetError(ParseZahlAusdruck, "1.x"), std::pair(3, 20));
    EXPECT_EQ(GetError(ParseZahlAusdruck, "-(1)"), std::pair(3, 19));
    EXPECT_EQ(GetError(ParseZahlAusdruck, " (1 + 2  ]"), std::pair(9, 15));
    EXPECT_EQ(GetError(ParseVergleich, "NOT 1=2"), std::pair(4, 15));
    EXPECT_EQ(GetError(ParseVergleich, "'a' IN ['a' 'b']"), std::pair(12, 15));
    for (const char* text : {" 1abc", " ärger", " (x", " "}) EXPECT_EQ(GetError(ParseId, text), std::pair(1, 17));
    EXPECT_EQ(GetError(ParseNum, "-3"), std::pair(2, 18));

    // After a successful reading, the scanner still tells which further part was looked for and not found.
    CScanner scanner("  1=1");
    EXPECT_EQ(ParseVergleich(scanner)->GetSourcePos(), 0);
    EXPECT_EQ(std::pair(scanner.ErrorPos, scanner.ErrorNumber), std::pair(5, 15));
}

TEST(Ausdrucke, NestAHundredLevelsAndNoMore) {
    ExpectValues<double>(ParseZahlAusdruck, {{Nested("(", "7", 100), 7}, {RepeatStr("(1)+", 200) + "0", 200}});
    ExpectValues<bool>(ParseVergleich, {{Nested("(", "1<2", 100), true}, {Nested("NOT(", "FALSE", 99), true}});
    const CString deepText = "'a' & " + Nested("TRIM(", "'b'", 100'000);
    ExpectValues<CString>(ParseStringAusdruck, {{Nested("TRIM(", "' a'", 100), "a"}, {deepText, "", deepText}});

    // An expression that is nested too deeply is refused as a whole, with the part in front.
    GetError(ParseZahlAusdruck, "1+" + Nested("(", "7", 101));
    GetError(ParseZahlAusdruck, CString(100'000, '('));
    GetError(ParseVergleich, CString(100'000, '('));
    GetError(ParseVergleich, "TRUE OR " + Nested("NOT(", "TRUE", 101));
    GetError(ParseVergleich, CString(100, '(') + "1<2");
}
