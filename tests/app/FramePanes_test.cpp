#include "app/FramePanes.h"

#include <QAbstractButton>
#include <QDockWidget>
#include <QLayout>
#include <QMenu>
#include <QMenuBar>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QTabBar>
#include <QTest>

#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/InTheFrame.h"
#include "app/ProjectWindow.h"
#include "app/StoredBytes.h"
#include "bookings/CBuchung.h"
#include "controls/CTreeEntryListctrl.h"
#include "controls/CTreeFormView.h"
#include "layout_defaults/DefaultWorkspaceLayout.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Options.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int Accounts = Pane::Ubersicht_Konten, Dependent = Pane::von_Buchung_abhangige_Konten;

class Layout : public testing::Test {
protected:
    Layout() { Start(); }
    ~Layout() override {
        m_frame.reset();
        g_Options.ResetToDefaults();
    }

    // The screen of the tests is small, so the frame gets a size of its own.
    void Start(QSize size = {1500, 1050}) {
        m_frame.reset();
        m_frame = std::make_unique<CMainFrame>();
        if (size.isValid()) m_frame->setWindowState({}), m_frame->resize(size);
        m_frame->show();
        Rest();
    }
    void Restart() { m_frame->close(), Start(); }
    void Resize(int width, int height) { m_frame->resize(width, height), Rest(); }
    static void Rest() { QTest::qWait(10); }
    ProjectWindow& OpenExample() {
        EXPECT_TRUE(m_frame->OpenExample());
        m_frame->activateWindow();
        Rest();
        return *m_frame->GetActiveProject();
    }

    QDockWidget& Dock(int pane) { return *m_frame->findChild<QDockWidget*>(QString::number(pane)); }
    bool InSight(int pane) { return !m_frame->GetPane(pane).visibleRegion().isEmpty(); }
    size_t CountRows(int pane) { return GetPaneList(pane).GetRows().size(); }
    static QAbstractButton* FindButton(QWidget& in, const QString& text) {
        for (QAbstractButton* button : in.findChildren<QAbstractButton*>())
            if (button->isVisible() && button->text() == text) return button;
        return nullptr;
    }
    QAbstractButton* EdgeTab(int pane) { return FindButton(m_frame->GetPanes(), Dock(pane).windowTitle()); }
    void Click(QWidget* widget) {
        ASSERT_TRUE(widget);
        QTest::mouseClick(widget, Qt::LeftButton), Rest();
    }
    void PressInTitle(int pane, const QString& text) {
        Click(FindButton(*m_frame->GetPane(pane).parentWidget(), text));
    }
    // Drags the left edge of a pane at the right.
    void Widen(int pane, int by) {
        QWidget* site = Dock(pane).parentWidget();
        const QPoint from = Dock(pane).pos() + QPoint(-2, 50), to = from - QPoint(by, 0);
        QTest::mousePress(site, Qt::LeftButton, {}, from);
        QTest::mouseMove(site, to), Rest();
        QTest::mouseRelease(site, Qt::LeftButton, {}, to), Rest();
    }

    void ExpectShipped() {
        for (const DockPane& pane : GetDockPanes()) {
            EXPECT_EQ(m_frame->IsPaneShown(pane.Id), pane.Id == Pane::Muster || pane.Id == Dependent) << pane.Id;
            EXPECT_FALSE(Dock(pane.Id).isFloating() || EdgeTab(pane.Id)) << pane.Id;
        }
        const QRect site = Dock(Dependent).parentWidget()->rect();
        EXPECT_EQ(Dock(Pane::Muster).geometry().topRight(), site.topRight());
        EXPECT_EQ(Dock(Pane::Muster).width(), 263);
        EXPECT_EQ(Dock(Dependent).geometry(), QRect(0, site.height() - 143, site.width(), 143));
    }
    void Rearrange() {
        Widen(Pane::Muster, 100);
        PressInTitle(Pane::Muster, u"Auto-hide"_s);
        PressInTitle(Dependent, u"Float"_s);
        Dock(Dependent).setGeometry(50, 60, 400, 200);
        m_frame->SendCommand(Cmd::ShowBelege);
        Rest();
    }

    OwnSettings m_settings;
    ScriptedUser m_user;
    std::unique_ptr<CMainFrame> m_frame;
};

}  // namespace

TEST_F(Layout, APaneComesWithItsShippedSizeButBoundedAndLeavesTheOthersTheirs) {
    ExpectShipped();
    // The pane of the accounts comes beside the other one, with more room for its many rows and columns.
    m_frame->ShowPane(Accounts);
    EXPECT_EQ(Dock(Accounts).height(), 317);
    EXPECT_EQ(Dock(Dependent).height(), 317);
    EXPECT_EQ(Dock(Accounts).y(), Dock(Dependent).y());
    EXPECT_GT(Dock(Accounts).width(), Dock(Dependent).width() * 1.5);
    m_frame->ShowPane(Accounts, false);
    ExpectShipped();

    Resize(1311, 750);
    m_frame->ShowPane(Pane::Belege), m_frame->ShowPane(Pane::Terminkalender);
    // The tree and the form get their room first.
    EXPECT_NEAR(OpenExample().width(), 230 + ProjectWindow::FormRoom, 2);
    m_frame->ShowPane(Pane::Muster, false);
    EXPECT_EQ(Dock(Pane::Belege).geometry().topRight(), QPoint(1311 / 5 - 1, 0));
    EXPECT_EQ(Dock(Pane::Terminkalender).height(), 144);
    EXPECT_TRUE(InSight(Dependent));
}

TEST_F(Layout, TheSeededWindowIsMaximisedWhereItDoesNotFit) {
    SeedDefaultWorkspaceLayout();
    ASSERT_LT(m_frame->screen()->availableSize().width(), 1171);
    Start({});
    EXPECT_TRUE(m_frame->isMaximized());

    // Left, top, right, bottom.
    m_settings.Set("Settings\\WindowPlacement", "MainWindowRect",
                   std::vector<uint8_t>{20, 0, 0, 0, 30, 0, 0, 0, 0xBC, 2, 0, 0, 0x26, 2, 0, 0});
    Start({});
    EXPECT_FALSE(m_frame->isMaximized());
    EXPECT_EQ(m_frame->pos(), QPoint(20, 30));
    EXPECT_NEAR(m_frame->width(), 680, 10);

    m_frame->resize(600, 400), m_frame->close();
    Start({});
    EXPECT_EQ(m_frame->size(), QSize(600, 400));
}

TEST_F(Layout, InANarrowWindowPanesAndTreeGiveWayBeforeTheFormAndComeBack) {
    ProjectWindow& project = OpenExample();
    const int tree = project.GetTree().width();
    Resize(980, 700);
    EXPECT_EQ(project.GetForm().width(), ProjectWindow::FormRoom);
    EXPECT_LT(Dock(Pane::Muster).width(), 200);
    EXPECT_LT(project.GetTree().width(), 200);
    Resize(1500, 1050);
    ExpectShipped();
    EXPECT_EQ(project.GetTree().width(), tree);

    // A pane that the user has dragged into the form's room keeps its width.
    Widen(Pane::Muster, 500);
    Resize(1510, 1050);
    EXPECT_EQ(Dock(Pane::Muster).width(), 763);
}

TEST_F(Layout, TheCommandOfAPaneBehindAnotherTabRaisesIt) {
    m_frame->SendCommand(Cmd::ShowUbersicht_Konten), m_frame->SendCommand(Cmd::ShowMeldungen);
    ASSERT_FALSE(InSight(Accounts));
    m_frame->activateWindow();
    GetPaneList(Pane::Meldungen).setFocus();
    m_frame->SendCommand(Cmd::ShowUbersicht_Konten);
    EXPECT_TRUE(InSight(Accounts));
    EXPECT_TRUE(GetPaneList(Accounts).hasFocus()) << "the keys stay in sight";
    m_frame->SendCommand(Cmd::ShowUbersicht_Konten);
    EXPECT_FALSE(m_frame->IsPaneShown(Accounts));
    EXPECT_TRUE(InSight(Pane::Meldungen));
}

TEST_F(Layout, ManyTabsKeepTheirWholeTitlesWithoutWideningTheWindow) {
    for (const DockPane& pane : GetDockPanes()) m_frame->ShowPane(pane.Id);
    Resize(1000, 1050);
    EXPECT_EQ(m_frame->width(), 1000);
    const auto bars = Dock(Accounts).parentWidget()->findChildren<QTabBar*>(Qt::FindDirectChildrenOnly);
    const QTabBar& tabs = *std::ranges::max(bars, {}, &QTabBar::count);
    ASSERT_EQ(tabs.count(), 9);
    for (int i = 0; i < tabs.count(); ++i)
        EXPECT_GT(tabs.tabRect(i).width(), tabs.fontMetrics().horizontalAdvance(tabs.tabText(i)) + 16) << i;
}

TEST_F(Layout, APaneFloatedByItsButtonLeavesItsPlaceAndLaterComesWhereItWasPut) {
    const QRect docked(Dock(Dependent).mapToGlobal(QPoint()), Dock(Dependent).size());
    PressInTitle(Dependent, u"Float"_s);
    EXPECT_FALSE(Dock(Dependent).geometry().intersects(docked));
    Dock(Dependent).setGeometry(50, 60, 400, 200), Rest();
    PressInTitle(Dependent, u"Dock"_s);
    ExpectShipped();
    PressInTitle(Dependent, u"Float"_s);
    EXPECT_EQ(Dock(Dependent).geometry(), QRect(50, 60, 400, 200));
}

TEST_F(Layout, MessagesChosenFromTheListOfPanesTellWhatIsWrong) {
    ForEach<CBuchung>(OpenExample().GetDocument().GetRootEntry(), [](CBuchung& booking) {
        ChangeEntry(booking, [&] { booking.SetKonto(Soll, "Nowhere"); }, {.Ask = Asked::Nobody});
    });
    ASSERT_EQ(CountRows(Pane::Meldungen), 0u);
    const std::unique_ptr<QMenu> list(static_cast<QMainWindow&>(*m_frame).createPopupMenu());
    for (QAction* item : list->actions())
        if (item->text() == Dock(Pane::Meldungen).windowTitle()) item->trigger();
    Rest();
    EXPECT_TRUE(InSight(Pane::Meldungen));
    const size_t faults = CountRows(Pane::Meldungen);
    EXPECT_GT(faults, 0u);

    // The messages are also listed when the project comes back to the front.
    ProjectWindow& other = OpenExample();
    const auto countSoon = [&](size_t wanted) {
        return QTest::qWaitFor([&] { return CountRows(Pane::Meldungen) == wanted; });
    };
    EXPECT_TRUE(countSoon(0));
    m_frame->CloseProject(other);
    EXPECT_TRUE(countSoon(faults));
}

TEST_F(Layout, TheToolbarMenuListsBarsPanesAndCustomizeApartAtEveryOpening) {
    const QList<QAction*> menus = m_frame->menuBar()->actions();
    QMenu* menu = (*std::ranges::find(menus, u"&Toolbar"_s, &QAction::text))->menu();
    for (int opening = 0; opening < 2; ++opening) {
        Q_EMIT menu->aboutToShow();
        std::vector<int> groups{0};
        for (const QAction* item : menu->actions()) item->isSeparator() ? groups.push_back(0) : void(++groups.back());
        EXPECT_EQ(groups, (std::vector{7, 15, 1}));
    }
}

TEST_F(Layout, AnAutoHiddenPaneCountsAsShownAndComputesOnlyWhileItIsOpen) {
    m_frame->ShowPane(Accounts);
    PressInTitle(Accounts, u"Auto-hide"_s);
    ProjectWindow& project = OpenExample();
    m_frame->SendCommand(Cmd::Refresh);
    EXPECT_TRUE(m_frame->GetCommandState(Cmd::ShowUbersicht_Konten).IsChecked());
    EXPECT_FALSE(InSight(Accounts));
    EXPECT_EQ(CountRows(Accounts), 0u);

    const std::pair<const char*, std::function<void()>> waysOut[] = {
        {"its tab", [&] { Click(EdgeTab(Accounts)); }},
        {"Escape", [&] { QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape); }},
        {"the focus", [&] { project.GetTree().setFocus(); }},
        {"a click on what takes no focus", [&] { Click(Dock(Pane::Muster).titleBarWidget()); }},
    };
    const QSize size = project.size();
    for (const auto& [name, leave] : waysOut) {
        SCOPED_TRACE(name);
        m_frame->activateWindow(), project.GetTree().setFocus(), Rest();
        Click(EdgeTab(Accounts));
        EXPECT_TRUE(InSight(Accounts) &&
                    m_frame->GetPane(Accounts).parentWidget()->isAncestorOf(QApplication::focusWidget()));
        EXPECT_GT(CountRows(Accounts), 0u);
        EXPECT_EQ(project.size(), size);
        leave();
        EXPECT_FALSE(InSight(Accounts));
        EXPECT_TRUE(project.GetTree().hasFocus());
    }

    m_frame->SendCommand(Cmd::ShowUbersicht_Konten);
    // The pane stays open when the part with the focus vanishes, as when a voucher of another kind comes.
    for (QWidget* part : m_frame->GetPane(Accounts).parentWidget()->findChildren<QWidget*>())
        if (part->focusPolicy() & Qt::TabFocus) part->hide();
    EXPECT_TRUE(InSight(Accounts));
    PressInTitle(Accounts, u"Keep open"_s);
    project.GetTree().setFocus();
    EXPECT_TRUE(InSight(Accounts) && !EdgeTab(Accounts));
    EXPECT_EQ(Dock(Accounts).height(), 317);
}

TEST_F(Layout, PlacesAndSizesSurviveARestartAndSoDoesAReset) {
    Rearrange();
    m_frame->SendCommand(Cmd::ShowBelege);
    Resize(1500, 600);
    // Restarts twice, and shows or moves no pane in between: the stored layout must survive that too.
    Restart(), Restart();
    EXPECT_TRUE(Dock(Dependent).isFloating() && InSight(Dependent));
    EXPECT_EQ(Dock(Dependent).geometry(), QRect(50, 60, 400, 200));
    EXPECT_FALSE(InSight(Pane::Muster) || m_frame->IsPaneShown(Pane::Belege));
    Click(EdgeTab(Pane::Muster));
    EXPECT_EQ(m_frame->GetPane(Pane::Muster).parentWidget()->width(), 363);

    g_Options.Layout_beim_Beenden_speichern = false;
    m_frame->SendCommand(Cmd::ResetLayout), Rest();
    ExpectShipped();
    // A second after its start, the frame looks after the windows that floated then. This pane has been docked since.
    QTest::qWait(1000);
    // The pane that floated gives way like the others.
    Resize(1500, 420);
    EXPECT_LT(Dock(Dependent).height(), 143);
    Resize(1500, 1050);
    Rearrange();
    Restart();
    ExpectShipped();
}

TEST_F(Layout, PanesInARowKeepTheirWidthsWhenTheWindowOpensSmallAndGrows) {
    m_frame->ShowPane(Accounts), Rest();
    const int width = Dock(Accounts).width();
    m_frame->close(), Start({700, 500});
    Resize(1500, 1050);
    EXPECT_NEAR(Dock(Accounts).width(), width, 2);
}

TEST_F(Layout, WhatLayOnAScreenThatIsGoneComesBack) {
    Rearrange();
    PressInTitle(Pane::Belege, u"Float"_s);
    for (const int pane : {Dependent, +Pane::Belege}) Dock(pane).setGeometry(5000, -900, 400, 200);
    m_frame->ShowPane(Pane::Belege, false);
    m_frame->setGeometry(-4000, 100, 700, 500);
    m_frame->close();
    Start({});
    m_frame->ShowPane(Pane::Belege);
    for (QWidget* window : std::initializer_list<QWidget*>{m_frame.get(), &Dock(Dependent), &Dock(Pane::Belege)})
        EXPECT_TRUE(window->screen()->availableGeometry().contains(window->geometry()));
}

// In an older layout, a pane that came to the bottom was stacked above those already there.
TEST_F(Layout, AnOlderOneIsTakenOver) {
    constexpr int Calendar = Pane::Terminkalender;
    for (const bool arranged : {false, true}) {
        SCOPED_TRACE(arranged);
        m_frame->SendCommand(Cmd::ResetLayout), Rest();
        auto* site = static_cast<QMainWindow*>(Dock(Dependent).parentWidget());
        site->splitDockWidget(&Dock(Calendar), &Dock(Dependent), Qt::Vertical);
        m_frame->ShowPane(Calendar, arranged), Rest();
        Widen(Pane::Muster, 100);
        m_frame->close();
        const QByteArray bytes = ReadWorkspaceBytes("WindowLayout");
        // An older layout lacks the widths of panes side by side, which stand at the end.
        QByteArray widths;
        QDataStream stream(&widths, QIODevice::WriteOnly);
        QMap<QString, int> none;
        for (const DockPane& pane : GetDockPanes()) none[QString::number(pane.Id)] = 0;
        stream << none;
        StoreWorkspaceBytes("WindowLayout", bytes.chopped(widths.size()));
        Start();
        EXPECT_EQ(Dock(Pane::Muster).width(), 363);
        EXPECT_EQ(m_frame->IsPaneShown(Calendar), arranged);
        m_frame->ShowPane(Calendar), Rest();
        EXPECT_EQ(Dock(Calendar).y() < Dock(Dependent).y(), arranged);
    }
}

TEST_F(Layout, AWholeBookingFitsTheCommonestSmallScreen) {
    Resize(1366, 748);
    ProjectWindow& project = OpenExample();
    ASSERT_TRUE(project.GetSelectedEntry()->As<CBuchung>());
    EXPECT_EQ(project.GetTree().width(), 400);
    const auto expectWhole = [&](int pane) {
        EXPECT_EQ(project.GetForm().findChild<QScrollArea*>()->verticalScrollBar()->maximum(), 0) << pane;
    };
    for (const int pane : {0, Accounts, +Pane::Meldungen}) {
        if (pane) m_frame->ShowPane(pane), Rest();
        expectWhole(pane);
    }
    // Another desktop may have a thicker title bar, which leaves the frame less height.
    Resize(1366, 720);
    expectWhole(0);
    m_frame->SendCommand(Cmd::NewBuchung), Rest();
    ASSERT_TRUE(project.GetSelectedEntry()->FindParent<CBuchung>());
    expectWhole(0);
}

TEST_F(Layout, AVoucherComesBesideTheFormUntilTheUserDocksIt) {
    constexpr int Viewer = Pane::Dokumentenansicht;
    Resize(1366, 748);
    ProjectWindow& project = OpenExample();
    const auto place = [](QWidget& of) { return QRect(of.mapToGlobal(QPoint()), of.size()); };
    const auto toggle = [&](int pane) { m_frame->SendCommand(pane), Rest(); };
    // A pane that was shown before in the viewer's group does not pass its height on to the viewer.
    toggle(Cmd::ShowUbersicht_Konten), toggle(Cmd::ShowUbersicht_Konten);
    toggle(Cmd::ShowDokumentenansicht);
    ASSERT_TRUE(Dock(Viewer).isFloating());
    const QRect viewer = place(Dock(Viewer));
    EXPECT_TRUE(viewer.width() >= 400 && viewer.height() >= 300);
    for (QWidget* free :
         std::initializer_list<QWidget*>{project.GetForm().GetSheet().Get<QTabWidget>(5554), &Dock(Dependent)})
        EXPECT_FALSE(viewer.intersects(place(*free)));

    // Wherever the viewer lies over the tree, the selected row is in sight.
    CProjectTree& tree = project.GetTree();
    const auto giveWay = [&] { project.KeepTreeInSight(m_frame->GetPanes().GetFloating()), Rest(); };
    const auto expectRowInSight = [&] {
        const QRect row = tree.visualRect(tree.currentIndex());
        EXPECT_TRUE(tree.viewport()->rect().contains(row));
        EXPECT_FALSE(place(Dock(Viewer)).intersects(row.translated(tree.viewport()->mapToGlobal(QPoint()))));
    };
    QTest::keyClick(&tree, Qt::Key_End);
    for (const int top : {viewer.top(), place(*tree.parentWidget()).top(), viewer.top()}) {
        Dock(Viewer).move(viewer.left(), top), giveWay(), expectRowInSight();
        for (const Qt::Key key : {Qt::Key_Home, Qt::Key_End}) QTest::keyClick(&tree, key), expectRowInSight();
    }
    toggle(Cmd::ShowDokumentenansicht), giveWay();
    EXPECT_EQ(tree.height(), tree.parentWidget()->height());
    toggle(Cmd::ShowDokumentenansicht);

    // The tree keeps its size under a window that leaves rows in sight both above and below.
    const QRect whole = place(*tree.parentWidget());
    project.KeepTreeInSight({whole.adjusted(0, 150, 0, -150)});
    tree.parentWidget()->layout()->activate();
    EXPECT_EQ(place(tree), whole);

    PressInTitle(Viewer, u"Dock"_s);
    toggle(Cmd::ShowDokumentenansicht), toggle(Cmd::ShowDokumentenansicht);
    EXPECT_FALSE(Dock(Viewer).isFloating());
    EXPECT_EQ(Dock(Viewer).y(), Dock(Dependent).y());
    Restart();
    EXPECT_TRUE(m_frame->IsPaneShown(Viewer) && !Dock(Viewer).isFloating());
}

TEST_F(Layout, ANarrowTitleCutsItsNameAndNothingElse) {
    OpenExample();
    const auto expectAllInSight = [](const QWidget& title) {
        int end = 0;
        for (int i = 0; i < title.layout()->count(); ++i) {
            const QLayoutItem& part = *title.layout()->itemAt(i);
            if (part.isEmpty()) continue;
            EXPECT_GE(part.geometry().x(), end);
            EXPECT_GE(part.geometry().width(), part.minimumSize().width());
            end = part.geometry().right() + 1;
        }
        EXPECT_LE(end, title.width());
    };
    for (const int pane : {Accounts, int(Pane::Ubersicht_Buchungen), int(Pane::Dokumentenansicht)}) {
        m_frame->ShowPane(pane), Rest();
        QWidget& title = *Dock(pane).titleBarWidget();
        title.resize(title.minimumSizeHint());
        title.layout()->activate();
        expectAllInSight(title);
    }
    // A document follows a picture, which has no head.
    QWidget& head = *m_frame->GetPane(Pane::Dokumentenansicht).GetHead();
    head.hide(), Rest();
    Dock(Pane::Dokumentenansicht).resize(230, 300), Rest();
    head.show();
    EXPECT_TRUE(QTest::qWaitFor([&] { return head.width() >= head.minimumSizeHint().width(); }));
    expectAllInSight(*head.parentWidget());
}

TEST_F(Layout, ADamagedLayoutGivesTheShippedOne) {
    Rearrange();
    m_frame->close();
    const std::vector<uint8_t> whole = m_settings.GetBytes("Settings", "WindowLayout");
    std::vector<uint8_t> changed = whole;
    changed.at(whole.size() / 2) ^= 0x40;
    for (const auto& bytes : {changed, {whole.begin(), whole.end() - 9}, {whole.begin(), whole.begin() + 2}}) {
        m_settings.Set("Settings", "WindowLayout", bytes);
        Start();
        ExpectShipped();
    }
}
