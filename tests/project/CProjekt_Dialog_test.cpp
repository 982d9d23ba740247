#include <QTest>

#include "bookings/Books.h"
#include "controls/CTreeFormView.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"

using namespace Qt::StringLiterals;

TEST(Projektformular, OnlyARangeNeedsItsDates) {
    enum : int { MaxDate = 5504, MinDate = 5506, DateRange = 5507, Tabs = 5547 };
    ScriptedUser user;
    CTreeDocument document;
    auto& project = document.GetRoot<CProjekt>();
    ChangeEntry(project, [&] { project.Datumsbereich = true, project.min__Datum = COleDateTime::Null(); });
    auto form = CTreeFormView::Create(project);
    auto& sheet = form->GetSheet();
    // A date that is missing in the file does not keep the user in the form.
    EXPECT_TRUE(form->Commit());

    sheet.SetTextNotify(MinDate, "31.2.");
    EXPECT_FALSE(form->Commit());
    // Nor can a user with a wrong date leave the form by way of another page.
    sheet.Get<QTabWidget>(Tabs)->setCurrentIndex(1);
    EXPECT_FALSE(form->Commit());
    EXPECT_EQ(sheet.GetPage(), 0);
    EXPECT_EQ(user.Said.size(), 3u);

    // A wrong date that the user can't correct any more is dropped.
    sheet.Get<QAbstractButton>(DateRange)->click();
    EXPECT_TRUE(form->Commit());
    EXPECT_EQ(sheet.GetText(MinDate), "");
    sheet.Get<QAbstractButton>(DateRange)->click();

    sheet.SetTextNotify(MinDate, "1.3.2024");
    sheet.SetTextNotify(MaxDate, "1.2.2024");
    EXPECT_FALSE(form->Commit());
    sheet.Get<QAbstractButton>(DateRange)->click();
    EXPECT_TRUE(form->Commit());
    EXPECT_EQ(project.min__Datum, COleDateTime(2024, 3, 1));
}

TEST(Projektformular, ACounterTakesOnlyWholeNumbers) {
    enum : int { NextNumber = 5540, Tabs = 5547, Counters = 4 };
    ScriptedUser user;
    CTreeDocument document;
    auto& project = document.GetRoot<CProjekt>();
    project.nachste_Belegnummer = 57;
    auto form = CTreeFormView::Create(project);
    auto& sheet = form->GetSheet();
    sheet.SetPage(0);
    sheet.SetTextNotify(NextNumber, "x58");
    EXPECT_FALSE(form->Commit());
    sheet.Get<QTabWidget>(Tabs)->setCurrentIndex(1);
    EXPECT_EQ(user.Said, std::vector<CString>(2, "Please enter a whole number."));
    EXPECT_EQ(sheet.GetPage(), Counters);
    EXPECT_EQ(form->focusWidget(), sheet.Get(NextNumber));
    EXPECT_EQ(project.nachste_Belegnummer, 57);
}

TEST(Projektformular, LeavingItEndsTheCostCentreFilterOfAnOldFile) {
    Books books;
    auto& project = books.Projekt;
    auto& booking = books.AddBuchung(books.GetBuchungen(), {2024, 1, 31}, "100", {}, {});
    ChangeEntry(project, [&] {
        project.Filtern_nach_Kostenstelle = true, project.Kostenstelle = "Halle", project.Kostenstelle_ID = 7;
    });
    ASSERT_FALSE(booking.IstImFilter);
    EXPECT_TRUE(CTreeFormView::Create(project)->Commit());
    EXPECT_TRUE(booking.IstImFilter);
    EXPECT_EQ(project.Kostenstelle, "");
}

TEST(Projektformular, ARangeCountsAsSoonAsItIsOne) {
    enum : int { MaxDate = 5504, MinDate = 5506, MonthEnd = 5500, NextMonth = 5501 };
    CTreeDocument document;
    auto& project = document.GetRoot<CProjekt>();
    ChangeEntry(project, [&] {
        project.Datumsbereich = true;
        project.min__Datum = COleDateTime(2024, 1, 1), project.max__Datum = COleDateTime(2024, 12, 31);
    });
    auto form = CTreeFormView::Create(project);
    auto& sheet = form->GetSheet();
    auto enter = [&](int id, const QString& date) {
        sheet.GetEdit(id)->selectAll();
        QTest::keyClicks(sheet.GetEdit(id), date);
        QTest::keyClick(sheet.GetEdit(id), Qt::Key_Return);
    };
    // The first date of another year waits for the second.
    enter(MinDate, u"1.2.2025"_s);
    EXPECT_EQ(project.min__Datum, COleDateTime(2024, 1, 1));
    enter(MaxDate, u"31.3.2025"_s);
    EXPECT_EQ(project.min__Datum, COleDateTime(2025, 2, 1));
    EXPECT_EQ(project.max__Datum, COleDateTime(2025, 3, 31));
    sheet.Get<QAbstractButton>(MonthEnd)->click();
    EXPECT_EQ(project.max__Datum, COleDateTime(2025, 2, 28));
    form->show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(form.get()));
    sheet.Focus(MinDate);
    QTest::keyClick(sheet.Get(MinDate), Qt::Key_Tab);
    EXPECT_TRUE(sheet.Get(MaxDate)->hasFocus()) << "a range is typed in one go, whatever a button filled in";
    form->hide();

    ScriptedUser user;
    sheet.SetTextNotify(MinDate, "45.13");
    for (int button : {MonthEnd, NextMonth}) sheet.Get<QAbstractButton>(button)->click();
    EXPECT_EQ(sheet.GetText(MinDate) + " " + sheet.GetText(MaxDate), "45.13 28.02.2025");
    EXPECT_EQ(user.Said.size(), 2u);
}
