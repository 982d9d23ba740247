// What must be undone when a scope ends, and the count of threads at work.
#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <mutex>

// Runs one function now and another when the scope ends.
class CScopeGuard {
public:
    explicit CScopeGuard(std::function<void()> leave) : m_leave(std::move(leave)) {}
    CScopeGuard(const std::function<void()>& enter, std::function<void()> leave) : m_leave(std::move(leave)) {
        enter();
    }
    ~CScopeGuard() {
        if (m_leave) m_leave();
    }
    CScopeGuard(const CScopeGuard&) = delete;

private:
    std::function<void()> m_leave;
};

// Sets a variable for the length of a scope.
template <class T>
class ScopedValue {
public:
    ScopedValue(T& variable, T value) : m_variable(variable), m_before(std::exchange(variable, std::move(value))) {}
    ~ScopedValue() { m_variable = std::move(m_before); }
    ScopedValue(const ScopedValue&) = delete;

private:
    T& m_variable;
    T m_before;
};

// Holds a mutex for a scope; with a time limit, only if the mutex came free within that.
class CLockMutex {
public:
    explicit CLockMutex(std::recursive_timed_mutex& mutex) : m_lock(mutex) {}
    CLockMutex(std::recursive_timed_mutex& mutex, int milliseconds)
        : m_lock(mutex, std::chrono::milliseconds(milliseconds)) {}
    bool IsLocked() const { return m_lock.owns_lock(); }

private:
    std::unique_lock<std::recursive_timed_mutex> m_lock;
};

// Counts as a thread at work while it lives.
class CRunning {
public:
    CRunning() { ++Count; }
    ~CRunning() { --Count; }
    CRunning(const CRunning&) = delete;
    static inline std::atomic<int> Count = 0;
};

// The thread that started the program, where the windows and jobs live.
bool IsMainThread();

// Lets the windows react until no thread is at work or the time is over; false in the second case.
bool WaitForWorkerThreads(int milliseconds);
// However long it takes.
void WaitForWorkerThreads();
