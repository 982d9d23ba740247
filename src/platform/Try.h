// No exception may travel through Qt: where a window starts something that can refuse or fail, it does so with Try.
#pragma once

#include "platform/UserInterface.h"

// False when the step threw; the user has been told then.
template <class Step>
bool Try(Step step) {
    try {
        step();
        return true;
    } catch (const std::exception& exception) {
        ShowException(exception);
        return false;
    }
}
