#include "app/CMainFrame.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QLineEdit>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QStackedWidget>
#include <QToolBar>

#include "app/CProjectTree.h"
#include "app/CaptionBar.h"
#include "app/CommandBar.h"
#include "app/DesktopPrinter.h"
#include "app/FrameCommands.h"
#include "app/FramePanes.h"
#include "app/FramePlacement.h"
#include "app/FrameToolbars.h"
#include "app/InfoWindows.h"
#include "app/ProjectWindow.h"
#include "app/StartPage.h"
#include "app/StoredBytes.h"
#include "bookings/CBuchung.h"
#include "controls/CTreeFormView.h"
#include "controls/Icons.h"
#include "controls/Keys.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "layout_defaults/DefaultWorkspaceLayout.h"
#include "platform/Clock.h"
#include "platform/Resources.h"
#include "platform/Settings.h"
#include "platform/Try.h"
#include "platform/UserInterface.h"
#include "project/CNeues_Projekt.h"
#include "resources/menus.h"
#include "resources/strings/frame.h"
#include "resources/strings/voucher_viewer.h"
#include "selftest/SelfTests.h"
#include "tree/CTreeDocument.h"
#include "tree/EmergencyCopy.h"
#include "tree/Session.h"
#include "util/CommandLine.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Jobs.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "util/RecentFiles.h"
#include "vouchers/Beleganzeige.h"

CMainFrame* g_pMainFrame = nullptr;

using namespace Qt::StringLiterals;

namespace {

const CString Layout = "WindowLayout", ApplicationLook = "ApplicationLook";
constexpr int ClockTick = 200;  // milliseconds

void Apply(QAction& action, const CCmdUI& state) {
    action.setEnabled(state.IsEnabled());
    action.setCheckable(state.IsCheckable());
    action.setChecked(state.IsChecked());
    if (!state.GetText().IsEmpty()) action.setText(ToQt(state.GetText()));
}

void AddBarsAndPanes(const CMainFrame& frame, QMenu& menu) {
    for (const CommandBar* bar : frame.GetToolbars().GetBars()) menu.addAction(bar->toggleViewAction());
    menu.addSeparator();
    menu.addActions(frame.GetPanes().GetListItems());
    frame.GetToolbars().AddCustomizeItem(menu);
}

// "Copy" and "Paste" belong to the text field with the focus, and else to an entry. So does "Delete" where a part of
// the text is marked: Tab marks all of it.
class TextField {
public:
    TextField() {
        QWidget* focus = QApplication::focusWidget();
        // When a picker has the focus, its edit takes the typing.
        if (auto* picker = qobject_cast<QComboBox*>(focus)) focus = picker->lineEdit();
        m_line = qobject_cast<QLineEdit*>(focus);
        m_memo = qobject_cast<QPlainTextEdit*>(focus);
    }

    bool Takes(int command) const {
        if (!m_line && !m_memo) return false;
        if (command != Cmd::Delete) return command == Cmd::Copy || command == Cmd::Paste;
        const QString marked = GetMarked();
        return !marked.isEmpty() && marked.size() < (m_line ? m_line->text() : m_memo->toPlainText()).size();
    }
    bool Can(int command) const {
        if (command == Cmd::Copy) return !GetMarked().isEmpty();
        return m_line ? !m_line->isReadOnly() : !m_memo->isReadOnly();
    }
    void Run(int command) const {
        QWidget* field = m_line;
        if (!field) field = m_memo;
        if (command != Cmd::Delete) {
            QMetaObject::invokeMethod(field, command == Cmd::Copy ? "copy" : "paste");
        } else {
            QKeyEvent key(QEvent::KeyPress, Qt::Key_Delete, {});
            QApplication::sendEvent(field, &key);
        }
    }

private:
    QString GetMarked() const { return m_line ? m_line->selectedText() : m_memo->textCursor().selectedText(); }
    QLineEdit* m_line;
    QPlainTextEdit* m_memo;
};

}  // namespace

CMainFrame::CMainFrame()
    : m_projects(new QTabWidget), m_client(new QStackedWidget), m_printer(std::make_unique<DesktopPrinter>()) {
    g_pMainFrame = this;
    // The look comes first, since some widgets keep the pictures of the style that they were made in.
    OnApplicationLook(GetApplicationLook());
    g_Session.g_Buchungsdatum = TruncatedToDay(GetCurrentTime());

    m_projects->setDocumentMode(true);
    m_projects->setTabsClosable(true);
    m_projects->setMovable(true);
    // When a project closes, the one that was in front before comes back, even if the closed one only came to the front
    // for a question.
    m_projects->tabBar()->setSelectionBehaviorOnRemove(QTabBar::SelectPreviousTab);
    // The user can drag an entry into another project over its tab.
    m_projects->tabBar()->setAcceptDrops(true);
    m_projects->tabBar()->setChangeCurrentOnDrag(true);
    connect(m_projects, &QTabWidget::tabCloseRequested, this,
            [this](int tab) { CloseProject(*static_cast<ProjectWindow*>(m_projects->widget(tab))); });
    connect(m_projects, &QTabWidget::currentChanged, this, [this] {
        if (ProjectWindow* project = GetActiveProject()) {
            project->Activate();
            // Typing goes on in the project's field that had the focus last, also after a look into a pane.
            if (QWidget* field = project->focusWidget()) field->setFocus(Qt::PopupFocusReason);
        }
        UpdateTitle();
        if (m_infoWindows) m_infoWindows->Refresh();
    });
    m_client->addWidget(new StartPage);
    m_client->addWidget(m_projects);
    setCentralWidget(m_panes = new FramePanes(*m_client, *this));
    m_panes->OnChosen = [this](const DockPane& pane) { m_infoWindows->ToggleInfoWindow(pane); };

    CreateMenus();
    m_toolbars = new FrameToolbars(*this);
    CreateCaptionBar();
    m_infoWindows = std::make_unique<InfoWindows>(*this);
    m_defaultLayout = saveState();
    LoadLayout();
    UpdateTitle();

    qApp->installEventFilter(this);
    g_Jobs.OnError = ShowException;
    if (HasCommandLineSwitch("Test")) RunSelfTests();
    connect(&m_clock, &QTimer::timeout, this, &CMainFrame::OnTimer);
    m_clock.start(ClockTick);
}

CMainFrame::~CMainFrame() {
    m_clock.stop();
    qApp->removeEventFilter(this);
    for (ProjectWindow* project : GetProjects()) delete project;
    m_infoWindows.reset();
    g_pMainFrame = nullptr;
}

// Projects

bool CMainFrame::OpenDocumentFile(const CString& path) {
    for (ProjectWindow* project : GetProjects()) {
        if (!IsSameFile(project->GetDocument().GetPathName(), path)) continue;
        m_projects->setCurrentWidget(project);
        return true;
    }
    auto document = std::make_unique<CTreeDocument>();
    if (!document->OnOpenDocument(path)) return false;
    AddProject(std::move(document));
    return true;
}

bool CMainFrame::OpenExample() {
    auto document = std::make_unique<CTreeDocument>();
    if (!document->ReadAsTemplate(CNeues_Projekt().GetDatei())) return false;
    document->SetModifiedFlag(false);
    AddProject(std::move(document)).SelectNewestBooking();
    return true;
}

void CMainFrame::RestoreOthers(const CString& opened) {
    for (auto& copy : EmergencyCopy::FindLeft()) {
        if (copy->GetFile().IsEmpty()) continue;
        if (const CString path = copy->Project; copy->HasPath()) {
            copy.reset();  // OpenDocumentFile looks for the copy again
            if (!IsSameFile(path, opened)) OpenDocumentFile(path);
        } else if (auto document = std::make_unique<CTreeDocument>(); document->Restore(std::move(copy))) {
            AddProject(std::move(document));
        }
    }
}

ProjectWindow& CMainFrame::AddProject(std::unique_ptr<CTreeDocument> document) {
    auto* project = new ProjectWindow(std::move(document));
    m_client->setCurrentWidget(m_projects);
    m_projects->setCurrentIndex(m_projects->addTab(project, {}));
    project->GetTree().setFocus();
    UpdateTitle();
    return *project;
}

ProjectWindow* CMainFrame::GetActiveProject() const { return static_cast<ProjectWindow*>(m_projects->currentWidget()); }

std::vector<ProjectWindow*> CMainFrame::GetProjects() const {
    std::vector<ProjectWindow*> projects;
    for (int i = 0; i < m_projects->count(); ++i)
        projects.push_back(static_cast<ProjectWindow*>(m_projects->widget(i)));
    return projects;
}

void CMainFrame::BringToFront(ProjectWindow& project) { m_projects->setCurrentWidget(&project); }

bool CMainFrame::MayClose(ProjectWindow& project) {
    // The project comes to the front, since questions and refusals are about it.
    if (project.HasChanges()) m_projects->setCurrentWidget(&project);
    return project.GetDocument().SaveModified();
}

bool CMainFrame::CloseProject(ProjectWindow& project) {
    if (!MayClose(project)) return false;
    HideBelegOf(project.GetDocument());
    delete &project;
    if (m_projects->count() == 0) {
        m_client->setCurrentIndex(0);
        SetFilterText({});
    }
    // Closing has emptied the lists of the panes, also of entries of the project in front.
    m_infoWindows->Refresh();
    UpdateTitle();
    return true;
}

void CMainFrame::UpdateTitle() {
    QString title = ToQt(LoadStr(Str::ProgramName));
    for (ProjectWindow* project : GetProjects()) {
        const CTreeDocument& document = project->GetDocument();
        const QString name = ToQt(project->GetName());
        const int tab = m_projects->indexOf(project);
        const QString label = document.IsModified() ? name + u" *"_s : name;
        if (m_projects->tabText(tab) != label) m_projects->setTabText(tab, label);
        m_projects->setTabToolTip(tab, ToQt(document.GetPathName()));
        // Qt replaces one "[*]" by its own mark; two stand for the text itself.
        if (project == GetActiveProject()) title += (document.IsModified() ? u"  [*][*]  - "_s : u"   - "_s) + name;
    }
    if (windowTitle() != title) setWindowTitle(title);
}

// Commands

CCmdUI CMainFrame::GetCommandState(int command) const {
    CCmdUI state(command);
    if (const TextField field; field.Takes(command)) {
        state.Enable(field.Can(command));
    } else if (ProjectWindow* project = GetActiveProject(); project && project->OnUpdateCommandUI(state)) {
        return state;
    } else if (const FrameCommand* own = FrameCommands::Find(command)) {
        own->Update ? own->Update(state) : state.Enable();
    }
    return state;
}

bool CMainFrame::SendCommand(int command) {
    bool done = false;
    Try([&] {
        if (!GetCommandState(command).IsEnabled()) return;
        ProjectWindow* project = GetActiveProject();
        if (const TextField field; field.Takes(command)) {
            field.Run(command);
        } else if (!project || !project->OnCommand(command)) {
            if (const FrameCommand* own = FrameCommands::Find(command)) own->Run();
        }
        done = true;
    });
    if (done) UpdateBars();
    return done;
}

// Whether the widget is in the main window or in the window of a floating pane, not in a dialog.
bool CMainFrame::IsOwn(const QWidget* widget) const {
    const QWidget* window = widget ? widget->window() : nullptr;
    return window == this || m_panes->HasPaneIn(window);
}

// Whether the widget is in the form of a booking, or of something that lies in one.
bool CMainFrame::IsInBookingForm(const QWidget* widget) const {
    const ProjectWindow* project = GetActiveProject();
    const CTreeEntry* entry = project ? project->GetSelectedEntry() : nullptr;
    return entry && (entry->IsA<CBuchung>() || entry->FindParent<CBuchung>()) &&
           project->GetForm().isAncestorOf(widget);
}

bool CMainFrame::eventFilter(QObject* receiver, QEvent* event) {
    if (event->type() != QEvent::KeyPress || QApplication::activePopupWidget() || QApplication::activeModalWidget())
        return false;
    auto& key = static_cast<QKeyEvent&>(*event);
    const auto* widget = qobject_cast<QWidget*>(receiver);
    if (!IsOwn(widget)) return false;
    // The voucher viewer and its list take only keys that scroll, zoom, copy or choose. After a look there, other keys
    // go to the field that had the focus before, but not to the tree, where the user was not typing.
    const PaneContents* pane = m_panes->FindWith(widget);
    const auto isList = [](const QWidget* one) { return qobject_cast<const QAbstractItemView*>(one) != nullptr; };
    const bool isTyping = key.key() > Qt::Key_Space && key.key() < (isList(widget) ? Qt::Key_Return : Qt::Key_Delete) &&
                          key.key() != Qt::Key_Escape &&
                          (!(key.modifiers() & Qt::ControlModifier) || key.matches(QKeySequence::SelectAll));
    if (QWidget* before = m_panes->GetLookedFrom();
        isTyping && pane && pane->IsOnlyLookedAt() && before && !isList(before)) {
        BringKeysTo(*before);
        before->setFocus(Qt::PopupFocusReason);
        return QApplication::sendEvent(before, event), true;
    }
    // Ctrl+Tab leads to another project, and not to another page of the form.
    if ((key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab) && key.modifiers() & Qt::ControlModifier) {
        static_cast<QObject*>(m_projects)->event(event);
        return BringKeysTo(*this), true;
    }
    // On the keypad "+" begins the next booking, so that the hand stays there. In other forms it may belong to a
    // formula.
    const bool isPlus = key.key() == Qt::Key_Plus && key.modifiers() == Qt::KeypadModifier;
    int command = isPlus && IsInBookingForm(widget) ? int(Cmd::InsertNextBooking) : m_accelerators.FindCommand(key);
    if (!command) return false;
    // In other programs Ctrl+F searches. Outside the form it must not move the date of a booking without being noticed.
    if (command == Cmd::NextDay && !IsInBookingForm(widget)) {
        // After a look at vouchers, the word that is typed next would go into the form. The message takes it.
        const Unasked unasked;
        if (pane && pane->IsOnlyLookedAt()) UserInterface::Current().ShowMessage(LoadStr(Str::NoSearchInVouchers));
        return true;
    }
    // Where no new booking can be made, as below an accepted one, the command begins the next booking.
    if (command == Cmd::NewBuchung && !GetCommandState(command).IsEnabled()) command = Cmd::InsertNextBooking;
    event->accept();
    // While the key is held down, these commands would make one booking after the other, or go on to the next one's
    // amount.
    const bool runsOnce = command == Cmd::NewBuchung || command == Cmd::InsertNextBooking || command == Cmd::GoToAmount;
    if (!runsOnce || !key.isAutoRepeat()) SendCommand(command);
    // The command may have taken a row from the list in which the next key moves on.
    if (pane) m_infoWindows->FollowChanges();
    return true;
}

void CMainFrame::OnTimer() {
    // During long work or a question, no entry may be asked for the state of a command.
    if (g_Jobs.IsHeld()) {
        // A question may stay open for hours, so the projects are still saved.
        for (ProjectWindow* project : GetProjects()) project->GetDocument().AutoSaveIfOverdue();
        return;
    }
    const Unasked unasked;
    m_infoWindows->FollowChanges();
    g_Jobs.ProcessNextJob();
    if (Settings::User().IsFlushDue()) Settings::User().Flush();
    if (ProjectWindow* project = GetActiveProject()) project->KeepTreeInSight(m_panes->GetFloating());
    UpdateBars();
}

void CMainFrame::UpdateBars() {
    UpdateTitle();
    m_panes->UpdateTabs();
    for (QToolBar* bar : findChildren<QToolBar*>())
        if (bar->isVisible()) UpdateActions(bar->actions());
}

void CMainFrame::UpdateActions(const QList<QAction*>& actions) {
    for (QAction* action : actions) {
        const int command = action->data().toInt();
        if (!command) continue;
        const CCmdUI state = GetCommandState(command);
        Apply(*action, state);
        if (IsRecentFileCommand(command)) action->setVisible(state.IsEnabled());
    }
}

// Menus and toolbars

// After a command that runs in a menu's own event, Qt takes the menu for the widget under the pointer. The widget below
// the menu would never be told that the pointer has gone, and stay lit.
void CMainFrame::RunFromMenu(int command) {
    SendCommand(command);
    const auto leave = [] {
        if (QWidget* below = QApplication::widgetAt(QCursor::pos()); below && below->underMouse()) {
            QEvent event(QEvent::Leave);
            QApplication::sendEvent(below, &event);
        }
    };
    QMetaObject::invokeMethod(this, leave, Qt::QueuedConnection);
}

QAction* CMainFrame::GetAction(int command) {
    QAction*& action = m_actions[command];
    if (action) return action;
    action = new QAction(GetCommandIcon(command), {}, this);
    action->setData(command);
    connect(action, &QAction::triggered, this, [this, command] { RunFromMenu(command); });
    return action;
}

void CMainFrame::FillMenu(QMenu& menu, const std::vector<MenuItem>& items) {
    for (const MenuItem& item : items) {
        if (item.IsSeparator()) {
            menu.addSeparator();
        } else if (!item.Items.empty()) {
            FillMenu(*menu.addMenu(ToQt(item.Text)), item.Items);
        } else if (item.Command == Cmd::ToolbarList) {
            // This item stands for the list of bars and panes.
            connect(&menu, &QMenu::aboutToShow, this, [this, &menu] {
                menu.clear();
                AddBarsAndPanes(*this, menu);
            });
        } else if (item.Command != Cmd::CaptionBar) {
            QAction* action = GetAction(item.Command);
            action->setText(ToQt(item.Text));
            menu.addAction(action);
        }
    }
    connect(&menu, &QMenu::aboutToShow, this, [this, &menu] { UpdateActions(menu.actions()); });
}

void CMainFrame::CreateMenus() {
    for (const MenuItem& item : LoadMenuResource(Menu::Main).Items)
        FillMenu(*menuBar()->addMenu(ToQt(item.Text)), item.Items);
}

std::unique_ptr<QMenu> CMainFrame::CreatePopup(const CMenu& items) {
    auto menu = std::make_unique<QMenu>(this);
    const std::function<void(QMenu&, const std::vector<MenuItem>&)> fill = [&](QMenu& popup, const auto& list) {
        for (const MenuItem& item : list) {
            if (item.IsSeparator()) {
                popup.addSeparator();
            } else if (!item.Items.empty()) {
                fill(*popup.addMenu(ToQt(item.Text)), item.Items);
            } else {
                // The same number may have another text and picture in each kind of menu.
                QAction* action = popup.addAction(GetCommandIcon(item.Command), ToQt(item.Text));
                Apply(*action, GetCommandState(item.Command));
                connect(action, &QAction::triggered, this, [this, command = item.Command] { RunFromMenu(command); });
            }
        }
    };
    fill(*menu, items.Items);
    return menu;
}

QMenu* CMainFrame::createPopupMenu() {
    auto* menu = new QMenu(this);
    AddBarsAndPanes(*this, *menu);
    return menu;
}

void CMainFrame::CreateCaptionBar() {
    addToolBarBreak();
    addToolBar(m_captionBar = new CaptionBar(*menuBar()));
}

void CMainFrame::SetFilterText(const CString& text) { m_captionBar->SetFilter(text); }

// Panes

bool CMainFrame::IsPaneShown(int id) const { return m_panes->IsShown(id); }

void CMainFrame::ShowPane(int id, bool on) { on ? m_panes->Show(id) : m_panes->Hide(id); }

PaneContents& CMainFrame::GetPane(int id) const { return m_panes->GetContents(id); }

// Layout

void CMainFrame::LoadLayout() {
    LoadWindowPlacement(*this);
    if (const QByteArray layout = ReadWorkspaceBytes(Layout); !layout.isEmpty()) {
        QDataStream stream(layout);
        QByteArray bars;
        stream >> bars;
        if (!m_panes->Restore(stream) || !restoreState(bars)) m_panes->Reset();
    }
    KeepInSight(*this);
}

void CMainFrame::SaveLayout() {
    if (!g_Options.Layout_beim_Beenden_speichern) return;
    SaveWindowPlacement(*this);
    QByteArray layout;
    QDataStream stream(&layout, QIODevice::WriteOnly);
    stream << saveState();
    m_panes->Save(stream);
    StoreWorkspaceBytes(Layout, layout);
}

void CMainFrame::ResetLayout() {
    WriteDefaultWorkspaceLayout();
    Settings::User().Remove(WorkspaceSection, Layout);
    m_toolbars->Reset();
    restoreState(m_defaultLayout);
    m_panes->Reset();
    for (const DockPane& pane : GetDockPanes())
        if (IsPaneShown(pane.Id)) m_infoWindows->TakeSelection(pane.Id);
}

int CMainFrame::GetApplicationLook() {
    return Settings::User().GetInt(WorkspaceSection, ApplicationLook, Cmd::Look2000);
}

void CMainFrame::OnApplicationLook(int look) {
    const bool dark = look == Cmd::LookBlack;
    ApplyLook(dark ? Look::Dark : Look::Light);
    Settings::User().Set(WorkspaceSection, ApplicationLook, dark ? Cmd::LookBlack : Cmd::Look2000);
}

void CMainFrame::closeEvent(QCloseEvent* event) {
    const ProjectWindow* front = GetActiveProject();
    for (ProjectWindow* project : GetProjects()) {
        if (MayClose(*project)) continue;
        event->ignore();
        return;
    }
    // The next start opens this one, and not one that was opened later for a look.
    if (front && !front->GetDocument().GetPathName().empty()) AddRecentFile(front->GetDocument().GetPathName());
    SaveLayout();
    g_Options.Save();
    m_toolbars->Save();
    m_printer->Save();
    Settings::User().Flush();
    event->accept();
}
