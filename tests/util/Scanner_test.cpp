#include "util/Scanner.h"

TEST(Scanner, ReadsWords) {
    struct {
        CString Text, Word, Rest;
    } cases[] = {
        {"  (abc def", "(abc", " def"}, {"12.5", "12", ".5"}, {"+", "+", ""},   {"_x1 ", "_x1", " "},
        {"\täpfel-", "äpfel", "-"},     {"éa", "éa", ""},     {"aé", "a", "é"}, {" ", "", ""},
    };
    for (const auto& [text, word, rest] : cases) {
        CScanner scanner(text);
        CString actual;
        EXPECT_EQ(scanner.ReadWord(actual), 0);
        EXPECT_EQ(actual, word);
        EXPECT_EQ(scanner.Mid(scanner.Pos), rest);
    }
}

TEST(Scanner, MatchesKeywords) {
    struct {
        CString Text, Keyword;
        int End;  // 0: no match, and nothing taken
    } cases[] = {
        {"  and x", "AND", 5}, {"  and x", "ANDY", 0}, {"ändern", "ÄNDERN", 6}, {"ÄNDERN", "ÄNDERN", 6},
        {"INDEX", "IN", 2},    {"é", "É", 0},          {"", "AND", 0},          {"an", "AND", 0},
    };
    for (const auto& [text, keyword, end] : cases) {
        CScanner scanner(text);
        EXPECT_EQ(scanner.Match(keyword), end > 0) << text;
        EXPECT_EQ(scanner.Pos, end) << text;
    }
    CScanner scanner("Éa b");
    EXPECT_FALSE(scanner.MatchChars("éa"));
    EXPECT_TRUE(scanner.MatchUpper("ÉA"));
    EXPECT_TRUE(scanner.IsNextWord("B"));
    EXPECT_FALSE(scanner.FindWord("c"));
    EXPECT_EQ(scanner.Pos, 2);
    EXPECT_TRUE(scanner.FindWord("B"));
}

TEST(Scanner, KeepsTheFarthestError) {
    CScanner scanner("ab\ncd");
    for (auto [position, number] : {std::pair(4, 15), {3, 40}, {4, 41}}) {
        scanner.Pos = position;
        scanner.SetError(1, number);
    }
    EXPECT_EQ(scanner.ErrorNumber, 15);
    struct {
        int Position, Line, Column;
    } cases[] = {{4, 2, 2}, {1, 1, 1}, {2, 2, 0}, {-1, 1, 0}, {99, 2, 2}};
    for (auto [position, line, column] : cases) {
        scanner.ErrorPos = position;
        EXPECT_EQ(scanner.GetErrorLine(), line) << position;
        EXPECT_EQ(scanner.GetErrorColumn(), column) << position;
    }
    scanner.SetText("\n");
    EXPECT_EQ(scanner, "ab\ncd\n");
    EXPECT_EQ(scanner.ErrorPos, -1);
}

TEST(Scanner, ReadsLinesAndCharacters) {
    CScanner scanner("one\r\ntwo\r\nthree");
    CString text;
    EXPECT_EQ(scanner.ReadLines(2), "two");
    EXPECT_EQ(scanner.ReadChars(2, text), 10);
    EXPECT_EQ(text, "th");
    scanner.ReadUntil(text, '"');
    EXPECT_EQ(text, "ree");
    EXPECT_TRUE(scanner.IsEnd());
    char character = 'x';
    EXPECT_EQ(scanner.ReadChar(character), 15);
    EXPECT_EQ(character, '\0');
}
