#include "util/CIOProcess.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "util/Guards.h"
#include "util/Programs.h"

using namespace std::chrono_literals;

namespace {

// How long a program may take to end once its input has ended.
constexpr auto Grace = 500ms;
// Programs that the program has started may keep the pipes open after its end, so the reader looks up now and then.
constexpr int LongestSleep = 100;

}  // namespace

bool CIOProcess::PipeEnd::Connect(PipeEnd& reading, PipeEnd& writing) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return false;
    reading.Descriptor = ends[0];
    writing.Descriptor = ends[1];
    return true;
}

void CIOProcess::PipeEnd::Close() {
    if (Descriptor >= 0) close(std::exchange(Descriptor, -1));
}

std::string CIOProcess::PipeEnd::ReadAvailable() {
    pollfd ready{Descriptor, POLLIN, 0};
    if (poll(&ready, 1, 0) <= 0) return {};
    int size = 0;
    ioctl(Descriptor, FIONREAD, &size);
    std::string bytes(size, '\0');
    const ssize_t count = read(Descriptor, bytes.data(), bytes.size());
    if (count <= 0) Close();
    bytes.resize(std::max<ssize_t>(count, 0));
    return bytes;
}

CIOProcess::~CIOProcess() {
    if (!m_process) return;
    m_input.Close();
    const auto end = std::chrono::steady_clock::now() + Grace;
    while (!HasExited() && std::chrono::steady_clock::now() < end) std::this_thread::sleep_for(1ms);
    if (!HasExited()) kill(-m_process, SIGKILL);
    Stop();
    while (waitpid(m_process, nullptr, 0) < 0 && errno == EINTR) {
    }
}

bool CIOProcess::Start(const std::vector<CString>& arguments, const CString& folder) {
    PipeEnd input, output, errors;  // the program's ends
    if (m_process || !PipeEnd::Connect(input, m_input) || !PipeEnd::Connect(m_output, output) ||
        !PipeEnd::Connect(m_errors, errors))
        return false;
    m_process = StartProcess(arguments, folder, std::array{input.Descriptor, output.Descriptor, errors.Descriptor});
    if (!m_process) return false;
    m_reading = true;
    CThread::Start();
    return true;
}

bool CIOProcess::Write(std::string_view bytes) {
    // A pipe without a reader raises SIGPIPE, which would end this program: it is held back and then discarded.
    sigset_t brokenPipe, before;
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &brokenPipe, &before);
    while (!bytes.empty()) {
        const ssize_t written = write(m_input.Descriptor, bytes.data(), bytes.size());
        if (written < 0 && errno != EINTR) break;
        if (written > 0) bytes.remove_prefix(written);
    }
    const timespec noWait{};
    sigtimedwait(&brokenPipe, nullptr, &noWait);
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    return bytes.empty();
}

std::optional<std::string> CIOProcess::ReadUntil(std::string_view mark) {
    std::unique_lock lock(m_mutex);
    size_t from = 0, found;
    while ((found = m_outputText.find(mark, from)) == std::string::npos) {
        if (!m_reading) return {};
        // The beginning of the mark may be here already.
        from = m_outputText.size() - std::min(m_outputText.size(), mark.size());
        m_changed.wait(lock);
    }
    std::string text = m_outputText.substr(0, found);
    m_outputText.erase(0, found + mark.size());
    return text;
}

std::string CIOProcess::TakeErrorOutput() {
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_errorText, {});
}

void CIOProcess::Run(std::stop_token stop) {
    const CScopeGuard ended([this] {
        const std::lock_guard lock(m_mutex);
        m_reading = false;
        m_changed.notify_all();
    });
    for (bool exited = false; !exited && m_output.Descriptor >= 0 && !stop.stop_requested();) {
        pollfd pipes[] = {{m_output.Descriptor, POLLIN, 0}, {m_errors.Descriptor, POLLIN, 0}};
        poll(pipes, std::size(pipes), LongestSleep);
        // In this order: nothing is left behind at the end, and no error comes later than the output that followed it.
        exited = HasExited();
        const std::string output = m_output.ReadAvailable();
        const std::string errors = m_errors.ReadAvailable();
        const std::lock_guard lock(m_mutex);
        m_outputText += output;
        m_errorText += errors;
        m_changed.notify_all();
    }
}

// Leaves the process in the table, so that its number can't pass to another one before the destructor is done.
bool CIOProcess::HasExited() const {
    siginfo_t state{};
    return waitid(P_PID, m_process, &state, WEXITED | WNOHANG | WNOWAIT) != 0 || state.si_pid != 0;
}
