#include "app/Selection.h"

#include <QApplication>

#include "app/CMainFrame.h"
#include "app/ProjectWindow.h"
#include "controls/CTreeEntryListctrl.h"
#include "controls/CTreeFormView.h"

CTreeEntry* GetMeant() {
    const QWidget* focus = QApplication::focusWidget();
    const auto* list = qobject_cast<const CTreeEntryListctrl*>(focus);
    // It is in the field for searching above the list.
    if (!list && focus && focus->parentWidget())
        list = qobject_cast<CTreeEntryListctrl*>(focus->parentWidget()->property("list").value<QObject*>());
    return list ? list->GetMeant() : g_Session.SelectedEntry.get();
}

CTreeEntry* GetMeantAsTyped() {
    ProjectWindow* window = g_pMainFrame->GetActiveProject();
    return window && window->GetForm().HandOver() ? GetMeant() : nullptr;
}

void SelectAgain() {
    if (g_Session.SelectedEntry) g_Session.SelectedEntry->OnSelected();
}
