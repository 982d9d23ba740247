#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QClipboard>
#include <QGuiApplication>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QTest>

#include "Beispielprojekt.h"
#include "controls/CTreeFormView.h"
#include "output/CBericht.h"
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

    const auto height = [&] { return sheet.Get<QPlainTextEdit>(Id::Lines)->fontMetrics().height(); };
    const int first = height();
    sheet.Get<QAbstractButton>(Id::Larger)->click();
    EXPECT_GT(height(), first);
    EXPECT_LE(height(), first + 2);
    for (int click = 0; click < 20; ++click) sheet.Get<QAbstractButton>(Id::Smaller)->click();
    EXPECT_EQ(g_Options.Schriftgrose_Berichtvorschau, 10);
    EXPECT_NEAR(height(), 10, 1);

    g_Options.Schriftgrose_Berichtvorschau = 14;
    form->Reload();
    EXPECT_EQ(height(), 14);
    g_Options.Schriftgrose_Berichtvorschau = -14;
    form->Reload();
    EXPECT_EQ(sheet.Get<QPlainTextEdit>(Id::Lines)->font().pixelSize(), 14);
}

TEST(VorschauForm, ALongReportComesInPortionsAndTheReaderKeepsThePlace) {
    Beispielprojekt books;
    for (int count = 0; count < 4500; ++count) books.Book({2024, 5, 1}, "1", "1600", "8010");
    auto& preview = books.Konto("1600").Vorschauen[0];
    const auto form = CTreeFormView::Create(preview);
    form->show();
    auto& box = *form->GetSheet().Get<QPlainTextEdit>(Id::Lines);
    QScrollBar& bar = *box.verticalScrollBar();
    const auto isWhole = [&] {
        return box.toPlainText().count(u'\n') == std::ssize(preview.GetBericht()->WriteText());
    };
    EXPECT_FALSE(isWhole());
    ASSERT_TRUE(QTest::qWaitFor(isWhole));
    EXPECT_EQ(bar.value(), 0);

    for (int place : {2100, 10}) {
        bar.setValue(place);
        books.Book({2024, 5, 2}, "2", "1600", "8010");
        form->Reload();
        EXPECT_EQ(bar.value(), place);
    }
    bar.setValue(bar.maximum());
    ASSERT_TRUE(QTest::qWaitFor(isWhole));
    EXPECT_EQ(bar.value(), bar.maximum());
}

TEST(VorschauForm, WhatIsSelectedUpToTheEndIsTheWholeReportAtOnce) {
    Beispielprojekt books;
    for (int count = 0; count < 4500; ++count) books.Book({2024, 5, 1}, "1", "1600", "8010");
    auto& preview = books.Konto("1600").Vorschauen[0];
    for (auto keys : {QKeySequence::SelectAll, QKeySequence::SelectEndOfDocument}) {
        const auto form = CTreeFormView::Create(preview);
        form->show();
        auto& box = *form->GetSheet().Get<QPlainTextEdit>(Id::Lines);
        QTest::keySequence(&box, keys);
        box.copy();
        EXPECT_EQ(QGuiApplication::clipboard()->text().count(u'\n'), std::ssize(preview.GetBericht()->WriteText()));
    }
}

}  // namespace
