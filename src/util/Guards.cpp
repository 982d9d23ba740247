#include "util/Guards.h"

#include <thread>

#include "util/Programs.h"

namespace {
const std::thread::id g_mainThread = std::this_thread::get_id();
}

bool IsMainThread() { return std::this_thread::get_id() == g_mainThread; }

bool WaitForWorkerThreads(int milliseconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    while (CRunning::Count > 0) {
        if (std::chrono::steady_clock::now() >= end) return false;
        WaitAndPumpMessages(10);
    }
    return true;
}

void WaitForWorkerThreads() {
    while (CRunning::Count > 0) WaitAndPumpMessages(10);
}
