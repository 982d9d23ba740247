#include "app/ProjectWindow.h"

#include "tree/CTreeDocument.h"
#include "tree/Session.h"

ProjectWindow::ProjectWindow(std::unique_ptr<CTreeDocument> document)
    : m_document(std::move(document)), m_selected(&m_document->GetRootEntry()) {}

ProjectWindow::~ProjectWindow() {
    if (g_Session.ActiveDocument == m_document.get()) {
        g_Session.ActiveDocument = nullptr;
        g_Session.SelectedEntry = {};
    }
    m_document->OnCloseDocument();
}

void ProjectWindow::Activate() {
    g_Session.ActiveDocument = m_document.get();
    g_Session.SelectedEntry = m_selected;
    if (m_selected) m_selected->OnSelected();
}

bool ProjectWindow::OnCommand(int command) { return m_selected && m_selected->OnCommand(command); }

bool ProjectWindow::OnUpdateCommandUI(CCmdUI& state) { return m_selected && m_selected->OnUpdateCommandUI(state); }
