// The bytes of one connection. Every send and receive waits for a limited time, and every failure is an exception.
#pragma once

#include <netinet/in.h>

#include <chrono>

#include "platform/Exceptions.h"

class CBlockingSocketException : public CException {
public:
    // The code is the system's; 0 stands for a time-out, or a peer that has closed.
    CBlockingSocketException(const CString& operation, int code);
    int Code;
};

struct CSockAddr : sockaddr_in {
    CSockAddr() : sockaddr_in{} { sin_family = AF_INET; }
};

// Owns its handle.
class CBlockingSocket {
public:
    static constexpr int NoHandle = -1;
    static constexpr std::chrono::seconds DefaultTimeout{10};

    explicit CBlockingSocket(int handle = NoHandle) : m_handle(handle) {}
    ~CBlockingSocket() { Attach(NoHandle); }
    CBlockingSocket(const CBlockingSocket&) = delete;
    // Closes the handle that the socket had.
    void Attach(int handle);

    // Waits without a limit. False when this socket does not listen any more.
    bool Accept(CBlockingSocket& connection, CSockAddr& address);
    // Wakes the thread that waits in Accept, which closing would not.
    void StopListening();

    // Receives at least one byte.
    size_t Receive(char* buffer, size_t size);
    // Sends as much as fits now.
    size_t Send(std::string_view data);
    size_t SendAll(std::string_view data);
    // Tells the peer that nothing more comes, and drops what it still sends. Closing with unread bytes would reset the
    // connection, and with it an answer that is on its way.
    void Finish();
    void Close();

    std::chrono::milliseconds Timeout = DefaultTimeout;

private:
    using Deadline = std::chrono::steady_clock::time_point;
    Deadline GetDeadline() const { return std::chrono::steady_clock::now() + Timeout; }
    bool WaitFor(short event, Deadline deadline) const;
    template <class Call>
    size_t Transfer(const char* operation, short event, Call call);

    int m_handle;
};

// Reads lines and bodies through a buffer.
class CHttpBlockingSocket : public CBlockingSocket {
public:
    static constexpr size_t BufferSize = 10000;
    using CBlockingSocket::CBlockingSocket;

    // Returns the line with its line end. A line that does not fit into the buffer is a failure.
    CString ReadHeaderLine();
    // Exactly so many bytes, the buffered ones first.
    CString ReceiveAll(size_t size);
    CString TakeBuffered(size_t atMost = BufferSize);

private:
    CString m_buffered;
};
