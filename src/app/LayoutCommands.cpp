// The looks of the program and the arrangement of its bars and panes.
#include "app/CMainFrame.h"
#include "app/FrameCommands.h"
#include "resources/menus.h"

namespace {

FrameCommand ChooseLook(int look) {
    return {look, [look] { CMainFrame::OnApplicationLook(look); },
            [look](CCmdUI& state) {
                state.Enable();
                state.SetCheck(look == CMainFrame::GetApplicationLook());
            }};
}

const FrameCommands g_commands({
    // These two only hold the place of the list of bars and panes in its menu.
    {Cmd::ToolbarList, [] {}},
    {Cmd::CaptionBar, [] {}},
    ChooseLook(Cmd::LookXP),
    ChooseLook(Cmd::Look2000),
    ChooseLook(Cmd::LookBlack),
    {Cmd::ResetLayout, [] { g_pMainFrame->ResetLayout(); }},
});

}  // namespace
