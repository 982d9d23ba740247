// The main window: menus, toolbars, docking panes and a tab for every open project. It routes commands, keeps the clock
// of the deferred jobs, and remembers its own layout.
#pragma once

#include <QMainWindow>
#include <QTimer>
#include <map>

#include "app/Accelerators.h"
#include "controls/DataFormats.h"
#include "controls/TypingGuard.h"
#include "panes/DockPanes.h"
#include "platform/Menu.h"

class CTreeDocument;
class CaptionBar;
class DesktopPrinter;
class FramePanes;
class FrameToolbars;
class InfoWindows;
class ProjectWindow;
class QMenu;
class QStackedWidget;

class CMainFrame : public QMainWindow {
    Q_OBJECT

public:
    CMainFrame();
    ~CMainFrame() override;

    // Opens the project, or brings it to the front when it is open. False when that failed; the user has been told.
    bool OpenDocumentFile(const CString& path);
    // Opens an untitled copy, so that nobody keeps books in the program's folder. Its newest booking is selected.
    bool OpenExample();
    // Offers the unsaved projects that were open when the program was cut off, except for this one.
    void RestoreOthers(const CString& opened);
    ProjectWindow& AddProject(std::unique_ptr<CTreeDocument> document);
    // Null when no project is open.
    ProjectWindow* GetActiveProject() const;
    std::vector<ProjectWindow*> GetProjects() const;
    void BringToFront(ProjectWindow& project);
    // Takes over what is being entered and asks about unsaved changes first. False when the project stays open.
    bool CloseProject(ProjectWindow& project);

    // Runs the command unless it is disabled. False when it did not run or failed; an error is shown.
    bool SendCommand(int command);
    // Like SendCommand, for an item of a menu.
    void RunFromMenu(int command);
    CCmdUI GetCommandState(int command) const;
    // A popup menu with the state of each command, which runs what is chosen.
    std::unique_ptr<QMenu> CreatePopup(const CMenu& menu);

    // Panes by their number (DockPane).
    bool IsPaneShown(int id) const;
    void ShowPane(int id, bool on = true);
    PaneContents& GetPane(int id) const;
    FramePanes& GetPanes() const { return *m_panes; }

    InfoWindows& GetInfoWindows() const { return *m_infoWindows; }
    DesktopPrinter& GetPrinter() const { return *m_printer; }
    FrameToolbars& GetToolbars() const { return *m_toolbars; }

    // Shows the filter in the caption bar. Empty: every booking counts.
    void SetFilterText(const CString& text);
    // The look is given by the command that chooses it.
    static int GetApplicationLook();
    static void OnApplicationLook(int look);
    void ResetLayout();

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    QMenu* createPopupMenu() override;

private:
    QAction* GetAction(int command);
    void FillMenu(QMenu& menu, const std::vector<MenuItem>& items);
    void CreateMenus();
    void CreateCaptionBar();
    void LoadLayout();
    void SaveLayout();
    // At each tick of the clock: renews the panes, runs one deferred job, writes settings, and updates the toolbars and
    // the title.
    void OnTimer();
    void UpdateBars();
    void UpdateActions(const QList<QAction*>& actions);
    void UpdateTitle();
    bool MayClose(ProjectWindow& project);
    bool IsOwn(const QWidget* widget) const;
    bool IsInBookingForm(const QWidget* widget) const;

    SystemClipboard m_clipboard;
    Accelerators m_accelerators;
    std::map<int, QAction*> m_actions;
    FramePanes* m_panes = nullptr;
    QTabWidget* m_projects;
    QStackedWidget* m_client;
    CaptionBar* m_captionBar = nullptr;
    QByteArray m_defaultLayout;
    QTimer m_clock;
    TypingGuard m_typing;
    std::unique_ptr<InfoWindows> m_infoWindows;
    std::unique_ptr<DesktopPrinter> m_printer;
    FrameToolbars* m_toolbars = nullptr;
};

// Null while there is no main frame.
extern CMainFrame* g_pMainFrame;
