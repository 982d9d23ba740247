// Commands are numbers, and what a number means depends on the target. The main frame asks one target after the other;
// the first that knows the command enables it, and runs it.
#pragma once

#include "platform/Menu.h"

class ICommandTarget {
public:
    virtual ~ICommandTarget() = default;
    // False when the target does not know the command.
    virtual bool OnCommand(int command) = 0;
    // Enables the command or not, and may set a check mark or a text. False when the target does not know the command.
    virtual bool OnUpdateCommandUI(CCmdUI& state) = 0;
};
