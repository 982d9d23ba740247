// The options are edited, stored, and shown wherever they count.
#include "app/CMainFrame.h"
#include "app/COptions_Dialog.h"
#include "app/FrameCommands.h"
#include "app/InfoWindows.h"
#include "app/ProjectWindow.h"
#include "app/Selection.h"
#include "controls/CTreeFormView.h"
#include "platform/Settings.h"
#include "resources/menus.h"
#include "tree/CTreeDocument.h"
#include "tree/Session.h"
#include "vouchers/Beleganzeige.h"

namespace {

void RenewProjects() {
    for (ProjectWindow* project : g_pMainFrame->GetProjects()) {
        project->ApplyTreeFont();
        project->GetForm().Reload();
        project->GetDocument().UpdateAllViews({.What = Hint::NewImages});
    }
}

// Renews the panes that follow the selection.
void RenewSelection(const COptions& before) {
    const auto changed = [&](auto option) { return g_Options.*option != before.*option; };
    if (changed(&COptions::Belegverzeichnis)) PostBelegfensterAktualisieren();
    // Otherwise the viewer keeps what it shows, which need not be the voucher of the selected entry.
    const bool otherVoucher = changed(&COptions::Belegverzeichnis) || changed(&COptions::Microsoft_Webviewer_verwenden);
    if (otherVoucher) g_Session.g_strLastBeleg.clear();
    if (otherVoucher || changed(&COptions::Informationsfenster_automatisch_aktualisieren)) SelectAgain();
}

void EditOptions() {
    InfoWindows& panes = g_pMainFrame->GetInfoWindows();
    const COptions before = g_Options;
    if (COptions_Dialog(g_Options).DoModal() != CDialogEx::Ok) return;
    g_Options.Save();
    Settings::User().Flush();
    if (g_Options == before) return;
    RenewProjects();
    panes.RenewMessages();
    RenewSelection(before);
    panes.FollowChanges();
}

const FrameCommands g_commands({{Cmd::Options, EditOptions}});

}  // namespace
