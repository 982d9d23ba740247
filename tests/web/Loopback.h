// Both ends of a connection on this machine, for tests and benchmarks.
#pragma once

#include <sys/socket.h>

#include <stdexcept>

#include "web/CWebServer.h"

class Loopback {
public:
    // Starts the server on a port that the system picks.
    void Start(CWebServer& server) {
        const int handle = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        m_address = {};
        m_address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof m_address;
        if (bind(handle, Address(), length) || listen(handle, SOMAXCONN) || getsockname(handle, Address(), &length))
            throw std::runtime_error("can't listen");
        server.Start(handle);
    }
    CString GetUrl() const { return "http://127.0.0.1:" + std::to_string(ntohs(m_address.sin_port)); }

    int Connect(int handle = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        if (connect(handle, Address(), sizeof m_address)) throw std::runtime_error("can't connect");
        return handle;
    }
    // Sends this and no more, and gives all that comes back.
    CString Ask(std::string_view request) { return Ask(request, Connect()); }
    static CString Ask(std::string_view request, int handle) {
        CString answer;
        Exchange(request, handle, [&](std::string_view piece) { answer += piece; });
        return answer;
    }
    static void Exchange(std::string_view request, int handle, const std::function<void(std::string_view)>& take) {
        CBlockingSocket client(handle);
        client.SendAll(request);
        shutdown(handle, SHUT_WR);
        char bytes[1 << 16];
        for (ssize_t count; (count = recv(handle, bytes, sizeof bytes, 0)) > 0;) take(std::string_view(bytes, count));
    }

    static CString Post(const CString& url, const CString& type, const CString& body) {
        return "POST " + url + " HTTP/1.1\r\nContent-Type: " + type +
               "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
    }
    // One part of a body with the boundary "Grenze".
    static CString Part(const CString& parameters, const CString& content) {
        return "--Grenze\r\nContent-Disposition: form-data; " + parameters + "\r\n\r\n" + content + "\r\n";
    }
    static CString Upload(const CString& url, const CString& parts) {
        return Post(url, "multipart/form-data; boundary=\"Grenze\"; x=y", parts + "--Grenze--\r\n");
    }

private:
    sockaddr* Address() { return reinterpret_cast<sockaddr*>(&m_address); }
    CSockAddr m_address;
};
