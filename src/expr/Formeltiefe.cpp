#include "expr/Formeltiefe.h"

#include <algorithm>
#include <utility>

#include "util/Guards.h"

namespace {

struct Budget {
    int Now = 0, Deepest = 0;
};
thread_local Budget* g_budget = nullptr;

struct TooDeep {};

}  // namespace

bool Formeltiefe::TryEvaluate(const std::function<void()>& evaluate) {
    Budget budget;
    ScopedValue current(g_budget, &budget);
    try {
        evaluate();
        return true;
    } catch (const TooDeep&) {
        return false;
    }
}

bool Formeltiefe::IsEvaluating() { return g_budget != nullptr; }

Formeltiefe::Level::Level() {
    Reach(1);
    ++g_budget->Now;
}

Formeltiefe::Level::~Level() { --g_budget->Now; }

int Formeltiefe::Measure(const std::function<void()>& evaluate) {
    const int before = std::exchange(g_budget->Deepest, g_budget->Now);
    evaluate();
    const int levels = g_budget->Deepest - g_budget->Now;
    g_budget->Deepest = std::max(g_budget->Deepest, before);
    return levels;
}

void Formeltiefe::Reach(int levels) {
    if (!g_budget) return;
    if (g_budget->Now + levels > Limit) throw TooDeep();
    g_budget->Deepest = std::max(g_budget->Deepest, g_budget->Now + levels);
}
