// The program's first start, with its example, beside an empty window: until the window stands on its display, and the
// memory that it takes then.
#include <benchmark/benchmark.h>
#include <xcb/xcb.h>

#include <QCoreApplication>
#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>
#include <chrono>
#include <fstream>
#include <memory>

namespace {

using Clock = std::chrono::steady_clock;

// A virtual display, which tells of each window that appears.
class Display {
public:
    Display() {
        m_server.start(QStringLiteral("Xvfb"),
                       {QStringLiteral("-displayfd"), QStringLiteral("1"), QStringLiteral("-screen"),
                        QStringLiteral("0"), QStringLiteral("1366x768x24"), QStringLiteral("-noreset")});
        while (!m_server.canReadLine() && m_server.waitForReadyRead()) continue;
        Name = ":" + m_server.readLine().trimmed();
        m_connection.reset(xcb_connect(Name, nullptr));
        const auto screen = xcb_setup_roots_iterator(xcb_get_setup(m_connection.get())).data;
        if (!screen) return;
        const uint32_t mask = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
        xcb_change_window_attributes(m_connection.get(), screen->root, XCB_CW_EVENT_MASK, &mask);
        xcb_flush(m_connection.get());
    }
    ~Display() {
        m_connection.reset();
        m_server.terminate();
        m_server.waitForFinished();
    }

    // False when no window has appeared within ten seconds.
    bool AwaitWindow() {
        for (const auto end = Clock::now() + std::chrono::seconds(10); Clock::now() < end; QThread::usleep(200))
            while (const std::unique_ptr<xcb_generic_event_t, decltype(&free)> event{
                xcb_poll_for_event(m_connection.get()), free})
                if ((event->response_type & 0x7f) == XCB_MAP_NOTIFY) return true;
        return false;
    }

    QByteArray Name;

private:
    QProcess m_server;
    std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> m_connection{nullptr, xcb_disconnect};
};

double GetMegabytes(qint64 process) {
    std::ifstream status("/proc/" + std::to_string(process) + "/status");
    for (std::string word; status >> word;)
        if (double kilobytes; word == "VmRSS:" && status >> kilobytes) return kilobytes / 1024;
    return 0;
}

void Start(benchmark::State& state, const char* program) {
    const QString path = QFileInfo(QStringLiteral("/proc/self/exe")).symLinkTarget().section(u'/', 0, -2) + u'/' +
                         QLatin1StringView(program);
    double megabytes = 0;
    for (auto _ : state) {
        Display display;
        const QTemporaryDir home;
        QProcess process;
        auto environment = QProcessEnvironment();
        for (auto [name, value] : {std::pair("HOME", home.path()),
                                   {"XDG_RUNTIME_DIR", home.path()},
                                   {"DISPLAY", QString::fromLatin1(display.Name)},
                                   {"LC_ALL", QStringLiteral("C.UTF-8")},
                                   {"PATH", qEnvironmentVariable("PATH")}})
            environment.insert(QLatin1StringView(name), value);
        process.setProcessEnvironment(environment);
        process.setProcessChannelMode(QProcess::MergedChannels);

        const auto begin = Clock::now();
        process.start(path, QStringList());
        if (!display.AwaitWindow()) return state.SkipWithError("no window");
        state.SetIterationTime(std::chrono::duration<double>(Clock::now() - begin).count());
        // The memory for what the program loads after its window has appeared counts too.
        QThread::sleep(1);
        megabytes = std::max(megabytes, GetMegabytes(process.processId()));
        process.kill();
        process.waitForFinished();
    }
    state.counters["MB"] = megabytes;
}

}  // namespace

BENCHMARK_CAPTURE(Start, window, "empty-window")
    ->Name("start/empty")
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(15);
BENCHMARK_CAPTURE(Start, program, "kalu-accounting")
    ->Name("start")
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(15);
