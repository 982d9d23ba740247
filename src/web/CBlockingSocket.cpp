#include "web/CBlockingSocket.h"

#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

using namespace std::chrono;

CBlockingSocketException::CBlockingSocketException(const CString& operation, int code)
    : CException(operation + " error" + (code ? " #" + std::to_string(code) : "")), Code(code) {}

void CBlockingSocket::Attach(int handle) {
    if (m_handle != NoHandle) close(m_handle);
    m_handle = handle;
}

bool CBlockingSocket::Accept(CBlockingSocket& connection, CSockAddr& address) {
    socklen_t length = sizeof address;
    const int handle = accept4(m_handle, reinterpret_cast<sockaddr*>(&address), &length, SOCK_CLOEXEC);
    if (handle >= 0) return connection.Attach(handle), true;
    if (const int code = errno; code != EINVAL) throw CBlockingSocketException("Accept", code);
    return false;
}

void CBlockingSocket::StopListening() { shutdown(m_handle, SHUT_RDWR); }

// A failure counts as ready: the call that follows tells what it is.
bool CBlockingSocket::WaitFor(short event, Deadline deadline) const {
    for (;;) {
        const auto left = ceil<milliseconds>(deadline - steady_clock::now()).count();
        pollfd wanted{m_handle, event, 0};
        const int ready = left > 0 ? poll(&wanted, 1, static_cast<int>(left)) : 0;
        if (ready >= 0 || errno != EINTR) return ready != 0;
    }
}

// The call itself never waits, or the limit would not hold.
template <class Call>
size_t CBlockingSocket::Transfer(const char* operation, short event, Call call) {
    const Deadline deadline = GetDeadline();
    for (;;) {
        const ssize_t count = call();
        if (count > 0) return count;
        const int code = count < 0 ? errno : 0;
        if (code != EAGAIN && code != EINTR) throw CBlockingSocketException(operation, code);
        if (!WaitFor(event, deadline)) throw CBlockingSocketException(CString(operation) + " timeout", 0);
    }
}

size_t CBlockingSocket::Receive(char* buffer, size_t size) {
    return Transfer("Receive", POLLIN, [&] { return recv(m_handle, buffer, size, MSG_DONTWAIT); });
}

size_t CBlockingSocket::Send(std::string_view data) {
    if (data.empty()) return 0;
    return Transfer("Send", POLLOUT,
                    [&] { return send(m_handle, data.data(), data.size(), MSG_DONTWAIT | MSG_NOSIGNAL); });
}

size_t CBlockingSocket::SendAll(std::string_view data) {
    for (size_t sent = 0; sent < data.size();) sent += Send(data.substr(sent));
    return data.size();
}

void CBlockingSocket::Finish() {
    if (shutdown(m_handle, SHUT_WR) != 0) return;
    const Deadline deadline = GetDeadline();
    char dropped[CHttpBlockingSocket::BufferSize];
    while (WaitFor(POLLIN, deadline) && recv(m_handle, dropped, sizeof dropped, MSG_DONTWAIT) > 0) continue;
}

void CBlockingSocket::Close() {
    // Even after a failure the handle is free, and may be another thread's by now.
    if (close(std::exchange(m_handle, NoHandle)) == 0) return;
    const int code = errno;
    throw CBlockingSocketException("Close", code);
}

CString CHttpBlockingSocket::ReadHeaderLine() {
    for (size_t searched = 0;;) {
        if (const size_t end = m_buffered.find('\n', searched); end != CString::npos) return TakeBuffered(end + 1);
        searched = m_buffered.size();
        if (searched == BufferSize) throw CBlockingSocketException("Receive", 0);
        char fresh[BufferSize];
        m_buffered.append(fresh, Receive(fresh, BufferSize - searched));
    }
}

CString CHttpBlockingSocket::ReceiveAll(size_t size) {
    CString bytes = TakeBuffered(size);
    // Only reserved: a length that is merely announced fills no memory.
    bytes.reserve(size);
    char fresh[BufferSize];
    while (bytes.size() < size) bytes.append(fresh, Receive(fresh, std::min(size - bytes.size(), BufferSize)));
    return bytes;
}

CString CHttpBlockingSocket::TakeBuffered(size_t atMost) {
    CString taken = m_buffered.substr(0, atMost);
    m_buffered.erase(0, atMost);
    return taken;
}
