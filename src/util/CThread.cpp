#include "util/CThread.h"

#include <memory>

#include "util/Guards.h"

void CThread::Start() {
    Stop();
    // The thread is counted from here on, or WaitForWorkerThreads would miss one that has not begun yet.
    m_thread =
        std::jthread([this, running = std::make_unique<CRunning>()](std::stop_token stop) { ThreadEntry(stop); });
}

void CThread::ThreadEntry(std::stop_token stop) {
    try {
        Run(std::move(stop));
    } catch (const std::exception&) {
        // Let through, the exception would end the program with all that is not saved.
    }
}
