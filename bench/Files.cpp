// Opening and saving projects, in both formats.
#include <benchmark/benchmark.h>

#include <QProcess>
#include <QTemporaryDir>
#include <chrono>
#include <filesystem>
#include <iostream>

#include "Projects.h"

namespace {

// The files lie in memory, so that the speed of the disk is not measured.
const QTemporaryDir g_folder(QStringLiteral("/dev/shm/bench"));
constexpr const char* OpenOnceSwitch = "--open-once";

CString GetPath(const char* extension) { return g_folder.path().toStdString() + "/bench" + extension; }

CString WriteProject(int64_t bookings, const char* extension) {
    const auto project = MakeProject(bookings, Umbuchungen::With);
    project->OnSaveDocument(GetPath(extension));
    project->OnCloseDocument();
    return GetPath(extension);
}

// The time until every balance is known; negative when the file can't be opened.
double SecondsToOpen(const CString& path) {
    const auto begin = std::chrono::steady_clock::now();
    CTreeDocument project;
    if (!project.OnOpenDocument(path)) return -1;
    benchmark::DoNotOptimize(AddAllBalances(project));
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin;
    project.OnCloseDocument();
    return time.count();
}

// Opens the project in a new process, as the user does: none of the memory has been touched before.
double SecondsToOpenFresh(const CString& path) {
    QProcess process;
    process.start(QStringLiteral("/proc/self/exe"),
                  {QString::fromLatin1(OpenOnceSwitch), QString::fromStdString(path)});
    process.waitForFinished(-1);
    return process.readAllStandardOutput().toDouble();
}

void Save(benchmark::State& state, const char* extension) {
    const auto project = MakeProject(state.range(0), Umbuchungen::With);
    const CString path = GetPath(extension);
    for (auto _ : state)
        if (!project->OnSaveDocument(path)) return state.SkipWithError("not saved");
    state.counters["MB"] = static_cast<double>(std::filesystem::file_size(path.c_str())) / 1e6;
    project->OnCloseDocument();
    std::filesystem::remove(path.c_str());
}

// The emergency copy is written while a booking is half typed.
void SaveForEmergency(benchmark::State& state) {
    struct Form : TreeView {
        void OnUpdate(const Hint&) override {}
        bool CommitInput() override { return true; }
        std::unique_ptr<CTreeEntry> GetTyped() const override {
            auto typed = Booking->Clone();
            static_cast<CBuchung&>(*typed).Buchungstext = "Half";
            return typed;
        }
        CBuchung* Booking = nullptr;
    } form;
    const auto project = MakeProject(state.range(0), Umbuchungen::With);
    form.Booking = &project->GetRoot<CProjekt>().Ordner_Buchungen.First()->Buchungsgruppen[0].Buchungen[0];
    if (!project->OnSaveDocument(GetPath(".pek"))) return state.SkipWithError("not saved");
    project->AddView(form);
    for (auto _ : state) project->SaveForEmergency();
    project->OnCloseDocument();
}

void Open(benchmark::State& state, const char* extension, double (*open)(const CString&)) {
    const CString path = WriteProject(state.range(0), extension);
    for (auto _ : state) {
        const double seconds = open(path);
        if (seconds <= 0) return state.SkipWithError("not opened");
        state.SetIterationTime(seconds);
    }
    std::filesystem::remove(path.c_str());
}

void Sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
}

}  // namespace

BENCHMARK_CAPTURE(Open, pek, ".pek", SecondsToOpen)->Name("open")->Apply(Sizes)->UseManualTime();
BENCHMARK_CAPTURE(Open, pek, ".pek", SecondsToOpenFresh)->Name("open/fresh")->Apply(Sizes)->UseManualTime();
BENCHMARK_CAPTURE(Save, pek, ".pek")->Name("save")->Apply(Sizes);
BENCHMARK(SaveForEmergency)->Name("save/emergency")->Arg(10000)->Arg(40000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Open, xpek, ".xpek", SecondsToOpen)->Name("open/xml")->Apply(Sizes)->UseManualTime();
BENCHMARK_CAPTURE(Open, xpek, ".xpek", SecondsToOpenFresh)->Name("open/fresh/xml")->Apply(Sizes)->UseManualTime();
BENCHMARK_CAPTURE(Save, xpek, ".xpek")->Name("save/xml")->Apply(Sizes);

int main(int argc, char** argv) {
    // The files opened here do not belong among the user's recent ones.
    qputenv("XDG_CONFIG_HOME", g_folder.path().toUtf8());
    if (argc == 3 && std::string_view(argv[1]) == OpenOnceSwitch) {
        std::cout << SecondsToOpen(argv[2]);
        return 0;
    }
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
    benchmark::RunSpecifiedBenchmarks();
}
