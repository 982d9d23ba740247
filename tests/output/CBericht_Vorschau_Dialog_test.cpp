#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QPlainTextEdit>

#include "Beispielprojekt.h"
#include "controls/CTreeFormView.h"
#include "output/CBericht_Vorschau.h"
#include "resources/dialogs/Bericht_Vorschau.h"
#include "util/Guards.h"
#include "util/Options.h"

namespace {

namespace Id = Dlg::Bericht_Vorschau;

TEST(VorschauForm, ShowsThePresentFiguresInAFontThatStaysReadable) {
    const ScopedValue option(g_Options.Schriftgrose_Berichtvorschau, 0);
    Beispielprojekt books;
    const auto form = CTreeFormView::Create(books.Konto("1600").Vorschauen[0]);
    ControlSheet& sheet = form->GetSheet();
    books.Book({2024, 5, 1}, "777", "1600", "8010");
    form->Reload();
    EXPECT_TRUE(sheet.GetText(Id::Lines).Contains("777"));

    const auto size = [&] { return sheet.Get<QPlainTextEdit>(Id::Lines)->font().pixelSize(); };
    const int first = size();
    sheet.Get<QAbstractButton>(Id::Larger)->click();
    EXPECT_EQ(size(), first + 2);
    for (int click = 0; click < 20; ++click) sheet.Get<QAbstractButton>(Id::Smaller)->click();
    EXPECT_EQ(size(), 8);
    EXPECT_EQ(g_Options.Schriftgrose_Berichtvorschau, 8);
}

}  // namespace
