#include "app/FrameCommands.h"

#include <unordered_map>

namespace {
std::unordered_map<int, FrameCommand>& All() {
    static std::unordered_map<int, FrameCommand> commands;
    return commands;
}
}  // namespace

FrameCommands::FrameCommands(std::vector<FrameCommand> commands) {
    for (FrameCommand& command : commands) All().emplace(command.Number, std::move(command));
}

const FrameCommand* FrameCommands::Find(int number) {
    const auto found = All().find(number);
    return found == All().end() ? nullptr : &found->second;
}
