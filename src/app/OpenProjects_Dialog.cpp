// Window management: the list of the open projects, to bring one to the front, and to save or close several.
#include <QHeaderView>
#include <QPointer>
#include <QTreeWidget>

#include "app/CMainFrame.h"
#include "app/FrameCommands.h"
#include "app/ProjectWindow.h"
#include "controls/CDialogEx.h"
#include "controls/QtText.h"
#include "resources/menus.h"
#include "resources/strings/frame.h"
#include "resources/strings/open_projects.h"
#include "tree/CTreeDocument.h"
#include "util/Paths.h"

namespace {

class OpenProjects_Dialog : public CDialogEx {
public:
    explicit OpenProjects_Dialog(CMainFrame& frame) : CDialogEx(LoadStr(Str::ManageWindows)), m_frame(frame) {
        m_list->setHeaderLabels({ToQt(LoadStr(Str::OpenProjectName)), ToQt(LoadStr(Str::OpenProjectPath))});
        m_list->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
        m_list->setRootIsDecorated(false);
        m_list->setSelectionMode(QAbstractItemView::ExtendedSelection);
        m_list->setMinimumSize(640, 160);
        m_list->setMaximumHeight(360);
        GetContents().addWidget(m_list);

        GetButtons().setStandardButtons(QDialogButtonBox::Ok);
        m_activate = AddButton(Str::ActivateProject, [this] { Activate(); });
        m_save = AddButton(Str::SaveMarkedProjects, [this] { RunOnMarked(Cmd::Save); });
        m_close = AddButton(Str::CloseMarkedProjects, [this] { RunOnMarked(Cmd::CloseProject); });
        connect(m_list, &QTreeWidget::activated, this, [this] { Activate(); });
        connect(m_list, &QTreeWidget::itemSelectionChanged, this, [this] { EnableButtons(); });
        Fill({frame.GetActiveProject()});
    }

private:
    using Projects = QList<QPointer<ProjectWindow>>;

    QPushButton* AddButton(StringId text, std::function<void()> run) {
        QPushButton* button = GetButtons().addButton(ToQt(LoadStr(text)), QDialogButtonBox::ActionRole);
        connect(button, &QPushButton::clicked, this, std::move(run));
        return button;
    }

    void Fill(const Projects& marked) {
        m_list->clear();
        for (ProjectWindow* project : m_frame.GetProjects()) {
            const CString& path = project->GetDocument().GetPathName();
            const CString name = project->GetName();
            auto row = new QTreeWidgetItem(
                m_list, {ToQt(project->HasChanges() ? name + " *" : name), QString::fromStdString(ToRealText(path))});
            if (marked.contains(project))
                m_list->setCurrentItem(row, 0, QItemSelectionModel::Select | QItemSelectionModel::Rows);
        }
        EnableButtons();
    }

    Projects GetMarked() const {
        Projects marked;
        int row = 0;
        for (ProjectWindow* project : m_frame.GetProjects())
            if (const QTreeWidgetItem* item = m_list->topLevelItem(row++); item && item->isSelected())
                marked << project;
        return marked;
    }

    void EnableButtons() {
        const qsizetype marked = GetMarked().size();
        m_activate->setEnabled(marked == 1);
        m_save->setEnabled(marked > 0);
        m_close->setEnabled(marked > 0);
    }

    void Activate() {
        const Projects marked = GetMarked();
        if (marked.size() != 1) return;
        m_frame.BringToFront(*marked[0]);
        accept();
    }

    // Each project comes to the front for the command. If one refuses, or the user cancels, it stays in front, and the
    // rest is left out.
    void RunOnMarked(int command) {
        const Projects marked = GetMarked();
        const QPointer front = m_frame.GetActiveProject();
        const bool all = std::ranges::all_of(marked, [&](const QPointer<ProjectWindow>& project) {
            m_frame.BringToFront(*project);
            m_frame.SendCommand(command);
            return !project ||
                   (command == Cmd::Save && !project->HasChanges() && !project->GetDocument().GetPathName().empty());
        });
        if (all && front) m_frame.BringToFront(*front);
        Fill(marked);
    }

    CMainFrame& m_frame;
    QTreeWidget* m_list = new QTreeWidget;
    QPushButton *m_activate, *m_save, *m_close;
};

const FrameCommands g_commands({{Cmd::ManageWindows, [] { OpenProjects_Dialog(*g_pMainFrame).DoModal(); }}});

}  // namespace
