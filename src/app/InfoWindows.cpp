#include "app/InfoWindows.h"

#include "app/CMainFrame.h"
#include "app/FrameCommands.h"
#include "platform/UserInterface.h"
#include "tree/CTreeEntry.h"
#include "tree/Session.h"
#include "util/Jobs.h"
#include "util/Options.h"

namespace {

void SelectAgain() {
    if (g_Session.SelectedEntry) g_Session.SelectedEntry->OnSelected();
}

void Toggle(const DockPane& pane) {
    const bool show = !g_pMainFrame->IsPaneShown(pane.Id);
    g_pMainFrame->ShowPane(pane.Id, show);
    if (!show) return;
    if (pane.Then == AfterShowing::Refresh || pane.Then == AfterShowing::RefreshAndSelectEntry) RefreshInfoWindows();
    if (pane.Then == AfterShowing::SelectEntry || pane.Then == AfterShowing::RefreshAndSelectEntry) SelectAgain();
}

void SearchTemplates() {
    g_pMainFrame->ShowPane(DockPane::Muster);
    g_pMainFrame->GetPane(DockPane::Muster).StartSearch();
}

FrameCommand Switch(int command, bool& flag) {
    return {command, [&flag] { flag = !flag; }, [&flag](CCmdUI& state) { state.Enable(), state.SetCheck(flag); }};
}

std::vector<FrameCommand> PaneCommands() {
    std::vector<FrameCommand> commands;
    for (const DockPane& pane : GetDockPanes()) {
        if (!pane.Command) continue;
        commands.push_back({pane.Command, [&pane] { Toggle(pane); },
                            [&pane](CCmdUI& state) {
                                state.Enable();
                                state.SetCheck(g_pMainFrame->IsPaneShown(pane.Id));
                            }});
    }
    return commands;
}

const FrameCommands g_paneCommands(PaneCommands());
const FrameCommands g_commands({
    {6012, SearchTemplates},
    {6016, RefreshInfoWindows},
    Switch(6024, g_Options.Informationsfenster_automatisch_aktualisieren),
    Switch(6033, g_Options.Monatssaldo),
    Switch(6039, g_Options.Gesamtsaldo),
    Switch(6067, g_Session.g_bSubordinateBooking),
});

}  // namespace

void RefreshInfoWindows() {
    const auto progress = UserInterface::Current().ShowProgress("Aktualisieren...");
    const auto step = [&](const char* text) {
        progress->SetText(text);
        progress->StepIt();
    };
    progress->SetRange(5);

    step("Teste Dokument");
    g_pMainFrame->GetPane(DockPane::Meldungen).Clear();
    if (g_Session.SelectedEntry) {
        ForEachTreeEntry(g_Session.SelectedEntry->GetRoot(), [](CTreeEntry& entry) {
            entry.CheckEntry();
            return true;
        });
    }
    const std::pair<int, const char*> panes[] = {{DockPane::Muster, "Musterinfo"},
                                                 {DockPane::Offene_Posten, "offene Posten"},
                                                 {DockPane::Ubersicht_Konten, "Übersicht Konten"},
                                                 {DockPane::Ubersicht_Buchungen, "Übersicht Buchungen"}};
    for (const auto& [pane, text] : panes) {
        step(text);
        g_pMainFrame->GetPane(pane).Refill();
    }

    // Panes that follow the selection are filled once, also while they don't follow it.
    bool& follow = g_Options.Informationsfenster_automatisch_aktualisieren;
    if (!g_Session.SelectedEntry || follow) return;
    follow = true;
    SelectAgain();
    g_Jobs.PostJob("ResetOptionsAutomatischAktualisieren", 1500, [&follow] { follow = false; });
}
