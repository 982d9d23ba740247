#include "util/Jobs.h"

#include "platform/Clock.h"
#include "platform/Exceptions.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Paths.h"

CJobList g_Jobs;

size_t CJobList::IndexOf(const CString& name, const CTreeDocument* document) const {
    const auto found =
        std::ranges::find_if(m_jobs, [&](const CvgJob& job) { return job.Document == document && job.Name == name; });
    return static_cast<size_t>(found - m_jobs.begin());
}

CvgJob CJobList::Take(size_t index) {
    CvgJob job = std::move(m_jobs[index]);
    m_jobs.erase(m_jobs.begin() + static_cast<std::ptrdiff_t>(index));
    if (index < m_position) --m_position;
    return job;
}

void CJobList::PostJob(CvgJob job) {
    job.DueTime = GetTickCount64() + static_cast<uint64_t>(job.Delay);
    const std::lock_guard lock(m_mutex);
    if (const size_t index = IndexOf(job.Name, job.Document); index < m_jobs.size())
        std::swap(m_jobs[index], job);
    else
        m_jobs.push_back(std::move(job));
}

void CJobList::PostJob(const CString& name, int delay, std::function<void()> work, const CTreeDocument* document) {
    PostJob({name, delay, [work = std::move(work)] { return work(), false; }, document});
}

void CJobList::AppendJob(CvgJob job) {
    job.DueTime = GetTickCount64() + static_cast<uint64_t>(job.Delay);
    const std::lock_guard lock(m_mutex);
    m_jobs.push_back(std::move(job));
}

void CJobList::RemoveJob(const CString& name, const CTreeDocument* document) {
    CvgJob removed;
    const std::lock_guard lock(m_mutex);
    if (const size_t index = IndexOf(name, document); index < m_jobs.size())
        removed = Take(index);
    else if (m_running && m_running->Name == name && m_running->Document == document)
        m_running = nullptr;
}

void CJobList::RemoveJobsOf(const CTreeDocument* document) {
    std::vector<CvgJob> removed;
    const std::lock_guard lock(m_mutex);
    for (size_t i = m_jobs.size(); i-- > 0;)
        if (m_jobs[i].Document == document) removed.push_back(Take(i));
    if (m_running && m_running->Document == document) m_running = nullptr;
}

bool CJobList::HasJob(const CString& name, const CTreeDocument* document) const {
    const std::lock_guard lock(m_mutex);
    return IndexOf(name, document) < m_jobs.size();
}

size_t CJobList::GetCount() const {
    const std::lock_guard lock(m_mutex);
    return m_jobs.size();
}

bool CJobList::ProcessNextJob() {
    if (m_held) return false;
    CvgJob job;
    {
        const std::lock_guard lock(m_mutex);
        if (m_jobs.empty()) return false;
        if (m_position >= m_jobs.size()) m_position = 0;
        if (GetTickCount64() < m_jobs[m_position].DueTime) {
            ++m_position;
            return false;
        }
        job = Take(m_position);
        m_running = &job;
    }

    const Hold hold(*this);
    bool again = false;
    try {
        again = job.Execute();
    } catch (const CUserException&) {
    } catch (const std::exception& error) {
        if (OnError) OnError(error);
    }
    if (std::exchange(m_running, nullptr) && again) AppendJob(std::move(job));
    return true;
}

void CJobList::ProcessDueJobs() {
    bool ran = true;
    while (ran) {
        ran = false;
        for (size_t left = GetCount(); left > 0; --left) ran |= ProcessNextJob();
    }
}

void PostFunctionJob(int delay, const CString& name, std::function<void()> function) {
    if (delay <= 100 && IsMainThread()) {
        if (!name.IsEmpty()) g_Jobs.RemoveJob(name);
        function();
    } else if (name.IsEmpty()) {
        g_Jobs.AppendJob({name, delay, [function = std::move(function)] { return function(), false; }});
    } else {
        g_Jobs.PostJob(name, delay, std::move(function));
    }
}

void PostRemoveFile(const CString& path, int delay) {
    const uint64_t notBefore = GetTickCount64() + static_cast<uint64_t>(delay);
    g_Jobs.AppendJob({"JobRemoveFile", 4000, [path, notBefore] {
                          if (GetTickCount64() < notBefore) return true;
                          if (IsWritableFile(ToRealPath(path))) CFileOperation().Delete(path);
                          return GetPathType(path) == PathFile;
                      }});
}
