#include "output/CBericht_Vorschau.h"

#include <gtest/gtest.h>

#include "Beispielprojekt.h"
#include "output/TestPrinter.h"
#include "util/Guards.h"
#include "util/Options.h"

namespace {

TEST(Vorschau, IsPrintedWithTheOptionsMarginAndFontUnlessTheyWouldHideIt) {
    const struct {
        double Margin;
        int Points, X, Size;
    } cases[] = {{2, 10, 410, 83}, {1.5, 6, 310, 50}, {-3, 0, 10, 83}, {30, 3, 2010, 25}};
    Beispielprojekt books;
    for (const auto& one : cases) {
        const ScopedValue margin(g_Options.linker_Rand_cm, one.Margin);
        const ScopedValue points(g_Options.Schriftgrose_Tabellenbereich, one.Points);
        TestPrinter printer;
        CspBerichtdruck print;
        books.Konto("1600").Spider(print);
        const auto& texts = printer.Jobs.at(0).Pages.at(0).Texts;
        const auto head = std::ranges::find(texts, "Date", &TestSurface::Text::Shown);
        ASSERT_NE(head, texts.end());
        EXPECT_EQ(std::pair(head->X, head->With.Size), std::pair(one.X, one.Size)) << one.Margin;
    }
}

}  // namespace
