// While this object lives, a function answers the question in the place of its dialog.
#pragma once

#include "platform/UserInterface.h"
#include "util/Guards.h"

template <class Question>
struct Answering : ScopedValue<std::function<bool(Question&)>> {
    explicit Answering(std::function<bool(Question&)> answer)
        : ScopedValue<std::function<bool(Question&)>>(DialogFor<Question>(), std::move(answer)) {}
};
