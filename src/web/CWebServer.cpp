// The chain of threads: the one that has accepted a connection starts the next, and then serves its own.
#include "web/CWebServer.h"

#include <sys/resource.h>
#include <unistd.h>

#include <thread>

#include "util/Log.h"
#include "util/Paths.h"

namespace {

constexpr int LowestPriority = 19;
// So that a lack of descriptors or memory does not keep a processor busy.
constexpr std::chrono::milliseconds PauseAfterFailure{20};

// All other failures concern one connection, or one moment.
bool IsLasting(int code) { return code == EBADF || code == ENOTSOCK || code == EOPNOTSUPP; }

}  // namespace

CWebServer::CWebServer() : UploadFolder(BuildFilename(GetAppDataFolder(), "KaluAccounting/WebRoot/Upload")) {}

void CWebServer::Start(int listeningSocket) {
    Stop();
    m_listening.Attach(listeningSocket);
    m_running = true;
    if (StartConnectionThread()) return;
    Stop();
    throw CException("The web server could not start its thread");
}

void CWebServer::Stop() {
    m_running = false;
    m_listening.StopListening();
    std::unique_lock lock(m_mutex);
    m_threadEnded.wait(lock, [this] { return m_threads == 0; });
    m_listening.Attach(CBlockingSocket::NoHandle);
}

bool CWebServer::StartConnectionThread() {
    const std::lock_guard lock(m_mutex);
    try {
        std::thread(&CWebServer::ConnectionThread, this).detach();
    } catch (const std::exception&) {
        return false;
    }
    return ++m_threads, true;
}

void CWebServer::ConnectionThread() {
    setpriority(PRIO_PROCESS, gettid(), LowestPriority);
    // Where no further thread is to be had, this one goes on accepting.
    for (bool hasSuccessor = false; !hasSuccessor && m_running;) {
        try {
            CHttpBlockingSocket socket;
            socket.Timeout = Timeout;
            CWebServerContext context{*this, socket, {}};
            if (!WaitForConnection(socket, context.ClientAddress)) continue;
            hasSuccessor = StartConnectionThread();
            HandleConnection(context);
            socket.Finish();
            socket.Close();
        } catch (...) {
            // The connection is closed, and that is all the client is told.
        }
    }
    // Notifies under the lock: once it is released, the server may be gone.
    const std::lock_guard lock(m_mutex);
    --m_threads;
    m_threadEnded.notify_all();
}

bool CWebServer::WaitForConnection(CBlockingSocket& connection, CSockAddr& address) {
    try {
        if (m_listening.Accept(connection, address)) return true;
    } catch (const CBlockingSocketException& failure) {
        if (!IsLasting(failure.Code)) return std::this_thread::sleep_for(PauseAfterFailure), false;
    }
    return m_running = false;
}

void CWebServer::HandleConnection(CWebServerContext& context) {
    static constexpr std::pair<std::string_view, void (CWebServer::*)(CWebServerContext&)> Handlers[] = {
        {"GET", &CWebServer::OnGet},
        {"POST", &CWebServer::OnPost},
        {"PUT", &CWebServer::OnPut},
        {"DELETE", &CWebServer::OnDelete}};

    const CString line = context.Socket.ReadHeaderLine();
    // A query may hold a password.
    LogText(line.substr(0, line.find('?')));
    CString method, url;
    if (!SplitRequestLine(line, method, url)) return;
    context.Path = url.Mid(url.starts_with('/'));
    try {
        for (auto [name, handler] : Handlers) {
            if (!method.EqualsNoCase(name)) continue;
            context.RequestHeaders = ReadHeaders(context.Socket);
            (this->*handler)(context);
        }
    } catch (HttpRefusal why) {
        SendRefusal(context, why);
    }
}

void CWebServer::LogText(const CString& text) {
    try {
        WriteLog(text);
    } catch (const std::exception&) {
    }
}
