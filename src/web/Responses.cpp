// The files of the web root, and the answers that the web server gives by itself.
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <iomanip>
#include <sstream>

#include "util/CFilename.h"
#include "util/Paths.h"
#include "util/Strings.h"
#include "web/CWebServer.h"

namespace fs = std::filesystem;

namespace {

constexpr int64_t ChunkSize = 5000;
constexpr char ServerLine[] = "Server: Voxam Webinterface\r\n";

CString HttpDate(time_t time) {
    std::tm utc{};
    gmtime_r(&time, &utc);
    std::ostringstream text;
    text.imbue(std::locale::classic());
    text << std::put_time(&utc, "%a, %d %b %Y %H:%M:%S GMT");
    return text.str();
}

CString PageHeader(const CString& status) {
    return "HTTP/1.0 " + status + "\r\n" + ServerLine + "Content-Type: text/html\r\nAccept-Ranges: bytes\r\n";
}

void SendError(CWebServerContext& context, const CString& code, const char* reason, const char* text) {
    const CString body = "<html><body>HTTP/1.0 " + code + " " + text + "</body></html>\r\n";
    context.Socket.SendAll(PageHeader(code + " " + reason) + "Content-Length: " + std::to_string(body.size()) +
                           "\r\n\r\n" + body);
}

// Folder by folder: "/srv/web2" does not lie in "/srv/web".
bool LiesIn(const fs::path& path, const fs::path& folder) {
    return std::ranges::mismatch(folder, path).in1 == folder.end();
}

// The text of a path tells nothing: it may hold links, and codes that become "..".
std::optional<CWebFile> OpenBelow(const fs::path& root, const fs::path& path) {
    std::error_code error;
    const fs::path real = fs::canonical(path, error);
    if (error || !LiesIn(real, root) || !fs::is_regular_file(real, error)) return {};

    // The file may have been exchanged since, even for a pipe, which would block: what counts is the file that is open.
    const int handle = open(real.c_str(), O_RDONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC);
    if (handle < 0) return {};
    decltype(CWebFile::Stream) stream(fdopen(handle, "rb"));
    if (!stream) return close(handle), std::nullopt;
    struct stat status;
    if (fstat(handle, &status) != 0 || !S_ISREG(status.st_mode) ||
        !LiesIn(fs::read_symlink("/proc/self/fd/" + std::to_string(handle), error), root))
        return {};
    return CWebFile{std::move(stream), FromRealPath(path), status.st_size, status.st_mtime};
}

}  // namespace

std::optional<CWebFile> CWebServer::OpenFile(CWebServerContext&, const CString& path) {
    if (WebRoot.empty()) return {};
    std::error_code error;
    const fs::path root = fs::canonical(ToRealPath(WebRoot), error);
    if (error) return {};
    const CString name = BuildFilename(WebRoot, path.Mid(path.starts_with('/')));
    fs::path file = ToRealPath(name);
    // The system would take only what stands before the zero, but the content type would come from what follows it.
    if (file.native().find('\0') != std::string::npos) return {};
    if (fs::is_directory(file, error)) file = ToRealPath(BuildFilename(name, DefaultDocument));
    return OpenBelow(root, file);
}

CString CWebServer::GetMimeType(const CString& filename) const {
    const CString* type = MimeTypes.Lookup(CFilename(filename).GetExtension());
    return type ? *type : "text/html";
}

void CWebServer::SendFile(CWebServerContext& context, CWebFile& file) const {
    const CString length = std::to_string(file.Length);
    LogText("Send " + file.Path + ";" + length);
    CString header = FormatStr(
        "HTTP/1.1 200 OK\r\n%1Date: %2\r\nExpires: Thu, 01 Dec 1994 16:00:00 GMT\r\n"
        "Content-Type: %3\r\nAccept-Ranges: bytes\r\nContent-Length: %4\r\n",
        {ServerLine, HttpDate(time(nullptr)), GetMimeType(file.Path), length});
    for (auto& line : context.ResponseHeaders) header += line + "\r\n";
    context.Socket.SendAll(header + "Last-Modified: " + HttpDate(file.Modified) + "\r\n\r\n");

    // After a failure the client sees that the body is shorter than announced.
    try {
        char chunk[ChunkSize];
        for (int64_t left = file.Length; left > 0;) {
            const size_t count = fread(chunk, 1, std::min(left, ChunkSize), file.Stream.get());
            if (count == 0) break;
            left -= context.Socket.SendAll({chunk, count});
        }
    } catch (const CBlockingSocketException&) {
    }
}

void CWebServer::SendNotFound(CWebServerContext& context) {
    SendError(context, "404", "Object Not Found", "Datei nicht gefunden");
}

void CWebServer::SendNotModified(CWebServerContext& context) {
    context.Socket.SendAll(PageHeader("304 Not Changed") + "\r\n");
}

void CWebServer::SendRefusal(CWebServerContext& context, HttpRefusal why) {
    if (why == HttpRefusal::TooLarge)
        SendError(context, "413", "Request Entity Too Large", "Anfrage zu lang");
    else
        SendError(context, "400", "Bad Request", "Fehlerhafte Anfrage");
}

bool SendStaticFile(CWebServerContext& context) {
    constexpr int NotModified = 304;
    if (auto file = context.Server.OpenFile(context, context.Path))
        context.Server.SendFile(context, *file);
    else if (context.Status == NotModified)
        CWebServer::SendNotModified(context);
    else
        CWebServer::SendNotFound(context);
    return true;
}
