#include "app/FrameCommands.h"

#include "util/Registry.h"

static Registry<int, FrameCommand>& All() {
    static Registry<int, FrameCommand> commands;
    return commands;
}

FrameCommands::FrameCommands(std::vector<FrameCommand> commands, std::source_location where) {
    for (const FrameCommand& command : commands)
        All().Add(command.Number, command, "Command " + std::to_string(command.Number), where);
}

const FrameCommand* FrameCommands::Find(int number) { return All().Find(number); }
