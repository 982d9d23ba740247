// How deep an evaluation may go, so that no formula overflows the stack. A formula takes one level, and one more for
// each pair of parentheses or minus sign; a formula that it reads goes on from there.
#pragma once

#include <functional>

namespace Formeltiefe {

constexpr int Limit = 2000;

// Evaluates with all levels to spend. When they run out, the evaluation is broken off as by an exception: false.
bool TryEvaluate(const std::function<void()>& evaluate);
// True inside TryEvaluate.
bool IsEvaluating();

// The evaluation goes one level deeper while a Level lives.
class Level {
public:
    Level();
    ~Level();
    Level(const Level&) = delete;
};

// How many levels an evaluation takes from here.
int Measure(const std::function<void()>& evaluate);
// A result that is used again counts as deep as it was measured: the order of asking must not decide what is too deep.
void Reach(int levels);

}  // namespace Formeltiefe
