// Work on a thread of its own, which counts as running (CRunning) from Start until Run has returned.
// While one runs, no entry can be deleted (CTreeEntry::CanDelete).
#pragma once

#include <thread>

class CThread {
public:
    CThread() = default;
    CThread(const CThread&) = delete;
    // A derived class calls Stop in its own destructor: when this one runs, what Run uses is gone already.
    virtual ~CThread() = default;

    void Start();
    // Asks Run to return, and waits until it has. Nothing happens without a thread.
    void Stop() { m_thread = {}; }

protected:
    // An exception ends the thread, and nobody is told.
    virtual void Run(std::stop_token stop) = 0;

private:
    void ThreadEntry(std::stop_token stop);

    std::jthread m_thread;
};
