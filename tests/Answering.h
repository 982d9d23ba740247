// Answers a question with a dialog of its own, for as long as it lives.
#pragma once

#include "platform/UserInterface.h"
#include "util/Guards.h"

template <class Question>
struct Answering : ScopedValue<std::function<bool(Question&)>> {
    explicit Answering(std::function<bool(Question&)> answer)
        : ScopedValue<std::function<bool(Question&)>>(DialogFor<Question>(), std::move(answer)) {}
};
