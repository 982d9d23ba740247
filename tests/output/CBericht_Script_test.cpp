#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "bookings/Messages.h"
#include "expr/CBerichtScript.h"
#include "output/CBericht.h"
#include "output/CIScriptvar.h"
#include "output/TestPrinter.h"
#include "platform/Clock.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Paths.h"

namespace {

using Lines = std::vector<CString>;

// A report of three pages.
class BerichtScript : public testing::Test, public CIScriptvar {
protected:
    BerichtScript() {
        bericht.Scriptvar = this;
        for (int line = 0; line < 150; ++line) bericht.AddText("line");
    }
    CString GetFileName() const override { return folder.path().toStdString() + "/page.txt"; }
    void OnBeforeRun(CBerichtScript& script) override {
        int page = -1, pages = -1;
        CString date, time;
        script.GetIntVariable("CurrentPage", page);
        script.GetIntVariable("MaxPage", pages);
        script.GetStringVariable("PrintDate", date);
        script.GetStringVariable("Time", time);
        runs.push_back(IntStr(page) + "/" + IntStr(pages) + " " + date + " " + time);
    }
    void OnAfterRun(CBerichtScript& script) override { script.GetStringVariable("Result", result); }

    std::vector<TestSurface::Page> Print(const CString& script) {
        if (!script.IsEmpty()) WriteFileSafely(ToRealPath(GetFileName()), script);
        TestPrinter printer;
        EXPECT_TRUE(PrintReports("", {[&] { return std::shared_ptr<CBericht>(&bericht, [](CBericht*) {}); }}));
        return printer.Jobs.at(0).Pages;
    }

    const ManualClock clock;
    const QTemporaryDir folder;
    Messages panes;
    CBericht bericht;
    Lines runs;
    CString result;
};

TEST_F(BerichtScript, TakesThePlaceOfHeaderAndFooterAndMovesTheRows) {
    EXPECT_EQ(Print("").at(2).GetRows().back(), "3/3");

    bericht.BorderRight = 115;
    const auto pages = Print(R"(SCRIPT() BorderLeft = 20; BorderTop = 10; FontSizeSmall = 7.5; FooterLeft $= "f";
        FontSizeHeaderFooter = 6.9; CurrentPage = 7; MaxX $= "no"; NUMBER MaxY; STRING Result; Result $= "done";
        TEXT 10 (1,1) "A" RGB(0,0,0); END)");
    ASSERT_EQ(pages.size(), 3);
    for (const auto& page : pages) {
        EXPECT_EQ(page.GetRows().front(), "A");
        EXPECT_EQ(page.GetRows().back(), "line");
        EXPECT_TRUE(page.Lines.empty());
        // X has the text's own indent. Y has the height of the header in the print before, and the space beneath it.
        EXPECT_EQ(std::pair(page.Texts.at(1).X, page.Texts.at(1).Y), std::pair(473 + 20, 236 + 75 + 40));
    }
    EXPECT_EQ(std::tuple(bericht.BorderRight, bericht.MaxX, bericht.MaxY), std::tuple(115, 4700, 6700));
    EXPECT_EQ(std::tuple(bericht.FontSizeSmall, bericht.FontSizeHeaderFooter), std::tuple(7.5, 6));
    EXPECT_EQ(bericht.FooterLeft, "f");
    EXPECT_EQ(runs,
              (Lines{"0/1 10.03.2022 12:00", "1/3 10.03.2022 12:00", "2/3 10.03.2022 12:00", "3/3 10.03.2022 12:00"}));
    EXPECT_EQ(result, "done");
    EXPECT_EQ(panes.Errors, Lines{});
}

TEST_F(BerichtScript, KeepsItsUmlautsHoweverTheEditorSavedThem) {
    const CString script = "SCRIPT() TEXT 10 (1,1) 'Größe €' RGB(0,0,0); END";
    for (const CString& file : Lines{script, ToUtf8(script), "\xEF\xBB\xBF" + ToUtf8(script)})
        EXPECT_EQ(Print(file).at(0).GetRows().front(), "Größe €");
}

TEST_F(BerichtScript, AFaultIsToldOnceForEachPrintAndTheRowsAreStillPrinted) {
    const CString faulty = "SCRIPT()\nTEXT 10 (1,1) \"A\" RGB(0,0,0)\nEND\n";
    for (const CString& script : {faulty, faulty, CString("SCRIPT() WHILE TRUE DO { } END")}) {
        size_t rows = 0;
        for (const auto& page : Print(script)) rows += page.GetRows().size();
        EXPECT_EQ(rows, 150);
        EXPECT_TRUE(bericht.IsAtPageTop());
    }
    const CString syntax = "Error in " + GetFileName() + ": Syntaxerror 2/28";
    EXPECT_EQ(panes.Errors, (Lines{syntax, syntax, "Error in page.txt: stopped after 100000 statements"}));
}

TEST_F(BerichtScript, AbsurdLayoutValuesStillComeToAnEnd) {
    bericht.AddEintrag(std::make_unique<CB_Tabelle>(2)).AddRow({"some words", "1,00"});
    for (const CString value : {"1/0", "0-1/0", "SQRT(-1)"}) {
        CString script = "SCRIPT() BorderLeft=#; BorderRight=#; BorderTop=#; SpaceBeneathHeader=#; FontSize=#; END";
        script.Replace("#", value);
        size_t lines = 0;
        for (const auto& page : Print(script))
            lines += std::ranges::count_if(page.Texts, [](auto& text) { return text.Shown.starts_with('l'); });
        EXPECT_EQ(lines, 150) << value;
    }
}

}  // namespace
