// The web server on the loopback, with the client's share of the work.
#include <benchmark/benchmark.h>

#include <QTemporaryDir>
#include <random>

#include "../tests/web/Loopback.h"
#include "util/Files.h"

namespace {

CString MakeBytes(size_t size) {
    CString bytes(size, 0);
    std::ranges::generate(bytes, std::minstd_rand());
    return bytes;
}

void Web(benchmark::State& state, int requests, size_t fileSize, size_t uploadSize) {
    const QTemporaryDir folder;
    CWebServer server;
    server.WebRoot = folder.path().toStdString();
    server.UploadFolder = server.WebRoot + "/uploads";
    server.DefaultRoute = std::make_unique<CWebServerRoute>(SendStaticFile);
    WriteFileSafely(folder.path().toStdString() + "/file", MakeBytes(fileSize));
    const CString request = uploadSize ? Loopback::Upload("/file", Loopback::Part("filename=a", MakeBytes(uploadSize)))
                                       : "GET /file HTTP/1.1\r\n\r\n";
    Loopback loopback;
    loopback.Start(server);
    for (auto _ : state) {
        for (int i = 0; i < requests; ++i) {
            size_t received = 0;
            Loopback::Exchange(request, loopback.Connect(), [&](std::string_view piece) { received += piece.size(); });
            // A refusal is shorter than the smallest file.
            if (received < fileSize) return state.SkipWithError("not answered");
        }
    }
}

}  // namespace

BENCHMARK_CAPTURE(Web, , 1000, 1000, 0)
    ->Name("web/1000-requests")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(Web, , 1, 100'000'000, 0)
    ->Name("web/file-100MB")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(Web, , 1, 1000, 30'000'000)
    ->Name("web/upload-30MB")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();
