// The seeding of the settings, at the first start and at every later one.
#include <benchmark/benchmark.h>

#include <QTemporaryDir>

#include "layout_defaults/DefaultWorkspaceLayout.h"
#include "platform/Settings.h"

namespace {

// The time includes writing the file, if the seeding has added something.
void Seed(benchmark::State& state, bool empty) {
    const QTemporaryDir folder;
    const std::filesystem::path file = folder.path().toStdString() + "/settings";
    std::optional<Settings> settings;
    const auto seed = [&] {
        SeedDefaultWorkspaceLayout();
        if (!settings->Flush()) state.SkipWithError("not written");
    };
    Settings::UseInstead(&settings.emplace(file));
    if (!empty) seed();
    for (auto _ : state) {
        state.PauseTiming();
        if (empty) std::filesystem::remove(file);
        settings.emplace(file);
        state.ResumeTiming();
        seed();
    }
    Settings::UseInstead(nullptr);
}

}  // namespace

BENCHMARK_CAPTURE(Seed, , true)->Name("seed/empty-settings")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Seed, , false)->Name("seed/full-settings")->Unit(benchmark::kMillisecond);
