// The frame's commands for the panes, and its switches that only turn a flag.
#include "accounts/CKonto.h"
#include "app/CMainFrame.h"
#include "app/FrameCommands.h"
#include "app/InfoWindows.h"
#include "app/Selection.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Options.h"
#include "vouchers/Beleganzeige.h"

namespace {

void SearchTemplates() {
    g_pMainFrame->ShowPane(Pane::Muster);
    g_pMainFrame->GetPane(Pane::Muster).StartSearch({});
}

void RefreshAll() {
    if (CTreeDocument* document = g_Session.ActiveDocument; document && !document->CommitViews()) return;
    g_pMainFrame->GetInfoWindows().CheckAndRefill();
    PostBelegfensterAktualisieren();
}

void RenewChart() { g_pMainFrame->GetPane(Pane::XT_Diagramm).Renew(); }

void RemoveAllFromChart() {
    if (!g_Session.ActiveDocument) return;
    ForEach<CKonto>(g_Session.ActiveDocument->GetRootEntry(), [](CKonto& account) {
        ChangeEntry(
            account, [&] { account.In_Grafik_anzeigen = false; }, ByCode);
    });
    SelectAgain();
    RenewChart();
}

FrameCommand Switch(
    int command, bool& flag, void (*then)() = [] {}) {
    return {command, [&flag, then] { flag = !flag, then(); },
            [&flag](CCmdUI& state) { state.Enable(), state.SetCheck(flag); }};
}

std::vector<FrameCommand> PaneCommands() {
    std::vector<FrameCommand> commands;
    for (const DockPane& pane : GetDockPanes()) {
        if (!pane.Command) continue;
        commands.push_back({pane.Command, [&pane] { g_pMainFrame->GetInfoWindows().ToggleInfoWindow(pane); },
                            [&pane](CCmdUI& state) {
                                state.Enable();
                                state.SetCheck(g_pMainFrame->IsPaneShown(pane.Id));
                            }});
    }
    return commands;
}

const FrameCommands g_paneCommands(PaneCommands());
const FrameCommands g_commands({
    {Cmd::SearchTemplates, SearchTemplates},
    {Cmd::Refresh, RefreshAll},
    Switch(Cmd::RefreshAutomatically, g_Options.Informationsfenster_automatisch_aktualisieren),
    Switch(Cmd::ChartMonthBalance, g_Options.Monatssaldo, RenewChart),
    Switch(Cmd::ChartTotalBalance, g_Options.Gesamtsaldo, RenewChart),
    {Cmd::RemoveAllFromChart, RemoveAllFromChart},
    Switch(Cmd::EnterSubordinate, g_Session.g_bSubordinateBooking),
});

}  // namespace
