#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <QTest>

#include "bookings/COrdner_Buchungen.h"
#include "controls/AnswerDialog.h"
#include "controls/CTreeFormView.h"
#include "groups/CBuchungsgruppe.h"
#include "groups/CBuchungsuebernahme.h"
#include "groups/CVerzeichnis_erstellen.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Dates.h"
#include "util/Guards.h"
#include "util/Options.h"

using namespace Qt::StringLiterals;

TEST(Gruppenfragen, ConditionsCanBeFilledWhileTheyAreOn) {
    CBuchungsuebernahme conditions;
    auto fill = [](ControlSheet& sheet) {
        EXPECT_TRUE(sheet.GetEdit(5512)->isReadOnly());
        sheet.Get<QAbstractButton>(5513)->click();
        EXPECT_FALSE(sheet.GetEdit(5512)->isReadOnly());
        sheet.SetText(5511, "01.01.2020");
        for (int click = 0; click < 2; ++click) sheet.Get<QAbstractButton>(5513)->click();
        EXPECT_EQ(sheet.GetText(5511), DateStr(GetCurrentTime()));
        sheet.SetText(5512, "01.02.2024");
        sheet.Get<QAbstractButton>(5508)->click();
        sheet.SetText(5505, "1200");
    };
    EXPECT_FALSE(Answer(conditions, [&](QDialog& dialog, ControlSheet& sheet) {
        fill(sheet);
        dialog.reject();
    }));
    EXPECT_FALSE(conditions.Datumsbereich);
    EXPECT_TRUE(Answer(conditions, [&](QDialog& dialog, ControlSheet& sheet) {
        fill(sheet);
        ScriptedUser user;
        sheet.SetText(5507, "1OOO");
        Press(dialog, u"OK"_s);
        EXPECT_EQ(user.Said, std::vector<CString>{"Please enter a whole number."});
        EXPECT_TRUE(dialog.isVisible());
        sheet.SetText(5507, "1000");
        Press(dialog, u"OK"_s);
    }));
    EXPECT_TRUE(conditions.Datumsbereich && conditions.Kontonummerbereich && !conditions.Buchungstext_enthalt___);
    EXPECT_EQ(conditions.min__Datum, COleDateTime(2024, 2, 1));
    EXPECT_EQ(conditions.max__Kontonummer, 1200);
}

TEST(Gruppenfragen, NoIsAnAnswerToo) {
    for (bool create : {true, false}) {
        CVerzeichnis_erstellen question;
        question.Anzeigetext = "Directory\"/Belege/Kasse\" existiert nicht. Soll es angelegt werden?";
        EXPECT_TRUE(Answer(question, [&](QDialog& dialog, ControlSheet& sheet) {
            sheet.Get<QAbstractButton>(5503)->click();
            Press(dialog, create ? u"Yes"_s : u"No"_s);
        }));
        EXPECT_EQ(question.Anlegen, create);
        EXPECT_FALSE(question.Immer_nachfragen);
    }
}

TEST(Gruppenformular, AFixedGroupIsOnlyLookedAt) {
    CBuchungsgruppe group;
    for (bool fixed : {false, true}) {
        group.fixiert = fixed;
        auto form = CTreeFormView::Create(group);
        EXPECT_EQ(form->GetSheet().GetEdit(5507)->isReadOnly(), fixed);
        EXPECT_EQ(form->GetSheet().Get(5505)->isEnabled(), !fixed);
    }
}

TEST(Gruppenformular, ProposesAFolderWhileTheGroupIsNewAndEmpty) {
    const QTemporaryDir folder;
    const ScopedValue<CString> all(g_Options.Belegverzeichnis, folder.path().toStdString());
    CTreeDocument document;
    auto& group = *InsertNew<CBuchungsgruppe>(*InsertNew<COrdner_Buchungen>(document.GetRootEntry()));
    auto type = [&](CTreeFormView& form) {
        QTest::keyClicks(form.GetSheet().Get(5507), u"K"_s);
        return form.GetSheet().GetText(5502);
    };
    {
        auto form = CTreeFormView::Create(group);
        EXPECT_EQ(type(*form), "K");
        EXPECT_EQ(type(*form), "KK");
        ASSERT_TRUE(form->Commit());
        CFilename(group.GetNextFilename()).WriteText("a scan");
        EXPECT_EQ(type(*form), "KK");
    }
    group.Beleg_Unterverzeichnis.clear();
    EXPECT_EQ(type(*CTreeFormView::Create(group)), "KKK");
    InsertNew<CBuchung>(group);
    EXPECT_EQ(type(*CTreeFormView::Create(group)), "");
    DeleteEntry(*group.Buchungen.First());
    group.SetNewEntry(false);
    EXPECT_EQ(type(*CTreeFormView::Create(group)), "");
}

TEST(Gruppenformular, LockedBookingsStayInTheBalances) {
    CTreeDocument document;
    auto& group = *InsertNew<CBuchungsgruppe>(*InsertNew<COrdner_Buchungen>(document.GetRootEntry()));
    auto& booking = *InsertNew<CBuchung>(*InsertNew<CBuchungsgruppe>(group));
    ScriptedUser user;
    for (bool accepted : {true, false}) {
        booking.angenommen = accepted;
        auto form = CTreeFormView::Create(group);
        form->GetSheet().Get<QAbstractButton>(5505)->click();
        EXPECT_EQ(group.auswerten, accepted);
        EXPECT_EQ(form->GetSheet().IsChecked(5505), accepted);
        EXPECT_EQ(user.Said.size(), 1u);
    }
    // A tick that was just set can be taken back.
    booking.angenommen = true;
    auto form = CTreeFormView::Create(group);
    for (bool on : {true, false}) {
        form->GetSheet().Get<QAbstractButton>(5505)->click();
        EXPECT_EQ(group.auswerten, on);
    }
    // But it stays once a booking was accepted that already counted because of it.
    booking.angenommen = false;
    form->GetSheet().Get<QAbstractButton>(5505)->click();
    booking.angenommen = true;
    form->GetSheet().Get<QAbstractButton>(5505)->click();
    EXPECT_TRUE(group.auswerten);
}

TEST(Gruppenformular, NoKeyPutsABookingIntoAFixedGroup) {
    ScriptedUser user;
    CTreeDocument document;
    auto& group = *InsertNew<CBuchungsgruppe>(*InsertNew<COrdner_Buchungen>(document.GetRootEntry()));
    auto form = CTreeFormView::Create(*InsertNew<CBuchung>(group));
    form->OnCommand(Cmd::InsertNextBooking);
    EXPECT_EQ(group.Buchungen.GetCount(), 2u);
    group.OnCommand(Cmd::InsertNextBooking);
    EXPECT_EQ(group.Buchungen.GetCount(), 3u);
    EXPECT_TRUE(user.Said.empty());
    group.fixiert = true;
    form->OnCommand(Cmd::InsertNextBooking);
    group.OnCommand(Cmd::InsertNextBooking);
    EXPECT_EQ(group.Buchungen.GetCount(), 3u);
    EXPECT_EQ(user.Said, std::vector<CString>(2, "Booking directory is already fixed"));
}
