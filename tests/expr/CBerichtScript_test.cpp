#include "expr/CBerichtScript.h"

#include <gtest/gtest.h>

#include <climits>
#include <sstream>

#include "output/TestPrinter.h"
#include "platform/Exceptions.h"
#include "util/Strings.h"

namespace {

// Writes down each call; colours as 0xBBGGRR.
struct Protocol : TestSurface {
    void TextOut(int x, int y, std::string_view text, const Font& font, COLORREF color) override {
        if (text == "fail") throw CException();
        Note("text", x, y, text, font.Size, std::hex, color);
    }
    void DrawLine(int x1, int y1, int x2, int y2, const Pen& pen) override {
        Note("line", x1, y1, x2, y2, pen.Width, std::hex, pen.Color);
    }
    void FillPolygon(std::span<const CPoint> corners, COLORREF color) override {
        Note("bar", corners[0].x, corners[0].y, corners[2].x, corners[2].y, std::hex, color);
    }
    void DrawPicture(int x, int y, const CString& path, int width, int height) override {
        Note("picture", path, x, y, width, height);
    }
    void Note(const auto&... parts) {
        std::ostringstream line;
        ((line << parts << ' '), ...);
        CString call = line.str();
        call.Replace("  ", " ");
        Calls.push_back(call.Trim());
    }
    std::vector<CString> Calls;
};

std::unique_ptr<CBerichtScript> Parse(const CString& statements) {
    return CBerichtScan("SCRIPT() " + statements + " END").ParseScript();
}

std::vector<CString> Draw(const CString& statements) {
    Protocol surface;
    const auto script = Parse(statements);
    if (!script) return {"does not parse"};
    script->Folder = "/logos";
    script->Run(surface);
    return surface.Calls;
}

}  // namespace

TEST(PageScript, ReadsItsNameAndPassesOverComments) {
    using Art = CZeichenkette::Art;
    const struct {
        CString Text, Name;
        Art Kind;
    } cases[] = {
        {"script( ) end", "", Art::Leer},
        {"SCRIPT(\"// Kopf\") // END x\r\nEND", "// Kopf", Art::Normal},
        {"/**/SCRIPT(/* \"x\" */|Kopf|) /* a/b*c */ x = 4 / /*/ */ 2; END", "Kopf", Art::NichtZuUebersetzen},
    };
    for (const auto& [text, name, kind] : cases) {
        CBerichtScan scanner(text + " rest");
        const auto script = scanner.ParseScript();
        ASSERT_TRUE(script) << text;
        EXPECT_EQ(script->Name->Evaluate(), name);
        EXPECT_EQ(script->Name->Kind, kind);
        EXPECT_EQ(scanner.Mid(scanner.Pos), " rest");
    }
}

TEST(PageScript, RefusesWhatIsNoCompleteScript) {
    const CString faultyElses = RepeatStr("IF TRUE THEN IF TRUE THEN IF TRUE THEN {} ELSE { ", 45);
    for (const CString& statements : {CString("NUMBER n:x;"),
                                      {"x = y;"},
                                      {"x = 1"},
                                      {"{"},
                                      {"/* open"},
                                      {"// line"},
                                      {"IF TRUE THEN {} ELSE"},
                                      {"IF 1=1 AND 2=2 AND 3=3 THEN {}"},
                                      faultyElses,
                                      CString(101, '{') + CString(101, '}'),
                                      CString(100'000, '{'),
                                      RepeatStr("REPEAT 1 TIMES ", 100'000) + "{}",
                                      RepeatStr("IF TRUE THEN {} ELSE ", 100'000) + "{}"}) {
        CBerichtScan scanner("SCRIPT() " + statements + " END");
        EXPECT_FALSE(scanner.ParseScript()) << statements.Left(80);
        EXPECT_EQ(scanner.Pos, 0);
    }
    EXPECT_TRUE(Parse(CString(100, '{') + CString(100, '}')));
}

TEST(PageScript, DrawsInTheUnitsOfTheSurface) {
    const std::pair<CString, std::vector<CString>> cases[] = {
        {"LINE 5.9 (1,2)-(10,20) RGB(255,255,1);", {"line 23 47 236 473 5 1ffff"}},
        {"BAR (1,2) - (10,20) RGB(1,5,0);", {"bar 23 47 236 473 501"}},
        {"TEXT 10.9 (1,2) 'a' & 'b' RGB(300,0,-1);", {"text 23 47 ab 83 ff002c"}},
        {"LTEXT 12 (10,2) 'abc' RGB(0,0,0);", {"text 86 47 abc 100 0"}},
        {"BITMAP 'a.bmp' (1,2)-(0,10); BITMAP 'b.bmp' (1,2)-(0,0);", {"picture /logos/a.bmp 23 47 0 236"}},
        {"TEXT 10 (5,5) 'fail' RGB(0,0,0); TEXT 0 (0,0) RGB(0,0,0);", {"text 0 0 83 0"}},
        {"LTEXT 1/0 (0-1/0,SQRT(-1)) 'a' RGB(1/0,0,0);", {"text -1004167 0 a 8333 ff"}},
    };
    for (const auto& [statements, calls] : cases) EXPECT_EQ(Draw(statements), calls) << statements;
}

TEST(PageScript, ChoosesAndRepeats) {
    const std::pair<CString, size_t> cases[] = {
        {"REPEAT 2.9 TIMES #", 2},
        {"REPEAT 0 TIMES # REPEAT -1 TIMES # REPEAT SQRT(-1) TIMES #", 0},
        {"REPEAT 2 TIMES { # REPEAT 3 TIMES # } #", 9},
        {"WHILE 1 > 2 DO #", 0},
        {"IF 1 = 1 THEN # ELSE { # # }", 1},
        {"IF 1 = 2 THEN # ELSE { # # }", 2},
        {"IF FALSE THEN # IF TRUE THEN { # # }", 2},
        {"IF TRUE THEN IF FALSE THEN # ELSE { # # } ELSE { # # # }", 2},
        {"IF FALSE THEN IF FALSE THEN # ELSE { # # }", 0},
    };
    for (auto [statements, count] : cases) {
        statements.Replace("#", "BAR (0,0)-(0,0) RGB(0,0,0);");
        EXPECT_EQ(Draw(statements), std::vector<CString>(count, "bar 0 0 0 0 0")) << statements;
    }
}

TEST(PageScript, StopsAfterAHundredThousandStatementsOfOneRun) {
    const auto longest = Parse("REPEAT 99999 TIMES {}");
    longest->RunWithoutDrawing();
    longest->RunWithoutDrawing();
    for (const char* statements : {"REPEAT 100000 TIMES {}", "REPEAT 1/0 TIMES {}", "WHILE TRUE DO NUMBER n;"})
        EXPECT_THROW(Parse(statements)->RunWithoutDrawing(), CException) << statements;
}

TEST(PageScript, AssignsToTheNewestVariableOfThatNameAndKind) {
    const auto script = Parse(R"(NUMBER n:3; n = 1; NUMBER n; n = 3 * 4; N = 5; n $= "other kind";
                                 STRING TEXTPOS_ä; TEXTPOS_ä $= "a"; TEXTPOS_ä = 1; NUMBER empty; large = 1/0;)");
    script->SetNumberVariable("large", 0);
    script->RunWithoutDrawing();

    ASSERT_EQ(script->GetVariables().size(), 5);
    for (const auto& [index, decimals, value] : {std::tuple(0, 0, 99999999999.0), {1, 3, 1}, {2, 2, 12}}) {
        const auto& variable = dynamic_cast<Cvar_Zahl_Array&>(*script->GetVariables()[index]);
        EXPECT_EQ(variable.Decimals, decimals);
        EXPECT_EQ(variable.Value, value);
    }
    int number = -1;
    for (const char* name : {"N", "empty", "TEXTPOS_ä"}) {
        script->GetIntVariable(name, number);
        script->GetScaledIntVariable(name, number);
    }
    EXPECT_EQ(number, -1);
    script->GetScaledIntVariable("large", number);
    EXPECT_EQ(number, INT_MAX);

    CString text;
    script->GetStringVariable("TEXTPOS_ä", text);
    script->GetStringVariable("n", text);
    EXPECT_EQ(text, "a");
    script->SetStringVariable("n", "new");
    script->GetStringVariable("n", text);
    EXPECT_EQ(text, "new");
}

TEST(PageScript, ALengthComesBackAsItWentIn) {
    CBerichtScript script;
    for (int length = -100, back = 0; length < 10'000; ++length) {
        script.SetScaledNumberVariable("x", length);
        script.GetScaledIntVariable("x", back);
        ASSERT_EQ(back, length);
    }
}
