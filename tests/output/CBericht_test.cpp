#include "output/CBericht.h"

#include <gtest/gtest.h>

#include <random>

#include "output/TestPrinter.h"
#include "platform/Clock.h"
#include "util/Strings.h"

namespace {

using Lines = std::vector<CString>;

// At 12 points a character is 50 wide and a line 100 high, a table's row 120. The content begins at 260 and ends 180
// above the bottom.
class Bericht : public testing::Test {
protected:
    Bericht() {
        bericht.FontSize = bericht.FontSizeHeader = bericht.FontSizeHeaderFooter = 12;
        bericht.HeaderRight = bericht.FooterRight = "";
    }

    std::vector<TestSurface::Page> Print(int width, int height = 10000) {
        TestSurface surface;  // has no page yet, so the layout must not draw
        const int pages = bericht.LayOut(surface, width, height);
        for (int page = 1; page <= pages; ++page) {
            surface.Pages.emplace_back();
            bericht.PrintPage(surface, page);
        }
        return surface.Pages;
    }
    // Tables that are slightly too wide are printed smaller.
    static int PaperFor(int table) { return 80 + static_cast<int>(std::ceil(0.87 * table)); }
    CB_Tabelle& AddTable(int columns) { return bericht.AddEintrag(std::make_unique<CB_Tabelle>(columns)); }
    CB_Tabelle& AddJournal() {
        CB_Tabelle& table = AddTable(2);
        table.SetColumn(0, "Text", "Text", CB_Tabelle::Left);
        table.SetColumn(1, "Betrag", "Sum", CB_Tabelle::Right);
        return table;
    }

    CBericht bericht;
};

TEST_F(Bericht, WritesItsTextsAsLinesAndRtf) {
    bericht.TextIndent = 2;
    bericht.AddUeberschrift("Bär {x}");
    bericht.AddUeberschrift2("Two");
    bericht.AddFetttext("C:\\temp\tnow", 45);
    bericht.AddKleinerText("(Size+2)small");
    bericht.AddTextLines("(Size-1)\"a\r\nb");
    bericht.AddText("(Size 42) shoes").SizePrefix = false;

    EXPECT_EQ(bericht.WriteText(), (Lines{"  Bär {x}", "  =======", "Two", "  ---", "    C:\\temp now", "  small",
                                          "  \"a", "  b", "  (Size 42) shoes"}));
    EXPECT_EQ(
        bericht.WriteRtf(),
        R"({\rtf1\ansi\ansicpg1252\deff0\deflang1031{\fonttbl{\f0\fnil\fcharset0 Times New Roman;})"
        R"({\f1\fmodern\fcharset0 Courier New;}})"
        R"(\viewkind4\uc1\pard\f0\fs20\tx3408\pard\b\f0\fs28 \li2 B\'e4r \{x\}\b0\fs20\par )"
        R"(\pard\b\f0\fs26 \li2 Two\b0\fs20\par \pard\li2 C:\\temp now\par )"
        R"(\pard\f0\fs16 \li2 small\b0\fs20\par \pard\li2 "a\par \pard\li2 b\par \pard\li2 (Size 42) shoes\par })");
}

TEST_F(Bericht, ParagraphsWrapScaleAndStandWhereTheyAreTold) {
    bericht.AddText("one   two three");
    bericht.AddText(" ");
    bericht.AddTextLines("(Size+3)A\nB");
    bericht.AddTextAt("here", 2.54, 5.08);
    bericht.AddFetttext("on");

    std::vector<std::tuple<CString, int, int, int>> drawn;
    const auto pages = Print(800);
    for (const auto& text : pages.at(0).Texts) drawn.emplace_back(text.Shown, text.X, text.Y, text.With.Size);
    // clang-format off
    EXPECT_EQ(drawn, (decltype(drawn){
        {"one", 60, 260, 100}, {"two", 260, 260, 100}, {"three", 460, 260, 100},
        {"A", 60, 500, 175}, {"B", 60, 695, 175},
        {"here", 620, 1300, 100},  // a line down, as it passes the right border
        {"on", 620, 1420, 100}}));
    // clang-format on
    EXPECT_TRUE(pages[0].Texts.back().With.Bold);
    EXPECT_EQ(Print(749).at(0).GetRows().at(1), "three");
}

TEST_F(Bericht, AlignedTextsKeepTheirBlanks) {
    bericht.AddText("  Bank   9,50").IsAligned = true;
    const auto pages = Print(2000);
    const auto& texts = pages.at(0).Texts;
    ASSERT_EQ(texts.size(), 2u);
    EXPECT_EQ(texts[0].X, 60 + 2 * 50);
    EXPECT_EQ(texts[1].X, 60 + 9 * 50);
    EXPECT_EQ(texts[1].With.Face, Font::CourierNew);
    EXPECT_TRUE(bericht.WriteRtf().ends_with(R"(\pard\li0\f1   Bank   9,50\f0\par })"));
}

TEST_F(Bericht, ACopiedTableHasATabStopForEachColumn) {
    const auto write = [&](const CString& text) {
        bericht.Reset();
        AddJournal().AddRow({text, "11,00"});
        return bericht.WriteRtf().Mid(static_cast<int>(strlen(RtfStart)));
    };
    EXPECT_EQ(write("rent"), R"({\fs20\pard\tqr\tx1029 {\b Text\tab Sum}\par \par rent\tab 11,00\par }})");
    EXPECT_TRUE(write(CString(100, 'x')).starts_with(R"({\fs16\pard\tqr\tx)")) << "smaller, to stay on the paper";
}

TEST_F(Bericht, BreaksPagesAtTheBottomAndKeepsAHeadingWithWhatFollows) {
    bericht.AddText("text");
    EXPECT_EQ(Print(1000, 560).size(), 1);
    EXPECT_EQ(Print(1000, 559).at(1).GetRows(), Lines{"text"});

    bericht.AddUeberschrift("Heading");
    EXPECT_EQ(Print(1000, 940).at(0).GetRows(), (Lines{"text", "Heading"}));
    EXPECT_EQ(Print(1000, 939).at(1).GetRows(), Lines{"Heading"});

    bericht.Reset();
    EXPECT_EQ(Print(1000).size(), 1);

    bericht.AddText("text");
    CB_Tabelle& table = AddJournal();
    table.AddRow({"a", "1,00"});
    EXPECT_EQ(Print(1000, 800).size(), 1) << "no page for the space below the table";
    EXPECT_EQ(Print(1000, 799).at(1).GetRows(), (Lines{"Text|Sum", "a|1,00"}));
    table.KeepWithNext();
    table.NewRow();
    table.AddRow({"Total", "1,00"});
    EXPECT_EQ(Print(1000, 1039).at(0).GetRows(), Lines{"text"});
}

TEST_F(Bericht, WhatBelongsTogetherGoesToTheNextPageAsAWhole) {
    bericht.AddText("text");
    bericht.AddUeberschrift2("Heading");
    bericht.AddText("");
    CB_Tabelle& table = AddJournal();
    table.AddRow({"a", "1,00"});
    table.NewRow();
    table.AddRow({"b", "2,00"});
    EXPECT_EQ(Print(1000, 1370).size(), 1);
    EXPECT_EQ(Print(1000, 1369).at(1).GetRows(), (Lines{"Text|Sum", "b|2,00"}));
    auto pages = Print(1000, 1129);
    EXPECT_EQ(pages.at(0).GetRows(), Lines{"text"});
    EXPECT_EQ(pages.at(1).GetRows(), (Lines{"Heading", "Text|Sum", "a|1,00"}));

    // Rows that are kept together but don't fit on one page fill each page.
    bericht.Reset();
    CB_Tabelle& chain = AddJournal();
    chain.AddRow({"first", ""});
    for (CString text : {"a", "b", "c", "d", "e"}) {
        chain.AddRow({text, ""});
        chain.KeepWithNext();
    }
    chain.AddRow({"last", ""});
    pages = Print(1000, 920);
    ASSERT_EQ(pages.size(), 3);
    EXPECT_EQ(pages[0].GetRows(), (Lines{"Text|Sum", "first"}));
    EXPECT_EQ(pages[1].GetRows(), (Lines{"Text|Sum", "a", "b", "c"}));
    EXPECT_EQ(pages[2].GetRows(), (Lines{"Text|Sum", "d", "e", "last"}));
}

TEST_F(Bericht, EveryPageHasHeaderFooterAndColumnHeads) {
    const ManualClock clock;
    bericht.HeaderLeft = "Cash";
    bericht.HeaderRight = "[Druckdatum]";
    bericht.FooterLeft = "[Datum]";
    bericht.FooterRight = "[Seite]/[Seiten]";
    bericht.HeaderOnFirstPage = false;
    bericht.PictureFile = "logo.png";
    CB_Tabelle& table = AddJournal();
    for (CString text : {"a", "b", "c", "d", "e"}) table.AddRow({text, "1,00"});

    const auto pages = Print(2000, 800);
    ASSERT_EQ(pages.size(), 3);
    EXPECT_EQ(pages[0].GetRows(), (Lines{"Text|Sum", "a|1,00", "b|1,00", "10.03.2022|1/3"}));
    EXPECT_EQ(pages[1].GetRows(), (Lines{"Cash|10.03.2022", "Text|Sum", "c|1,00", "d|1,00", "10.03.2022|2/3"}));
    EXPECT_EQ(pages[2].GetRows(), (Lines{"Cash|10.03.2022", "Text|Sum", "e|1,00", "10.03.2022|3/3"}));
    EXPECT_EQ(pages[0].Lines, (decltype(pages[0].Lines){{40, 660, 1960, 660}}));
    EXPECT_EQ(pages[1].Lines, (decltype(pages[0].Lines){{40, 220, 1960, 220}, {40, 660, 1960, 660}}));
    EXPECT_EQ(pages[1].Texts[1].X, 1960 - 500);
    EXPECT_EQ(pages[0].Pictures, Lines{"logo.png"});
    EXPECT_TRUE(pages[1].Pictures.empty());
}

TEST_F(Bericht, WhatIsTooWideForThePageGoesOnInTheNextLine) {
    const ManualClock clock;
    bericht.HeaderLeft = "1210 Bank  Sports club, tax number 47";
    bericht.HeaderRight = "[Druckdatum]";
    bericht.FooterLeft = "On paper";
    bericht.FooterRight = "Page [Seite]/[Seiten]";
    bericht.AddText("a " + CString(25, 'x'), 0);
    const auto pages = Print(80 + 1100, 1200);
    EXPECT_EQ(pages.at(0).GetRows(), (Lines{"1210 Bank|10.03.2022", "Sports", "club, tax", "number 47", "a",
                                            CString(22, 'x'), "xxx", "On paper|Page 1/1"}));
    EXPECT_EQ(pages[0].Lines.at(0), (std::array{40, 520, 1140, 520}));
}

TEST_F(Bericht, ATableWithoutDataGivesWayToAText) {
    for (bool filled : {false, true}) {
        auto table = std::make_unique<CB_Tabelle>(1);
        table->SetColumn(0, "ID", "No.");
        if (filled) table->AddRow({"x"});
        bericht.AddTabelleOrText(std::move(table), true, "All", "None");
    }
    EXPECT_EQ(bericht.WriteText(), (Lines{"None", "All", "---", "No.", "x"}));
}

TEST(CellFormat, IsReadFromMarkup) {
    const struct {
        const char *Text, *Shown;
        CellFormat Format;
    } cases[] = {
        {R"({\b}{\fs14}Total)", "Total", {true, false, 14}},
        {R"({\b\i}{x)", "", {true, true}},
        {R"({\i}a{\b})", R"(a{\b})", {false, true}},
        {R"({\fs8)", "", {}},
        {R"({\u}Total)", "", {}},
        {"{x}", "{x}", {}},
    };
    for (const auto& one : cases) {
        CellFormat format;
        EXPECT_EQ(ParseCellFormat(one.Text, format), one.Shown) << one.Text;
        EXPECT_EQ(format, one.Format) << one.Text;
    }
}

TEST_F(Bericht, OnlyATabbedRowIsMarkup) {
    CB_Tabelle& table = AddTable(2);
    EXPECT_THROW(table.SetCell(0, "early"), std::out_of_range);
    table.SetColumn(0, "ID", "ID");
    table.SetColumn(1, "Name", "Name");
    table.AddTabbedRow("{\\b}1\t\"Kasse\"\tdropped");
    table.NewRow();
    table.NewRow();
    table.SetCellByKey("Name", "{big}\t\"a\"\r\nC:\\t");
    table.SetCellByKey("name", "no such key");

    EXPECT_TRUE(table.GetCellFormat(0, 1).Bold);
    EXPECT_EQ(bericht.WriteText(), (Lines{"ID Name", " 1 'Kasse'", "", "   {big} \"a\" C:\\t"}));
    EXPECT_EQ(bericht.WriteRtf(), CString(RtfStart) +
                                      R"({\fs20\pard\tx362 {\b ID\tab Name}\par \par 1\tab 'Kasse'\par )"
                                      R"(\tab \par \tab \{big\} "a" C:\\t\par }})");
    const auto pages = Print(2000);
    EXPECT_EQ(pages.at(0).Texts.back().Y, 260 + 3 * 120 + 10) << "the empty row is one line high";
}

TEST_F(Bericht, NumbersStandRightInFixedPitchUnlessTheirColumnIsLeft) {
    CB_Tabelle& table = AddTable(3);
    table.SetAlignment(1, CB_Tabelle::Left);
    table.SetAlignment(2, CB_Tabelle::Right);
    table.AddRow({"-1,5", "1,5", "1.234.567,89"});
    table.AddRow({"a word", "a word", "a word"});

    std::vector<std::pair<int, bool>> drawn;
    const auto pages = Print(3000);
    for (const auto& text : pages.at(0).Texts) drawn.emplace_back(text.X, text.With.Face == Font::CourierNew);
    EXPECT_EQ(drawn,
              (decltype(drawn){{150, true}, {390, false}, {730, true}, {50, false}, {390, false}, {1030, false}}));
}

TEST_F(Bericht, HeadsWrapFirstThenTheWidestColumnAndWordsStayWhole) {
    CB_Tabelle& table = AddTable(2);
    table.SetColumn(0, "Text", "Text", CB_Tabelle::Left);
    table.SetColumn(1, "Konto", "Debit account", CB_Tabelle::Right);
    table.AddRow({"  rent for the hall in May", "1200"});
    const auto expect = [&](int width, const Lines& text) {
        table.MaxTextWidth = width;
        EXPECT_EQ(bericht.WriteText(), text);
        // The lines break in the same places on paper, where a column's padding is 40.
        const auto pages = Print(PaperFor(50 * (width - 2) + 2 * 40));
        for (const auto& drawn : pages.at(0).Texts)
            EXPECT_TRUE(std::ranges::any_of(text, [&](const CString& line) { return line.Contains(drawn.Shown); }))
                << drawn.Shown;
    };
    expect(36, {"Text                         Debit", "                           account",
                "  rent for the hall in May    1200"});
    expect(27, {"Text                       Debit", "                         account",
                "  rent for the hall in      1200", "  May"});

    table.AddRow({"Umsatzsteuervorauszahlungen Mai", "1780"});
    table.AddRow({"Solidaritätszuschlag-Nachzahlungen", "1781"});
    expect(27, {"Text                          Debit", "                            account",
                "  rent for the hall in May     1200", "Umsatzsteuervorauszahlungen    1780", "Mai",
                "Solidaritätszuschlag-          1781", "Nachzahlungen"});
    table.AddRow({CString(40, 'x'), "1782"});
    EXPECT_EQ(bericht.WriteText().back(), "xxxxxx") << "only what is longer than 34 is cut";
}

TEST_F(Bericht, HeadsAndSumsAreShadedWithAllTheirLines) {
    bericht.AddUeberschrift("Cash");
    CB_Tabelle& table = AddJournal();
    table.MaxTextWidth = 31;
    table.AddRow({"rent for the hall in May and in June", "1,00"});
    table.AddRow({"sum of all the rents since January", "1,00"});
    table.ShadeRow();
    table.AddRow({"more"});
    EXPECT_EQ(bericht.WriteTextLines().Shaded, (std::vector<ReportLines::Band>{{2, 31}, {5, 31}, {6, 31}}));
    // Each band as its top and bottom.
    EXPECT_EQ(Print(PaperFor(1240 + 240)).at(0).Bands, (std::vector<std::pair<int, int>>{{380, 484}, {675, 866}}));
}

TEST_F(Bericht, AWrappedTextKeepsAwayFromTheAmountBesideIt) {
    CB_Tabelle& table = AddJournal();
    table.AddRow({"invoice no 47 of the hall paid", "11,00"});
    table.AddRow({"invoice no 48 of the hall open"});
    table.MaxTextWidth = 31;
    EXPECT_EQ(bericht.WriteText(), (Lines{"Text                       Sum", "invoice no 47 of the     11,00",
                                          "hall paid", "invoice no 48 of the", "hall open"}));
    EXPECT_EQ(Print(PaperFor(1240 + 290)).at(0).GetRows(),
              (Lines{"Text|Sum", "invoice no 47 of the|11,00", "hall paid", "invoice no 48 of the", "hall open"}));
}

TEST_F(Bericht, ALongVoucherNumberLeavesTheTextsTheirRoom) {
    CB_Tabelle& table = AddTable(2);
    table.SetColumn(0, "Nr", "No.", CB_Tabelle::Left);
    table.SetColumn(1, "Text", "Text", CB_Tabelle::Left);
    table.SetReferences("Nr");
    table.AddRow({"B 1", "rent for the hall in May and June"});
    table.AddRow({"2026-04711-ONLINE/0815-40001234567", "balls"});
    table.MaxTextWidth = 47;
    EXPECT_EQ(bericht.WriteText(), (Lines{"No.          Text", "B 1          rent for the hall in May and June",
                                          "2026-04711-  balls", "ONLINE/0815-", "40001234567"}));
    EXPECT_EQ(Print(PaperFor(640 + 1690)).at(0).GetRows(), (Lines{"No.|Text", "B 1|rent for the hall in May and June",
                                                                  "2026-04711-|balls", "ONLINE/0815-", "40001234567"}));
}

TEST_F(Bericht, ATableThatStillDoesNotFitIsPrintedSmallerAndGrowsAsText) {
    CB_Tabelle& table = AddTable(9);
    table.NewRow();
    table.SetCell(0, "a text of more than ten characters");
    for (int column = 1; column < 9; ++column) table.SetCell(column, "-1234567,89");
    EXPECT_EQ(bericht.WriteText().at(0), "a text of more than ten  " + RepeatStr("-1234567,89 ", 8).TrimRight());

    const auto pages = Print(80 + 4172);  // seven tenths of 1240 + 8 * 590
    EXPECT_EQ(pages.at(0).GetRows().at(0), "a text of more than ten" + RepeatStr("|-1234567,89", 8));
    EXPECT_EQ(pages[0].Texts.back().With.Size, 70);
    EXPECT_EQ(pages[0].Texts.back().X + 11 * 35, 40 + 4172 - 21);
}

// Whatever the texts and the paper: every character is there, on the paper, and none stands on another.
TEST_F(Bericht, NothingInATableIsLostOrOverprinted) {
    std::mt19937 random(1);
    for (int round = 0; round < 200; ++round) {
        bericht.Reset();
        const int columns = 1 + random() % 7, width = 1500 + random() % 4000;
        CB_Tabelle& table = AddTable(columns);
        table.LeftOffset = random() % 2 ? 40 : 1000;
        if (random() % 2) table.SetColumn(columns - 1, "Last", "", CB_Tabelle::Right);
        if (columns > 3) table.SetAlignment(1, CB_Tabelle::Right), table.SetAlignment(2, CB_Tabelle::RightApart);
        size_t letters = 0;
        for (int cell = 0; cell < 3 * columns; ++cell) {
            CString text;
            if (random() % 3 == 0)
                text = CString(1 + random() % 15, '7');
            else
                for (int words = random() % 8; words > 0; --words) text += CString(random() % 25, 'x') + " ";
            letters += text.size() - std::ranges::count(text, ' ');
            table.SetCellAt(cell % columns, cell / columns, text);
        }

        size_t written = 0, drawn = 0;
        for (const CString& line : bericht.WriteText()) written += line.size() - std::ranges::count(line, ' ');
        const auto texts = Print(width, 100000).at(0).Texts;
        const auto right = [](const auto& text) { return text.X + text.Shown.GetLength() * text.With.Size / 2; };
        for (const auto& a : texts) {
            drawn += a.Shown.size() - std::ranges::count(a.Shown, ' ');
            ASSERT_LE(right(a), width + table.PaddingLeft) << round;
            const auto overlaps = [&](const auto& b) {
                return a.X < right(b) - 1 && b.X < right(a) - 1 && std::abs(a.Y - b.Y) < a.With.Size;
            };
            ASSERT_EQ(std::ranges::count_if(texts, overlaps), 1) << round;
        }
        ASSERT_EQ(written, letters) << round;
        ASSERT_EQ(drawn, letters) << round;
    }
}

}  // namespace
