#include "app/FrameToolbars.h"

#include <QListWidget>
#include <QTest>
#include <QToolButton>
#include <QToolTip>
#include <QWindow>

#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/CommandBar.h"
#include "controls/QtText.h"
#include "layout_defaults/DefaultWorkspaceLayout.h"
#include "resources/menus.h"
#include "resources/toolbars.h"
#include "tree/Session.h"
#include "util/Options.h"
#include "util/Version.h"

using namespace Qt::StringLiterals;

namespace {

using Commands = std::vector<int>;
constexpr int Begin = Cmd::AccountGroupBegin, End = Cmd::AccountGroupEnd, Create = Cmd::CreateAccountGroup;
const Commands Shipped = {Begin, End, Create};

class Toolbars : public testing::Test {
protected:
    Toolbars() { Start(); }
    ~Toolbars() override {
        m_frame.reset();
        g_Options.ResetToDefaults();
    }

    void Start() {
        m_frame.reset();
        m_frame = std::make_unique<CMainFrame>();
        m_frame->show();
        QApplication::processEvents();
    }
    void Restart() {
        m_frame->close();
        Start();
    }
    CommandBar& Bar(int id = Toolbar::AccountGroup) { return *m_frame->findChild<CommandBar*>(QString::number(id)); }
    // The commands on the toolbar as the user sees them, with 0 for a separator.
    Commands Shown(int id = Toolbar::AccountGroup) {
        Commands shown;
        for (QAction* action : Bar(id).actions())
            if (action->isSeparator() || action->data().isValid()) shown.push_back(action->data().toInt());
        return shown;
    }
    QWidget* Button(int bar, int command) {
        return Bar(bar).widgetForAction(m_frame->GetToolbars().GetAction(command));
    }
    QDialog& Customize() {
        m_frame->SendCommand(Cmd::CustomizeLayout);
        return *m_frame->findChild<QDialog*>(QString(), Qt::FindDirectChildrenOnly);
    }
    template <class Widget>
    static Widget& WithText(const QList<Widget*>& widgets, const QString& start) {
        for (Widget* widget : widgets)
            if (widget->text().remove(u'&').startsWith(start)) return *widget;
        throw std::logic_error("Nothing reads " + FromQt(start));
    }
    void Press(const QString& text) { WithText(Customize().findChildren<QAbstractButton*>(), text).click(); }
    QListWidgetItem& Choose(const QString& label, const QString& text) {
        auto* list = static_cast<QListWidget*>(WithText(Customize().findChildren<QLabel*>(), label).buddy());
        QListWidgetItem* item = list->findItems(text, Qt::MatchExactly).value(0);
        if (!item) throw std::logic_error("No row reads " + FromQt(text));
        list->setCurrentItem(item);
        return *item;
    }

    OwnSettings m_settings;
    std::unique_ptr<CMainFrame> m_frame;
};

}  // namespace

TEST_F(Toolbars, StoredButtonsAreShownWithoutWhatMakesNoSense) {
    const struct {
        std::vector<ToolbarButton> Stored;
        Commands Shown;
    } cases[] = {
        {{{Create}, {Cmd::About}}, {Create, Cmd::About}},
        {{}, {}},
        {{{0}, {Begin}, {0}, {0}, {End}, {0}, {0}}, {Begin, 0, End}},
        {{{Begin}, {0}, {4711}, {0}, {End}, {Begin}, {Cmd::ToolbarList}}, {Begin, 0, End}},
        {{{Begin, true}, {0}, {End}, {0}, {Create, true}}, {End}},
    };
    m_frame->close();
    for (const auto& [stored, shown] : cases) {
        WriteToolbarButtons(Toolbar::AccountGroup, stored);
        Start();
        EXPECT_EQ(Shown(), shown);
    }
    const CString section = GetToolbarSection(Toolbar::AccountGroup);
    std::vector<uint8_t> bytes = m_settings.GetBytes(section, "Buttons");
    bytes.pop_back();
    m_settings.Set(section, "Buttons", bytes);
    Start();
    EXPECT_EQ(Shown(), Shipped);
}

TEST_F(Toolbars, TheSeededButtonsLookLikeThoseOfTheResources) {
    std::map<int, Commands> resources;
    for (const ToolbarResource& bar : LoadToolbars()) resources[bar.Id] = bar.Commands;
    Bar().Remove(0);
    m_frame->close();
    WriteDefaultWorkspaceLayout();
    Start();
    for (const auto& [id, commands] : resources) EXPECT_EQ(Shown(id), commands) << id;
}

TEST_F(Toolbars, ButtonsStayWhileTheLayoutIsSavedAndUntilAnotherVersionRuns) {
    const Commands own = {Cmd::About, Begin, End, Create};
    Bar().Insert(Cmd::About, 0);
    Bar().show();
    Restart();
    EXPECT_EQ(Shown(), own);

    g_Options.Layout_beim_Beenden_speichern = false;
    Bar().Remove(1);
    Restart();
    EXPECT_EQ(Shown(), own);

    m_settings.Set("COptions", "Version", GetProgramVersion() + " ");
    Start();
    EXPECT_EQ(Shown(), Shipped);
    EXPECT_TRUE(Bar().isVisible());
    Restart();
    EXPECT_EQ(m_settings.GetText("COptions", "Version"), GetProgramVersion());
    EXPECT_EQ(Shown(), Shipped);
}

TEST_F(Toolbars, TheDialogArrangesShowsAndResetsABar) {
    Choose(u"Toolbars"_s, u"Account structure"_s).setCheckState(Qt::Checked);
    EXPECT_TRUE(Bar().isVisible());
    Press(u"Add separator"_s);
    Choose(u"Menus"_s, u"Help"_s);
    Choose(u"Commands"_s, u"Contact/Questions"_s);
    Press(u"Add"_s);
    EXPECT_EQ(Shown(), (Commands{Begin, End, Create, 0, Cmd::Contact}));
    EXPECT_TRUE(m_frame->GetToolbars().GetAction(Cmd::Contact)->icon().isNull());
    EXPECT_EQ(static_cast<QToolButton*>(Button(Toolbar::AccountGroup, Cmd::Contact))->text(), u"Contact/Questions"_s);

    for (int i = 0; i < 6; ++i) Press(u"Move up"_s);
    Press(u"Move down"_s);
    EXPECT_EQ(Shown(), (Commands{Begin, Cmd::Contact, End, Create}));
    Choose(u"Buttons"_s, u"Account group end"_s);
    Press(u"Add"_s);
    EXPECT_EQ(Shown(), (Commands{Begin, End, Cmd::Contact, Create}));
    for (int i = 0; i < 6; ++i) Press(u"Remove"_s);
    EXPECT_EQ(Shown(), Commands{});
    Press(u"Reset toolbar"_s);
    EXPECT_EQ(Shown(), Shipped);

    Bar().toggleViewAction()->trigger();
    QApplication::processEvents();
    EXPECT_EQ(Choose(u"Toolbars"_s, u"Account structure"_s).checkState(), Qt::Unchecked);
}

TEST_F(Toolbars, TheSwitchesActAtOnceAndStayUntilTheLayoutIsReset) {
    const auto tip = [this] {
        QToolTip::hideText();
        EXPECT_TRUE(QTest::qWaitFor([] { return !QToolTip::isVisible(); }));
        QHelpEvent event(QEvent::ToolTip, {}, {});
        QApplication::sendEvent(Button(Toolbar::Standard, Cmd::Scan), &event);
        return QToolTip::isVisible() ? QToolTip::text() : QString();
    };
    const QSize small = Bar().iconSize();
    EXPECT_TRUE(tip().contains(u"F5"));
    Press(u"Shortcut keys"_s);
    EXPECT_TRUE(tip().contains(u"Starts the scanner") && !tip().contains(u"F5"));
    Press(u"Show tooltips"_s);
    Press(u"Large icons"_s);
    Bar().Remove(0);
    Restart();
    EXPECT_EQ(tip(), QString());
    EXPECT_GT(Bar().iconSize().width(), small.width());

    m_frame->SendCommand(Cmd::ResetLayout);
    EXPECT_TRUE(tip().contains(u"F5"));
    EXPECT_EQ(Bar().iconSize(), small);
    EXPECT_EQ(Shown(), Shipped);
}

TEST_F(Toolbars, TheListOfStandardHidesAButtonButNotItsMenuItem) {
    const Commands whole = Shown(Toolbar::Standard);
    const auto toggle = [this](const QString& text) {
        QMenu* list = Bar(Toolbar::Standard).findChild<QMenu*>();
        Q_EMIT list->aboutToShow();
        WithText(list->actions(), text).trigger();
    };
    toggle(u"Scan"_s);
    Bar(Toolbar::Standard).Remove(7);
    Restart();
    Commands first = Shown(Toolbar::Standard);
    first.resize(6);
    EXPECT_EQ(first, (Commands{Cmd::Save, 0, Cmd::Print, 0, Cmd::Copy, Cmd::Delete}));
    for (QAction* action : m_frame->findChildren<QAction*>())
        EXPECT_TRUE(action->data() != Cmd::Scan || action->isVisible());
    toggle(u"Scan"_s);
    toggle(u"Paste"_s);
    EXPECT_EQ(Shown(Toolbar::Standard), whole);
    toggle(u"Customize..."_s);
    EXPECT_TRUE(m_frame->GetToolbars().IsCustomizing());
}

TEST_F(Toolbars, AButtonIsPressedOnlyWithoutAltAndWithoutTheDialog) {
    QWidget* button = Button(Toolbar::Standard, Cmd::EnterSubordinate);
    QTest::mouseClick(button, Qt::LeftButton, Qt::AltModifier);
    EXPECT_FALSE(g_Session.g_bSubordinateBooking);
    QDialog& dialog = Customize();
    QTest::mouseClick(button, Qt::LeftButton);
    EXPECT_FALSE(g_Session.g_bSubordinateBooking);
    dialog.close();
    QTest::mouseClick(button, Qt::LeftButton);
    EXPECT_TRUE(std::exchange(g_Session.g_bSubordinateBooking, false));
}

TEST_F(Toolbars, AFloatingBarLeavesTheKeysToTheFrameAlsoAfterARestart) {
    CommandBar* bar = &Bar(Toolbar::Standard);
    const QPoint grip(4, bar->height() / 2), away(200, 250);
    QTest::mousePress(bar, Qt::LeftButton, {}, grip);
    for (const QPoint to : {away / 2, away}) QTest::mouseMove(bar, bar->mapFrom(m_frame.get(), to));
    QTest::mouseRelease(bar, Qt::LeftButton, {}, grip);
    for (int start = 0; start < 2; ++start, Restart()) {
        QTest::qWait(10);
        bar = &Bar(Toolbar::Standard);
        ASSERT_TRUE(bar->isFloating() && bar->isVisible()) << start;
        EXPECT_TRUE(bar->windowHandle()->flags() & Qt::WindowDoesNotAcceptFocus) << start;
    }
}

TEST_F(Toolbars, ADroppedButtonLandsAtTheNearerSideOfAnother) {
    const auto drop = [this](const DraggedButton& dragged, int onto, int offset) {
        QApplication::processEvents();
        const QPoint at = Button(Toolbar::AccountGroup, onto)->geometry().center() + QPoint(offset, 0);
        QDragEnterEvent enter(at, Qt::MoveAction, &dragged, Qt::LeftButton, {});
        QApplication::sendEvent(&Bar(), &enter);
        QDropEvent event(at, Qt::MoveAction, &dragged, Qt::LeftButton, {});
        QApplication::sendEvent(&Bar(), &event);
    };
    m_frame->insertToolBarBreak(&Bar());
    Bar().show();
    drop(DraggedButton(Begin, &Bar(), 0), End, 5);
    EXPECT_EQ(Shown(), (Commands{End, Begin, Create}));
    Bar().ShowButton(End, false);
    drop(DraggedButton(Cmd::Save, &Bar(Toolbar::Standard), 0), Create, -5);
    EXPECT_EQ(Shown(), (Commands{Begin, Cmd::Save, Create}));
    EXPECT_EQ(Shown(Toolbar::Standard).front(), Cmd::Scan);
}
