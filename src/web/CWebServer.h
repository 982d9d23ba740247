// An HTTP server on a listening socket that it is given: one request a connection, each on a thread of its own. It asks
// nobody for a login, and knows nothing of projects. The program itself never starts one.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdio>
#include <functional>
#include <mutex>
#include <optional>

#include "web/CBlockingSocket.h"
#include "web/HttpRequest.h"
#include "web/NamedTable.h"

class CWebServer;

// One request, as a route gets it.
struct CWebServerContext {
    CWebServer& Server;
    CHttpBlockingSocket& Socket;
    CSockAddr ClientAddress;
    CString Path = {};
    HttpFields RequestHeaders = {}, Parameters = {};
    int Status = 0;                             // 304: a file that is missing counts as not modified
    std::vector<CString> ResponseHeaders = {};  // further lines for SendFile
};

// Answers a request, by a function or as a derived class. It runs on many threads at once.
class CWebServerRoute {
public:
    explicit CWebServerRoute(std::function<bool(CWebServerContext&)> answer = {}) : m_answer(std::move(answer)) {}
    virtual ~CWebServerRoute() = default;
    virtual bool Execute(CWebServerContext& context) { return m_answer && m_answer(context); }

private:
    std::function<bool(CWebServerContext&)> m_answer;
};

// An answer for routes: sends the file of the request's path.
bool SendStaticFile(CWebServerContext& context);

// A file of the web root, open for reading.
struct CWebFile {
    struct Closer {
        void operator()(FILE* stream) const { fclose(stream); }
    };
    std::unique_ptr<FILE, Closer> Stream;
    CString Path;
    int64_t Length;
    time_t Modified;
};

class CWebServer {
public:
    CWebServer();
    // A derived class calls Stop in its own destructor.
    virtual ~CWebServer() { Stop(); }

    // Takes over a socket that listens, and closes it when it stops.
    void Start(int listeningSocket);
    // Accepts no more, and waits for the requests that are under way. Must not be called from a route.
    void Stop();
    bool IsRunning() const { return m_running; }

    // The threads read the members below without a lock: they are set before the start.
    CString WebRoot;  // empty: no file is served
    CString DefaultDocument;
    CString UploadFolder;
    NamedTable<CString> MimeTypes;                        // by ".txt", in lower case
    NamedTable<CWebServerRoute> GetRoutes, DeleteRoutes;  // by "status"
    NamedTable<CWebServerRoute> PostRoutes;               // by "/status"
    std::unique_ptr<CWebServerRoute> DefaultRoute;        // for a GET that no route names
    std::chrono::milliseconds Timeout = CBlockingSocket::DefaultTimeout;

    // Opens only a regular file that really lies below the web root; for a folder, its default document.
    virtual std::optional<CWebFile> OpenFile(CWebServerContext& context, const CString& path);
    CString GetMimeType(const CString& filename) const;
    void SendFile(CWebServerContext& context, CWebFile& file) const;
    static void SendNotFound(CWebServerContext& context);
    static void SendNotModified(CWebServerContext& context);

private:
    bool StartConnectionThread();
    void ConnectionThread();
    bool WaitForConnection(CBlockingSocket& connection, CSockAddr& address);
    void HandleConnection(CWebServerContext& context);
    // A log that can't be written fails no request.
    static void LogText(const CString& text);
    static void SendRefusal(CWebServerContext& context, HttpRefusal why);

    // These find the headers in the context, and as its path the URL without its first "/".
    void OnGet(CWebServerContext& context);
    void OnDelete(CWebServerContext& context);
    void OnPut(CWebServerContext& context);
    void OnPost(CWebServerContext& context);
    bool HandleMultipart(CWebServerContext& context);
    CString MakeUploadFilename();
    CString StoreUpload(std::string_view content);

    CBlockingSocket m_listening;
    std::atomic<bool> m_running = false;
    std::atomic<uint64_t> m_lastUpload = 0;
    // No CThread: those are counted, and nothing could be deleted in a project while the server waits.
    int m_threads = 0;
    std::mutex m_mutex;
    std::condition_variable m_threadEnded;
};
