#include <QTemporaryDir>
#include <QTest>

#include "Beispielprojekt.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/InTheFrame.h"
#include "app/ProjectWindow.h"
#include "controls/AnswerDialog.h"
#include "controls/CTreeFormView.h"
#include "platform/Clock.h"
#include "resources/dialogs/Buchung.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "resources/strings/voucher_viewer.h"
#include "rules/Kontoregeln.h"
#include "tree/Session.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int Amount = Dlg::Buchung::Betrag_als_Zahl, Date = Dlg::Buchung::Datum;

class Operationen : public testing::Test, protected Beispielprojekt {
protected:
    void Select(CTreeEntry& entry) { Document.UpdateAllViews({.What = Hint::Mark, .Entry = &entry}); }
    ControlSheet& Sheet() { return Window.GetForm().GetSheet(); }
    bool IsLocked() { return Sheet().GetEdit(Amount)->isReadOnly(); }
    void Key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(Sheet().Get(Amount), key, modifiers);
    }

    CBuchungsgruppe& Group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    CBuchung& Booking = AddBuchung(Group, {2024, 12, 31}, "10", "4210", "1200");
    CMainFrame Frame;
    ProjectWindow& Window = Frame.AddProject(std::move(Owned));
    ScriptedUser User;
};

TEST_F(Operationen, AcceptingKeepsWhatWasTypedAndLocksAtOnce) {
    EXPECT_FALSE(Frame.SendCommand(Cmd::MarkAccepted)) << "the project is selected";
    Select(Booking);
    Sheet().SetTextNotify(Amount, "nonsense");
    Key(Qt::Key_F8);
    EXPECT_FALSE(Booking.angenommen);

    Sheet().SetTextNotify(Amount, "12,50");
    Key(Qt::Key_F8);
    EXPECT_EQ(Booking.Betrag_als_Zahl, 12.5);
    EXPECT_TRUE(Booking.angenommen && IsLocked());
    Frame.SendCommand(Cmd::ResetAccepted);
    EXPECT_FALSE(Booking.angenommen || IsLocked());
    Key(Qt::Key_F7);
    EXPECT_TRUE(Booking.uberpruft && !IsLocked());
}

TEST_F(Operationen, AreAboutTheRowThatIsMarkedInTheListWithTheKeys) {
    auto& other = AddBuchung(Group, {2024, 12, 30}, "10", "4210", "1200");
    Select(Group);
    Frame.ShowPane(Pane::Ubersicht_Buchungen);
    Frame.GetPane(Pane::Ubersicht_Buchungen).Renew();
    Frame.show();
    Frame.activateWindow();
    auto& list = GetPaneList(Pane::Ubersicht_Buchungen);
    list.setFocus();
    ASSERT_TRUE(QTest::qWaitFor([&] { return list.hasFocus(); }));
    EXPECT_FALSE(Frame.SendCommand(Cmd::MarkReviewed)) << "no row is marked";
    constexpr int Status = 6;
    list.sortByColumn(Status, Qt::AscendingOrder);
    for (int row = 0; list.GetMeant() != &other; ++row) list.MarkRow(row);
    const CTreeEntry* next = list.GetRows()[list.GetMarkedRow() + 1].Entry.get();
    QTest::keyClick(&list, Qt::Key_F7);
    EXPECT_TRUE(other.uberpruft && !Booking.uberpruft && list.hasFocus());
    QTest::keyClick(&list, Qt::Key_Down);
    EXPECT_EQ(list.GetMeant(), next);
    QTest::keyClick(&list, Qt::Key_Up);
    EXPECT_FALSE(Frame.GetCommandState(Cmd::NextDay).IsEnabled());
    Frame.GetPane(Pane::Ubersicht_Buchungen).GetHead()->findChild<QLineEdit*>()->setFocus();
    User.Answers = {UserInterface::Answer::Yes};
    Frame.SendCommand(Cmd::Delete);
    EXPECT_EQ(Group.Buchungen.GetCount(), 1);
    EXPECT_EQ(Window.GetSelectedEntry(), &Group);
}

TEST_F(Operationen, OfASingleBookingLeaveTheRowBelowItWhereItIs) {
    AddKontoregel(Konto("4210"), Soll, "", {"1576", 19});
    Select(Booking);
    auto& newer = AddBuchung(Group, {2025, 1, 5}, "10", "4210", "1200");
    for (int command : {Cmd::MarkReviewed, Cmd::ApplyRules}) {
        Frame.SendCommand(command);
        QTest::keyClick(&Window.GetTree(), Qt::Key_Down);
        EXPECT_EQ(Window.GetSelectedEntry(), &newer) << command;
        Select(Booking);
    }
    EXPECT_EQ(Booking.Split[Soll], 19);
}

TEST_F(Operationen, AcceptedBookingsAreNewNoLonger) {
    ManualClock clock;
    auto& below = AddBuchung(Booking, {2024, 12, 31}, "1", "4210", "1200");
    Select(Group);
    Frame.SendCommand(Cmd::MarkAccepted);
    EXPECT_FALSE(Booking.CanChange() || below.CanChange());

    InsertChild(Group, Booking.CloneForPaste(), {.What = Insertion::Copy, .Select = true});
    EXPECT_FALSE(IsLocked());
    clock.Advance(1000);
    Key(Qt::Key_F8);
    EXPECT_TRUE(IsLocked());
}

TEST_F(Operationen, TheNextDayIsOnlyTyped) {
    Select(Booking);
    QWidget* const elsewhere[] = {&Window.GetTree(), &Frame.GetPane(Pane::Dokumentenansicht)};
    for (QWidget* widget : elsewhere) QTest::keyClick(widget, Qt::Key_F, Qt::ControlModifier);
    EXPECT_EQ(User.Said, std::vector{LoadStr(Str::NoSearchInVouchers)});
    EXPECT_EQ(Sheet().GetText(Date), "31.12.2024");
    Key(Qt::Key_F, Qt::ControlModifier);
    EXPECT_EQ(Sheet().GetText(Date), "01.01.2025");
    EXPECT_EQ(Booking.Datum, COleDateTime(2024, 12, 31));
    EXPECT_EQ(g_Session.g_Buchungsdatum, COleDateTime(2025, 1, 1));

    for (const CString text : {"nonsense", "", "02.02.2024"}) {
        Sheet().SetTextNotify(Date, text);
        if (text == "02.02.2024") Key(Qt::Key_F8);
        const COleDateTime next = g_Session.g_Buchungsdatum;
        Key(Qt::Key_F, Qt::ControlModifier);
        EXPECT_EQ(Sheet().GetText(Date), text);
        EXPECT_EQ(g_Session.g_Buchungsdatum, next);
    }
}

TEST_F(Operationen, TheYearEndAsksUntilDateAndAccountAreValid) {
    const QTemporaryDir folder;
    User.Files = {CString(folder.path().toStdString() + "/Verein.pek")};
    Select(Group);
    InNextDialog([&](QDialog& dialog, ControlSheet& sheet) {
        auto enter = [&](int id, const CString& text) { sheet.SetTextNotify(id, text), Press(dialog, u"OK"_s); };
        enter(1001, "");
        enter(1001, "nonsense");
        EXPECT_FALSE(sheet.Get(1003)->isVisible());
        sheet.Get<QAbstractButton>(1002)->click();
        enter(1001, "1.1.2025");
        enter(1003, "Nichts");
        EXPECT_EQ(User.Said,
                  (std::vector<CString>{"Invalide date", "Invalide date", "Invalid entry", "Invalid entry"}));
        enter(1003, "9000");
    });
    Frame.SendCommand(Cmd::DeleteOldBookings);
    EXPECT_EQ(Salden(Konto("1200")), "0, 780, 0");
    EXPECT_EQ(Window.GetSelectedEntry(), &Group);
}

TEST_F(Operationen, ReplacingTakesTheOpenFormAlong) {
    Select(Booking);
    Sheet().SetTextNotify(Dlg::Buchung::Habenkonto, "4210");
    InNextDialog([](QDialog& dialog, ControlSheet& sheet) {
        sheet.SetTextNotify(1000, "4210"), sheet.SetTextNotify(1002, "4240");
        sheet.Get<QAbstractButton>(1004)->click();
        Press(dialog, u"OK"_s);
    });
    Frame.SendCommand(Cmd::ReplaceAccount);
    EXPECT_EQ(User.Said, std::vector<CString>{"2 accounts have been replaced."});
    EXPECT_EQ(Sheet().GetText(Dlg::Buchung::Habenkonto), "4240 Strom");
}

TEST_F(Operationen, TheMonthsOfAnEstimateAreOnlyShown) {
    Change(Projekt, [&] { Projekt.max__Datum = {2025, 3, 15}; });
    AddKonto(GetKonten(), "9999", "Schätzung");
    Select(*InsertNew<CBuchungsgruppe>(Group));
    InNextDialog([](QDialog& dialog, ControlSheet& sheet) {
        QTest::keyClick(sheet.Get(5504), Qt::Key_Up);
        EXPECT_EQ(sheet.GetText(5504) + " " + sheet.GetText(5502), "01.04.2025 01.04.2026");
        Press(dialog, u"OK"_s);
    });
    Frame.SendCommand(Cmd::GroupEstimate);
    EXPECT_FALSE(Group.Buchungsgruppen[0].Buchungen.IsEmpty());
}

}  // namespace
