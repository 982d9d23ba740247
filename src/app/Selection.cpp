#include "app/Selection.h"

#include <QApplication>

#include "app/CMainFrame.h"
#include "app/FramePanes.h"
#include "app/ProjectWindow.h"
#include "controls/CTreeEntryListctrl.h"
#include "controls/CTreeFormView.h"

CTreeEntry* GetMeant() {
    const PaneContents* pane = g_pMainFrame->GetPanes().FindWith(QApplication::focusWidget());
    const auto* list = pane ? pane->findChild<CTreeEntryListctrl*>() : nullptr;
    return list ? list->GetMeant() : g_Session.SelectedEntry.get();
}

CTreeEntry* GetMeantAsTyped() {
    // The entry is found first, since a question that comes up meanwhile takes the focus.
    const WeakEntry<> entry(GetMeant());
    ProjectWindow* window = g_pMainFrame->GetActiveProject();
    return window && window->GetForm().HandOver() ? entry.get() : nullptr;
}

void SelectAgain() {
    if (g_Session.SelectedEntry) g_Session.SelectedEntry->OnSelected();
}
