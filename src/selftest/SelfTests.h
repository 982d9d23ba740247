// The program checks its own foundations, when it is started with the switch "Test".
#pragma once

#include <span>

// A check fails by raising an exception, whose text is its message.
struct SelfTest {
    const char* Name;
    void (*Check)();
};
std::span<const SelfTest> GetSelfTests();

// Each failure is shown to the user, and the run goes on.
void RunSelfTests(std::span<const SelfTest> tests = GetSelfTests());
