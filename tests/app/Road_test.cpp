// Enters and changes bookings in the whole program, with keyboard and mouse as a user does.
#include <qpa/qwindowsysteminterface.h>

#include <QDialog>
#include <QDockWidget>
#include <QListView>
#include <QMenu>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QToolBar>

#include "OwnSettings.h"
#include "accounts/COrdner_Konten.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/InTheFrame.h"
#include "app/ProjectWindow.h"
#include "bookings/Hauptbuch.h"
#include "controls/CTreeEntryListctrl.h"
#include "controls/CTreeFormView.h"
#include "controls/Calculator.h"
#include "controls/Keys.h"
#include "groups/CBuchungsgruppe.h"
#include "panes/DockPanes.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "resources/dialogs/Buchung.h"
#include "resources/dialogs/Buchungsgruppe.h"
#include "resources/dialogs/Umbuchung__prozentual_.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "resources/strings/bookings.h"
#include "resources/strings/templates.h"
#include "resources/toolbars.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Session.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "util/RecentFiles.h"
#include "util/Strings.h"

using namespace Qt::StringLiterals;

namespace {

namespace Id = Dlg::Buchung;
constexpr int Date = Id::Datum, Text = Id::Buchungstext, Amount = Id::Betrag_als_Zahl, FindAmount = Id::FindAmount,
              Debit = Id::Sollkonto, Credit = Id::Habenkonto;

class Road : public testing::Test {
protected:
    Road() {
        m_user.Files = {m_path};
        m_frame.show();
        m_frame.activateWindow();
        QTimer::singleShot(0, [] { QTest::keyClick(QApplication::activeModalWidget(), Qt::Key_Return); });
        m_frame.SendCommand(Cmd::NewProject);
        m_frame.activateWindow();
        QApplication::processEvents();
    }

    ProjectWindow& Window() { return *m_frame.GetActiveProject(); }
    CProjekt& Project() { return Window().GetDocument().GetRoot<CProjekt>(); }
    ControlSheet& Sheet() { return Window().GetForm().GetSheet(); }

    void Open(const CString& name) { Window().GetTree().expand(Find(name)); }
    void Select(const CString& name) {
        auto& tree = Window().GetTree();
        const QModelIndex row = Find(name);
        tree.scrollTo(row);
        QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, tree.visualRect(row).topLeft() + QPoint(30, 5));
        QApplication::processEvents();
    }
    QModelIndex Find(const CString& name) {
        auto& tree = Window().GetTree();
        for (QModelIndex row = tree.model()->index(0, 0); row.isValid(); row = tree.indexBelow(row))
            if (row.data().toString().toStdString() == name) return row;
        ADD_FAILURE() << name << " is not in the tree";
        return {};
    }
    // Replaces the text of this control, where the caret must already stand.
    void Type(int id, const QString& text) {
        QWidget* focus = QApplication::focusWidget();
        ASSERT_TRUE(focus && (focus == Sheet().Get(id) || focus == Sheet().GetEdit(id)))
            << id << ": the caret is in " << (focus ? focus->objectName().toStdString() : "nothing");
        QTest::keyClick(focus, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClicks(focus, text);
    }
    // Presses the key in the control where the caret stands.
    static void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(QApplication::focusWidget(), key, modifiers);
        QApplication::processEvents();
    }
    static void Write(const QString& text) { QTest::keyClicks(QApplication::focusWidget(), text); }
    static void Tab(int times = 1) {
        while (times--) QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
    }
    double GetBalance(const CString& account) {
        auto& document = Window().GetDocument();
        auto found = document.FindByName<CKonto>(Project(), account);
        return found ? Hauptbuch::Get(document).GetSalden(*found).GetNeu() / 100. : -1;
    }

    QTemporaryDir m_folder;
    const CString m_path = (m_folder.path() + u"/books.pek"_s).toStdString();
    OwnSettings m_settings;
    ScriptedUser m_user;
    CMainFrame m_frame;
};

}  // namespace

TEST_F(Road, OfOneBookingFromANewProjectToTheReopenedFile) {
    ASSERT_EQ(Window().GetDocument().GetPathName(), m_path);

    Select("Accounts directory");
    m_frame.SendCommand(Cmd::NewKonto);
    Type(5522, u"1220"_s);
    Tab();
    Type(5524, u"Fixed deposit"_s);

    Open("Booking directory");
    Select("Bank");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_B, Qt::ControlModifier);
    ASSERT_TRUE(Window().GetSelectedEntry()->IsA<CBuchung>());
    Type(Date, u"1503"_s);
    Tab();
    Type(Text, u"To the fixed deposit"_s);
    Tab(2);
    Type(Amount, u"1.250,5"_s);
    // An account by its number is shown with its name.
    Tab();
    Type(Debit, u"1220"_s);
    Tab();
    EXPECT_EQ(Sheet().GetText(Debit), "1220 Fixed deposit");
    Type(Credit, u"1200"_s);
    // F2 leads on to the next booking, also while the list of accounts is open.
    Press(Qt::Key_F2);
    EXPECT_TRUE(Sheet().GetText(Date).starts_with("15.03."));
    Type(Date, u"1603"_s);

    Select("Cash");
    const int year = g_Session.g_Buchungsdatum.GetYear();
    const CString caption = "15.03." + std::to_string(year) + " 1.250,50 To the fixed deposit";
    EXPECT_TRUE(Find(caption).isValid());
    EXPECT_EQ(GetBalance("1220"), 1250.5);
    EXPECT_EQ(GetBalance("1200"), -1250.5);
    EXPECT_EQ(m_user.Said.size(), 1u) << "only the name of the file was asked for";

    Select(caption);
    Sheet().Get<QAbstractButton>(FindAmount)->click();
    auto found = &GetPaneList(Pane::Ubersicht_Buchungen);
    EXPECT_EQ(found->GetRows().size(), 1u);

    m_frame.SendCommand(Cmd::Save);
    m_frame.SendCommand(Cmd::CloseProject);
    EXPECT_EQ(m_frame.GetActiveProject(), nullptr);
    ASSERT_TRUE(m_frame.OpenDocumentFile(m_path));
    EXPECT_EQ(GetBalance("1220"), 1250.5);
}

TEST_F(Road, AnImpossibleDateKeepsTheUserInTheForm) {
    Open("Booking directory");
    Select("Cash");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_B, Qt::ControlModifier);
    Type(Date, u"nonsense"_s);
    Select("Bank");
    EXPECT_TRUE(Window().GetSelectedEntry()->IsA<CBuchung>());
    EXPECT_EQ(QApplication::focusWidget(), Sheet().GetEdit(Date));
    EXPECT_EQ(m_user.Said.back(), "The entered date is not valid. ");

    // The accounts are picked with the keyboard alone: a part of the name, Down to the choice, Return.
    Type(Date, u"+0"_s);
    Sheet().Focus(Debit);
    Type(Debit, u"rent of"_s);
    auto picker = Sheet().Get<ReferencePicker>(Debit);
    ASSERT_TRUE(picker->GetList().isVisible());
    QTest::keyClick(picker, Qt::Key_Down);
    QTest::keyClick(picker, Qt::Key_Return);
    EXPECT_EQ(Sheet().GetText(Debit), "2660 Rent of the sports hall");
    auto& booking = static_cast<CBuchung&>(*Window().GetSelectedEntry());
    ASSERT_NE(booking.GetKonto(Soll), nullptr);
    EXPECT_EQ(booking.GetKonto(Soll)->ID, "2660");
    Select("Bank");
    EXPECT_FALSE(Window().GetSelectedEntry()->IsA<CBuchung>());
}

TEST_F(Road, AClickBesideTheOfferedAccountsIsNotLost) {
    Open("Booking directory");
    Select("Cash");
    m_frame.SendCommand(Cmd::NewBuchung);
    auto& booking = static_cast<CBuchung&>(*Window().GetSelectedEntry());
    Sheet().Focus(Debit);
    Type(Debit, u"1200"_s);
    auto& list = Sheet().Get<ReferencePicker>(Debit)->GetList();
    ASSERT_TRUE(list.isVisible());
    auto& tree = Window().GetTree();
    QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, tree.visualRect(Find("Bank")).topLeft() + QPoint(30, 5));
    EXPECT_FALSE(list.isVisible());
    EXPECT_FALSE(Window().GetSelectedEntry()->IsA<CBuchung>());
    ASSERT_NE(booking.GetKonto(Soll), nullptr);
    EXPECT_EQ(booking.GetKonto(Soll)->ID, "1200");

    // Nor does the list of accounts lie over the question of a job.
    ASSERT_TRUE(Window().GetTree().SelectEntry(booking));
    Sheet().Focus(Credit);
    Type(Credit, u"1000"_s);
    auto& offered = Sheet().Get<ReferencePicker>(Credit)->GetList();
    ASSERT_TRUE(offered.isVisible());
    QDialog question(&m_frame);
    question.open();
    EXPECT_FALSE(offered.isVisible());
}

TEST_F(Road, OfARepostingThroughReversalLockAndDeletion) {
    namespace Form = Dlg::Umbuchung__prozentual_;
    auto getBalances = [&] { return std::array{GetBalance("2700"), GetBalance("1576"), GetBalance("1200")}; };
    Open("Booking directory");
    Select("Bank");
    m_frame.SendCommand(Cmd::NewBuchung);
    auto& booking = static_cast<CBuchung&>(*Window().GetSelectedEntry());
    for (auto [id, text] : {std::pair(Amount, "119"), {Debit, "2700"}, {Credit, "1200"}})
        Sheet().SetTextNotify(id, text);

    m_frame.SendCommand(Cmd::NewUmbuchung__prozentual_);
    for (auto [id, text] : {std::pair<int, QString>(Form::Bezeichnung, u"Tax"_s),
                            {Form::Prozentsatz, u"19"_s},
                            {Form::Sollkonto, u"1576"_s},
                            {Form::Habenkonto, u"2700"_s}})
        Type(id, text), Tab();
    ASSERT_TRUE(Window().GetTree().SelectEntry(booking));
    EXPECT_EQ(getBalances(), (std::array{100., 19., -119.}));
    m_frame.SendCommand(Cmd::BookingReverse);
    EXPECT_EQ(getBalances(), (std::array{-100., -19., 119.}));

    // The keys for a new booking also work in the form of a re-posting, and the booking comes beside the one above it.
    for (auto [key, modifiers] : {std::pair(Qt::Key_F2, Qt::NoModifier),
                                  {Qt::Key_B, Qt::ControlModifier},
                                  {Qt::Key_Plus, Qt::KeypadModifier}}) {
        Select("Tax");
        Sheet().FocusFirst();
        Press(key, modifiers);
        EXPECT_TRUE(Window().GetSelectedEntry()->IsA<CBuchung>());
        EXPECT_EQ(Window().GetSelectedEntry()->GetParent(), booking.GetParent());
    }

    for (bool accepted : {true, false}) {
        ChangeEntry(booking, [&] { booking.angenommen = accepted; }, {.Ask = Asked::Nobody});
        Select("Tax");
        EXPECT_EQ(Sheet().GetEdit(Form::Prozentsatz)->isReadOnly(), accepted);
        m_user.Answers = {UserInterface::Answer::Yes};
        m_frame.SendCommand(Cmd::Delete);
        EXPECT_EQ(GetBalance("1576"), accepted ? -19 : 0);
        Window().GetTree().SelectEntry(booking);
    }
}

TEST_F(Road, AClickOnAPageOfTheFormBringsTheKeysThere) {
    Open("Booking directory");
    Select("Bank");
    auto& booking = *InsertNew<CBuchung>(static_cast<CBuchungsgruppe&>(*Window().GetSelectedEntry()));
    Window().GetTree().SelectEntry(booking);
    Window().GetTree().setFocus();
    auto click = [this](int page) {
        QTabBar* tabs = Sheet().Get<QTabWidget>(5554)->tabBar();
        QTest::mouseClick(tabs, Qt::LeftButton, {}, tabs->tabRect(page).center());
    };
    click(2);
    Write(u"by phone"_s);
    click(0);
    EXPECT_EQ(booking.Kommentar, "by phone");
    // A page that can't be left keeps the focus in the field with the fault.
    Type(Date, u"45.13"_s);
    Tab();
    m_user.Said.clear();
    click(2);
    Type(Date, u"1503"_s);
    EXPECT_EQ(m_user.Said, std::vector<CString>{LoadStr(Str::EnteredDateInvalid)});
}

TEST_F(Road, F2StartsTheNextBookingFromTheTreeAndThePanesToo) {
    Open("Booking directory");
    Select("Bank");
    auto& group = static_cast<CBuchungsgruppe&>(*Window().GetSelectedEntry());
    QWidget* const search = m_frame.GetPane(Pane::Muster).findChild<QLineEdit*>();
    for (auto [place, fixed] :
         {std::pair<QWidget*, bool>(&Window().GetTree(), false), {search, false}, {search, true}}) {
        CTreeEntry* booking = InsertNew<CBuchung>(group);
        group.fixiert = fixed;
        Window().GetTree().SelectEntry(*booking);
        place->setFocus();
        m_user.Said.clear();
        Press(Qt::Key_F2);
        EXPECT_EQ(Window().GetSelectedEntry() == booking, fixed);
        EXPECT_EQ(QApplication::focusWidget() == Sheet().Get(Date), !fixed);
        EXPECT_EQ(m_user.Said, fixed ? std::vector<CString>{LoadStr(Str::GroupIsFixed)} : std::vector<CString>());
    }
}

TEST_F(Road, WhoBeginsABookingGetsOneOrIsTold) {
    Open("Booking directory");
    Select("Bank");
    auto& group = static_cast<CBuchungsgruppe&>(*Window().GetSelectedEntry());
    Press(Qt::Key_B, Qt::ControlModifier);
    Tab(3);
    Press(Qt::Key_Delete);
    Press(Qt::Key_S, Qt::ControlModifier);
    Write(u"250"_s);
    Sheet().SetPage(1);
    Press(Qt::Key_F8);
    auto& accepted = static_cast<CBuchung&>(*Window().GetSelectedEntry());
    EXPECT_EQ(accepted.Betrag_als_Zahl, 250);
    EXPECT_TRUE(accepted.angenommen);
    Press(Qt::Key_B, Qt::ControlModifier);
    EXPECT_EQ(group.Buchungen.GetCount(), 2u) << "below an accepted one there is no room";
    Window().GetTree().SelectEntry(accepted);
    EXPECT_EQ(Sheet().GetPage(), 0);

    // A locked group takes no new booking, although the group above it is open.
    CBuchungsgruppe& locked = *InsertNew<CBuchungsgruppe>(group);
    locked.fixiert = true;
    for (auto key : {QKeyCombination(Qt::ControlModifier, Qt::Key_B), QKeyCombination(Qt::Key_F2)}) {
        m_user.Said.clear();
        Window().GetTree().SelectEntry(locked);
        Press(key.key(), key.keyboardModifiers());
        Select("Accounts directory");
        Press(key.key(), key.keyboardModifiers());
        EXPECT_EQ(m_user.Said, (std::vector{LoadStr(Str::GroupIsFixed), LoadStr(Str::SelectGroupFirst)}));
    }
}

TEST_F(Road, TheFirstBookingInAFoldedGroupStaysBesideTheNext) {
    Open("Booking directory");
    Select("Bank");
    auto& tree = Window().GetTree();
    CBuchung* later = InsertNew<CBuchung>(*Window().GetSelectedEntry());
    ChangeEntry(*later, [&] { later->Datum = later->Datum + 9; }, {.Ask = Asked::Nobody});
    tree.collapse(Find("Bank"));
    Press(Qt::Key_B, Qt::ControlModifier);
    Tab();
    Type(Text, u"The first one"_s);
    Press(Qt::Key_F2);
    EXPECT_TRUE(tree.indexBelow(tree.currentIndex()).data().toString().contains(u"The first one"_s));
    for (int i = 0; i < 2; ++i) Press(Qt::Key_D, Qt::ControlModifier);
    EXPECT_EQ(Sheet().GetText(Text), "The first one");
}

TEST_F(Road, BehindALookAtVouchersTheTypingGoesOnWhereItWas) {
    Open("Booking directory");
    Select("Bank");
    auto& vouchers = *m_frame.GetPane(Pane::Belege).findChild<CTreeEntryListctrl*>();
    m_frame.ShowPane(Pane::Belege, false);
    vouchers.setFocus();
    Write(u"5"_s);
    EXPECT_TRUE(vouchers.hasFocus()) << "in the tree nothing was typed";
    Window().GetTree().setFocus();
    Press(Qt::Key_B, Qt::ControlModifier);
    Tab(3);
    Write(u"2"_s);
    vouchers.setFocus(Qt::MouseFocusReason);
    Press(Qt::Key_Down);
    EXPECT_TRUE(vouchers.hasFocus());
    Write(u"5"_s);
    EXPECT_EQ(Sheet().GetText(Amount), "25");
    Tab();
    EXPECT_EQ(QApplication::focusWidget(), Sheet().Get(Debit));
}

TEST_F(Road, TheSelectedRowStaysInSight) {
    Open("Booking directory");
    Select("Bank");
    auto& tree = Window().GetTree();
    for (int i = 0; i < 40; ++i) InsertNew<CBuchung>(*Window().GetSelectedEntry());
    tree.expand(tree.currentIndex());
    const auto isInSight = [&] {
        return tree.viewport()->rect().contains(tree.visualRect(tree.currentIndex()).center());
    };
    tree.setCurrentIndex(tree.indexAt({50, tree.viewport()->height() - 30}));
    ASSERT_TRUE(isInSight());
    const ScopedValue larger(g_Options.Schriftgrose_Projektbaum, 40);
    Window().ApplyTreeFont();
    EXPECT_TRUE(isInSight());
    m_frame.resize(m_frame.width(), m_frame.height() * 2 / 3);
    QApplication::processEvents();
    EXPECT_TRUE(isInSight());
}

TEST_F(Road, AFloatingToolbarTakesNoKeys) {
    auto& bar = *m_frame.findChild<QToolBar*>(QString::number(Toolbar::Standard));
    bar.setWindowFlags(Qt::Tool | Qt::FramelessWindowHint | Qt::X11BypassWindowManagerHint);
    bar.show();
    QApplication::processEvents();
    Sheet().FocusFirst();
    const QPointF place(2, 2);
    for (auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease})
        QWindowSystemInterface::handleMouseEvent(bar.windowHandle(), place, bar.mapToGlobal(place),
                                                 type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton,
                                                 Qt::LeftButton, type);
    QWindowSystemInterface::handleKeyEvent(m_frame.windowHandle(), QEvent::KeyPress, Qt::Key_X, {}, u"x"_s);
    QApplication::processEvents();
    EXPECT_TRUE(Window().GetForm().IsModified());
}

TEST_F(Road, AToolbarAndAMenuLeaveTheKeysInAFloatingPane) {
    m_frame.ShowPane(Pane::Ubersicht_Buchungen);
    QWidget& list = GetPaneList(Pane::Ubersicht_Buchungen);
    auto& dock = static_cast<QDockWidget&>(*m_frame.GetPane(Pane::Ubersicht_Buchungen).parentWidget());
    dock.setFloating(true);
    QApplication::processEvents();
    QWidget* const bar = m_frame.findChild<QToolBar*>(QString::number(Toolbar::Standard));
    // Some desktops bring the window to the front before they tell of the click, and some behind it.
    for (auto [clicked, isBar, comesFirst] :
         {std::tuple(bar, true, false), {bar, true, true}, {&Window().GetTree(), false, true}}) {
        list.setFocus();
        BringKeysTo(list);
        QTest::qWait(400);
        ASSERT_TRUE(list.hasFocus());
        if (comesFirst) m_frame.activateWindow();
        const QPoint place = clicked->mapTo(&m_frame, QPoint(2, 2));
        for (auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease})
            QWindowSystemInterface::handleMouseEvent(m_frame.windowHandle(), place, m_frame.mapToGlobal(place),
                                                     type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton,
                                                     Qt::LeftButton, type);
        if (!comesFirst) m_frame.activateWindow();
        QApplication::processEvents();
        EXPECT_EQ(list.hasFocus(), isBar) << comesFirst;
    }
}

TEST_F(Road, AClickBesideAnOpenCalculatorOrMenuReachesItsField) {
    Open("Booking directory");
    Select("Bank");
    Press(Qt::Key_B, Qt::ControlModifier);
    QWidget *const amount = Sheet().Get(Amount), *const field = Sheet().Get(Text);
    auto* calculator = new Calculator(static_cast<CNumEdit&>(*amount));
    QTest::keyClicks(calculator, u"3*6"_s);
    QMenu menu(&m_frame);
    menu.addAction(u"Copy"_s);
    for (QWidget* popup : std::initializer_list<QWidget*>{calculator, &menu}) {
        amount->setFocus();
        if (popup == &menu) menu.popup(amount->mapToGlobal(QPoint(0, 20)));
        // An open popup gets all clicks.
        const QPoint place = field->mapToGlobal(QPoint(5, 5));
        QWindowSystemInterface::handleMouseEvent(popup->windowHandle(), popup->mapFromGlobal(place), place,
                                                 Qt::LeftButton, Qt::LeftButton, QEvent::MouseButtonPress);
        QApplication::processEvents();
        EXPECT_TRUE(field->hasFocus() && !QApplication::activePopupWidget());
    }
    EXPECT_EQ(Sheet().GetText(Amount), "18,00");
}

TEST_F(Road, AKeyHeldDownMakesOneBooking) {
    Open("Booking directory");
    Select("Bank");
    Press(Qt::Key_B, Qt::ControlModifier);
    const CTreeEntry* booking = Window().GetSelectedEntry();
    for (QWidget* place : std::initializer_list<QWidget*>{Sheet().Get(Date), &Window().GetTree()})
        for (auto [key, modifiers] : {std::pair(Qt::Key_B, Qt::ControlModifier), {Qt::Key_F2, Qt::NoModifier}}) {
            QKeyEvent again(QEvent::KeyPress, key, modifiers, {}, true);
            QApplication::sendEvent(place, &again);
            EXPECT_EQ(Window().GetSelectedEntry(), booking);
        }
}

TEST_F(Road, CtrlDLeadsFromAmountToAmount) {
    Open("Booking directory");
    Select("Bank");
    EXPECT_FALSE(m_frame.GetCommandState(Cmd::GoToAmount).IsEnabled());
    auto add = [](CTreeEntry& parent) { return InsertNew<CBuchung>(parent, {.Index = -1}); };
    CTreeEntry& group = *Window().GetSelectedEntry();
    CBuchung *first = add(group), *second = add(group), *below = add(*second), *last = add(*second);
    add(group);
    Window().GetTree().SelectEntry(*first);

    // The first time, the command only moves the caret to the amount, so the date that would be refused can wait.
    Sheet().SetTextNotify(Date, "nonsense");
    m_user.Said.clear();
    Press(Qt::Key_D, Qt::ControlModifier);
    Write(u"1"_s);
    EXPECT_TRUE(m_user.Said.empty());
    EXPECT_EQ(Sheet().GetText(Amount), "1");
    Press(Qt::Key_D, Qt::ControlModifier);
    EXPECT_EQ(Window().GetSelectedEntry(), first);
    Type(Date, u"1503"_s);
    Press(Qt::Key_D, Qt::ControlModifier);

    int amount = 1;
    for (CBuchung* next : {second, below, last, last}) {
        Press(Qt::Key_D, Qt::ControlModifier);
        ASSERT_EQ(Window().GetSelectedEntry(), next);
        Write(QString::number(++amount));
    }
    EXPECT_EQ((std::array{first->GetBetrag(), second->GetBetrag(), below->GetBetrag()}), (std::array{1., 2., 3.}));
    EXPECT_EQ(Sheet().GetText(Amount), "45") << "at the end of a list nothing happens";
}

// "Paper" comes with the example: debit 2700 with 19 % on 1576, credit 1000, and a new voucher number.
TEST_F(Road, FromATemplateByKeysAlone) {
    Open("Booking directory");
    Select("Cash");
    CTreeEntry& cash = *Window().GetSelectedEntry();
    for (int day : {3, 20, 9}) InsertNew<CBuchung>(cash)->SetDatum({g_Session.g_Buchungsdatum.GetYear(), 2, day});

    auto take = [&] {
        Press(Qt::Key_F4);
        Write(u"pap"_s);
        Press(Qt::Key_Return);
        return Window().GetSelectedEntry()->As<CBuchung>();
    };
    auto& dock = static_cast<QDockWidget&>(*m_frame.GetPane(Pane::Muster).parentWidget());
    double times = 0;
    for (auto [shown, floating] : {std::pair(true, false), {false, false}, {true, true}, {false, true}}) {
        SCOPED_TRACE(testing::Message() << "shown " << shown << ", floating " << floating);
        dock.setFloating(floating);
        dock.setVisible(shown);
        m_frame.activateWindow();
        Select("Cash");
        m_user.Said.clear();

        CBuchung* first = take();
        ASSERT_TRUE(first && first->GetParent() == &cash);
        EXPECT_EQ(QApplication::focusWidget(), Sheet().Get(Date));
        Press(Qt::Key_D, Qt::ControlModifier);
        Write(u"119"_s);
        CBuchung* second = take();
        ASSERT_TRUE(second && second != first);

        Press(Qt::Key_F4), Write(u"ppa"_s), Press(Qt::Key_Return);
        Press(Qt::Key_D, Qt::ControlModifier), Write(u"99"_s);
        EXPECT_FALSE(Sheet().IsEntered(Amount)) << "after a typing error";

        EXPECT_EQ(first->Datum, COleDateTime(g_Session.g_Buchungsdatum.GetYear(), 2, 20));
        EXPECT_EQ(StrToInt(second->Belegnummer), StrToInt(first->Belegnummer) + 1);
        ++times;
        EXPECT_EQ((std::array{GetBalance("2700"), GetBalance("1576"), GetBalance("1000")}),
                  (std::array{100 * times, 19 * times, -119 * times}));
        EXPECT_TRUE(m_user.Said.empty());
    }

    // Typed ahead of a busy program, all keys are addressed to the window that was active before.
    for (QWidget* before : std::initializer_list<QWidget*>{&Window().GetTree(), dock.findChild<QLineEdit*>()}) {
        auto send = [before](Qt::Key key, const QString& text = {}, Qt::KeyboardModifiers modifiers = {}) {
            QWindowSystemInterface::handleKeyEvent(before->window()->windowHandle(), QEvent::KeyPress, key, modifiers,
                                                   text);
        };
        BringKeysTo(*before);
        before->setFocus();
        QApplication::processEvents();
        const CTreeEntry* last = Window().GetSelectedEntry();
        send(Qt::Key_F4), send(Qt::Key_unknown, u"pap"_s), send(Qt::Key_Return);
        send(Qt::Key_D, {}, Qt::ControlModifier), send(Qt::Key_unknown, u"238"_s);
        QApplication::processEvents();
        EXPECT_NE(Window().GetSelectedEntry(), last);
        EXPECT_EQ(Sheet().GetText(Amount), "238");
    }
}

TEST_F(Road, WhatIsOnlyTypedIsNotDeletedUnasked) {
    Open("Booking directory");
    Select("Cash");
    m_frame.SendCommand(Cmd::NewBuchung);
    WeakEntry<CTreeEntry> booking = Window().GetSelectedEntry();
    Sheet().Focus(Amount);
    Type(Amount, u"77"_s);
    Window().GetTree().setFocus();
    m_user.Said.clear();
    m_user.Answers = {UserInterface::Answer::No};
    QTest::keyClick(&Window().GetTree(), Qt::Key_Delete);
    ASSERT_EQ(m_user.Said.size(), 1u);
    EXPECT_TRUE(m_user.Said[0].Contains(" 77,00")) << m_user.Said[0];
    EXPECT_TRUE(booking);
}

TEST_F(Road, UnsavedWorkIsOfferedAgainAlsoWithoutItsProject) {
    m_frame.SendCommand(Cmd::CloseProject);
    std::filesystem::rename(m_path.c_str(), (m_folder.path() + u"/books.tmp_pek"_s).toStdString());
    EXPECT_FALSE(m_frame.OpenDocumentFile(m_path));  // the question is left by Escape
    ASSERT_FALSE(GetRecentFiles().empty());
    EXPECT_EQ(GetRecentFiles().front(), m_path);
    m_user.Answers = {UserInterface::Answer::No};
    EXPECT_FALSE(m_frame.OpenDocumentFile(m_path));
    EXPECT_TRUE(GetRecentFiles().empty());
}

TEST_F(Road, LeavesAGroupByAClickWhileItsBookingsKeepTheirVouchers) {
    Open("Booking directory");
    Select("Bank");
    auto& group = *Window().GetSelectedEntry()->As<CBuchungsgruppe>();
    const ScopedValue<CString> all(g_Options.Belegverzeichnis, m_folder.path().toStdString());
    WriteFileSafely(ToRealPath(g_Options.Belegverzeichnis + "/B_0001.jpg"), "");
    ChangeEntry(group, [&] { group.Beleg_Unterverzeichnis = "bank"; });
    auto& booking = *InsertNew<CBuchung>(group);
    ChangeEntry(booking, [&] { booking.Dokument = "../B_0001.jpg"; });
    QWidget* field = Sheet().Get(Dlg::Buchungsgruppe::Beleg_Unterverzeichnis);
    QTest::keyClick(field, Qt::Key_End);
    QTest::keyClicks(field, u"/2025"_s);
    Select("Accounts directory");
    EXPECT_TRUE(Window().GetSelectedEntry()->IsA<COrdner_Konten>());
    EXPECT_EQ(group.Beleg_Unterverzeichnis, "bank/2025");
    EXPECT_EQ(booking.Dokument, "../../B_0001.jpg");
}
