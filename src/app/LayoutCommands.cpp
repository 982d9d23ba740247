// The looks of the program and the arrangement of its bars and panes.
#include "app/CMainFrame.h"
#include "app/FrameCommands.h"

namespace {

FrameCommand ChooseLook(int look) {
    return {look, [look] { g_pMainFrame->OnApplicationLook(look); }};
}

const FrameCommands g_commands({
    ChooseLook(6082),
    ChooseLook(6085),
    ChooseLook(6086),
    {6063, [] { g_pMainFrame->ResetLayout(); }},
});

}  // namespace
