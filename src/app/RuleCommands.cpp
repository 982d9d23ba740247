// "Apply rules".
#include "app/CMainFrame.h"
#include "app/FrameCommands.h"
#include "app/ProjectWindow.h"
#include "controls/CTreeFormView.h"
#include "resources/menus.h"
#include "rules/Regeln.h"

namespace {

void ApplyRules() {
    ProjectWindow* window = g_pMainFrame->GetActiveProject();
    // The form's last checks would refuse just what the rules are about to fill in.
    if (!window || !window->GetForm().HandOver()) return;
    if (CTreeEntry* selected = window->GetSelectedEntry()) WendeRegelnAn(*selected);
}

const FrameCommands g_commands({{Cmd::ApplyRules, ApplyRules}});

}  // namespace
