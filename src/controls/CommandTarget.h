// Commands are numbers, and what a number means depends on who is asked. The main frame asks one target after the
// other; the first that knows the command enables it, and runs it.
#pragma once

#include "platform/Menu.h"

class ICommandTarget {
public:
    virtual ~ICommandTarget() = default;
    // True when the command was its own.
    virtual bool OnCommand(int command) = 0;
    // Enables the command or not, and may set a check mark or a text. False when the command is none of its own.
    virtual bool OnUpdateCommandUI(CCmdUI& state) = 0;
};
