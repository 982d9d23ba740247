// What the web server does for each method, and how it stores uploads.
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>

#include "util/Files.h"
#include "util/Paths.h"
#include "util/Strings.h"
#include "web/CWebServer.h"

namespace {

constexpr size_t MaxFormBody = 65534, MaxMultipartBody = 32 << 20;
constexpr int MaxUploads = 100;  // in one request
constexpr int UploadDigits = 12;

void TakeQuery(CWebServerContext& context) {
    CString path, query;
    if (!SplitPair(context.Path, '?', path, query)) return;
    context.Path = path;
    context.Parameters = ParseParameters(query);
}

void TakeForm(CWebServerContext& context) {
    context.Parameters = ParseParameters(ReadBody(context.Socket, context.RequestHeaders, MaxFormBody));
}

void Answer(CWebServerContext& context, CWebServerRoute* route) {
    if (route)
        route->Execute(context);
    else
        CWebServer::SendNotFound(context);
}

bool WriteAndClose(int handle, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t count = write(handle, bytes.data(), bytes.size());
        if (count > 0)
            bytes.remove_prefix(count);
        else if (count == 0 || errno != EINTR)
            break;
    }
    return close(handle) == 0 && bytes.empty();
}

}  // namespace

void CWebServer::OnGet(CWebServerContext& context) {
    TakeQuery(context);
    CWebServerRoute* route = GetRoutes.Lookup(context.Path);
    Answer(context, route ? route : DefaultRoute.get());
}

void CWebServer::OnDelete(CWebServerContext& context) {
    TakeQuery(context);
    Answer(context, DeleteRoutes.Lookup(context.Path));
}

// PUT writes nothing: the answer is the file that is there.
void CWebServer::OnPut(CWebServerContext& context) {
    TakeForm(context);
    SendStaticFile(context);
}

void CWebServer::OnPost(CWebServerContext& context) {
    if (HandleMultipart(context)) return;
    TakeForm(context);
    context.Path = '/' + context.Path;
    Answer(context, PostRoutes.Lookup(context.Path));
}

bool CWebServer::HandleMultipart(CWebServerContext& context) {
    const CString boundary = GetBoundary(context.RequestHeaders);
    if (boundary.empty()) return false;
    const CString body = ReadBody(context.Socket, context.RequestHeaders, MaxMultipartBody);
    const auto parts = SplitMultipart(body, boundary);
    if (std::ranges::count_if(parts, [](auto& part) { return !part.Filename.empty(); }) > MaxUploads)
        throw HttpRefusal::TooLarge;
    for (auto& part : parts) {
        if (part.Filename.empty()) {
            SetClientField(context.Parameters, part.Name, part.Content);
        } else {
            context.Parameters[UploadPathField] = StoreUpload(part.Content);
            context.Parameters["Filename"] = part.Filename;
        }
    }
    return SendStaticFile(context);
}

CString CWebServer::MakeUploadFilename() {
    const CString number = std::to_string(++m_lastUpload);
    return BuildFilename(UploadFolder, RepeatStr("0", UploadDigits - number.GetLength()) + number + ".dat");
}

CString CWebServer::StoreUpload(std::string_view content) {
    CreateDirectoryPath(UploadFolder);
    for (;;) {
        const CString path = MakeUploadFilename();
        const auto real = ToNewPath(path);
        const int handle = open(real.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
        if (handle < 0 && errno == EEXIST) continue;
        if (handle >= 0 && WriteAndClose(handle, content)) return path;
        // Half a file would pass for a whole one.
        if (handle >= 0) unlink(real.c_str());
        throw CFileException("Can't write the upload " + path);
    }
}
