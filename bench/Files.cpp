// Opening and saving projects, in both formats.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "Projects.h"

namespace {

const CString Folder = "/dev/shm/";

void Save(benchmark::State& state, const char* extension) {
    const auto project = MakeProject(state.range(0));
    const CString path = Folder + "bench" + extension;
    for (auto _ : state)
        if (!project->OnSaveDocument(path)) return state.SkipWithError("not saved");
    state.counters["MB"] = static_cast<double>(std::filesystem::file_size(path.c_str())) / 1e6;
    project->OnCloseDocument();
    std::filesystem::remove(path.c_str());
}

// Until every balance is known.
void Open(benchmark::State& state, const char* extension) {
    const CString path = Folder + "bench" + extension;
    {
        const auto project = MakeProject(state.range(0));
        project->OnSaveDocument(path);
        project->OnCloseDocument();
    }
    for (auto _ : state) {
        auto project = std::make_unique<CTreeDocument>();
        if (!project->OnOpenDocument(path)) return state.SkipWithError("not opened");
        benchmark::DoNotOptimize(AddAllBalances(*project));
        state.PauseTiming();
        project->OnCloseDocument();
        project.reset();
        state.ResumeTiming();
    }
    std::filesystem::remove(path.c_str());
}

}  // namespace

BENCHMARK_CAPTURE(Open, pek, ".pek")->Name("open")->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Save, pek, ".pek")->Name("save")->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Open, xpek, ".xpek")->Name("open/xml")->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Save, xpek, ".xpek")->Name("save/xml")->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
