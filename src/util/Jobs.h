// Work that happens a little later, by name: posting a job whose name is already queued moves the queued one.
//
// The frame's clock calls ProcessNextJob every 200 ms; each call looks at one queued job, in turn, and runs it if it is
// due. A job belongs to a document or to none; the same name for two documents means two jobs. Posting is possible from
// every thread; jobs run on the main one.
#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <vector>

#include "platform/CString.h"

class CTreeDocument;

struct CvgJob {
    CString Name;
    int Delay = 0;  // milliseconds
    // Answers true to be run again after its delay. Holds its target weakly, and does nothing once that is gone.
    std::function<bool()> Execute;
    const CTreeDocument* Document = nullptr;
    uint64_t DueTime = 0;
};

class CJobList {
public:
    // Queues the job; one with the same name and document is replaced in its place, so the newest target counts.
    void PostJob(CvgJob job);
    void PostJob(const CString& name, int delay, std::function<void()> work, const CTreeDocument* document = nullptr);
    // Queues the job even when there is one with the same name.
    void AppendJob(CvgJob job);
    void RemoveJob(const CString& name, const CTreeDocument* document = nullptr);
    // When a document closes: its own jobs only.
    void RemoveJobsOf(const CTreeDocument* document);
    bool HasJob(const CString& name, const CTreeDocument* document = nullptr) const;
    size_t GetCount() const;

    // One tick of the clock; true when a job ran. Jobs never run nested, nor while the clock is held.
    bool ProcessNextJob();
    // Runs every job that is due, for tests and at the end.
    void ProcessDueJobs();

    // Keeps jobs from running while it lives, as during long work or a question.
    class Hold {
    public:
        explicit Hold(CJobList& jobs) : m_jobs(jobs) { ++m_jobs.m_held; }
        ~Hold() { --m_jobs.m_held; }
        Hold(const Hold&) = delete;

    private:
        CJobList& m_jobs;
    };

    bool IsHeld() const { return m_held > 0; }

    // Called with what a job threw, unless the user knows it already; the clock goes on.
    std::function<void(const std::exception&)> OnError;

private:
    // The job's index; the number of jobs when there is none.
    size_t IndexOf(const CString& name, const CTreeDocument* document) const;
    CvgJob Take(size_t index);

    // Guards the queue; not held while a job runs or is destroyed, so that it can post and remove others.
    mutable std::mutex m_mutex;
    std::vector<CvgJob> m_jobs;
    size_t m_position = 0;  // of the job that the next tick looks at
    int m_held = 0;
    // The job at work; emptied when it is removed meanwhile, so that it does not come back.
    const CvgJob* m_running = nullptr;
};

extern CJobList g_Jobs;

// Calls the function at once when the delay is at most 100 and this is the main thread; else queues it, in the place of
// a queued job of that name.
void PostFunctionJob(int delay, const CString& name, std::function<void()> function);

// Deletes a file as soon as it is not locked, at the earliest after the delay.
void PostRemoveFile(const CString& path, int delay);
