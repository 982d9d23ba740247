// The commands of the main frame itself, which work whatever project window is active.
//
// A file that carries out commands declares them once:
//     const FrameCommands g_commands({{Cmd::About, ShowAboutBox}, {Cmd::Refresh, ToggleUpdate, UpdateState}});
#pragma once

#include <functional>
#include <source_location>
#include <vector>

#include "platform/Menu.h"

struct FrameCommand {
    int Number;
    std::function<void()> Run;
    // Without this function the command is always enabled and has no check mark.
    std::function<void(CCmdUI&)> Update = {};
};

class FrameCommands {
public:
    explicit FrameCommands(std::vector<FrameCommand> commands,
                           std::source_location where = std::source_location::current());
    // Null when the frame has no such command.
    static const FrameCommand* Find(int number);
};

// Whether the command is an item for one of the projects used last.
bool IsRecentFileCommand(int command);
