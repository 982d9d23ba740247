#include "app/Selection.h"

#include "app/CMainFrame.h"
#include "app/ProjectWindow.h"
#include "controls/CTreeFormView.h"

CTreeEntry* GetSelectedAsTyped() {
    ProjectWindow* window = g_pMainFrame->GetActiveProject();
    return window && window->GetForm().HandOver() ? window->GetSelectedEntry() : nullptr;
}

void SelectAgain() {
    if (g_Session.SelectedEntry) g_Session.SelectedEntry->OnSelected();
}
