// 100,000 bookings with vouchers, and 10,000 files in a folder.
#include <benchmark/benchmark.h>

#include <QTemporaryDir>
#include <fstream>

#include "Projects.h"
#include "tree/Changes.h"
#include "util/Numbers.h"
#include "vouchers/Belegliste.h"
#include "vouchers/Belegverwendung.h"

namespace {

struct Vouchers {
    Vouchers() {
        auto name = [](int n) { return "B_" + IntStrPadded(1 + n % 10000, 4) + ".tif"; };
        for (int n = 0; n < 10000; ++n) std::ofstream(Folder + "/" + name(n));
        Document->GetRoot<CProjekt>().Beleg_Unterverzeichnis = Folder;
        ForEach<CBuchung>(Document->GetRootEntry(), [&](CBuchung& b) { b.Dokument = name(b.ID); });
    }
    const QTemporaryDir Temporary;
    const CString Folder = Temporary.path().toStdString();
    const std::unique_ptr<CTreeDocument> Document = MakeProject(100000);
    CBuchungsgruppe& Group = Document->GetRoot<CProjekt>().Ordner_Buchungen[0].Buchungsgruppen[0];
};

void Counts(benchmark::State& state) {
    const Vouchers v;
    const Belegliste files(v.Folder);
    for (auto _ : state) benchmark::DoNotOptimize(Belegverwendung(*v.Document).Count(v.Folder, files.Names));
}

void AfterEdit(benchmark::State& state) {
    const Vouchers v;
    auto& booking = v.Group.Buchungen[0];
    Belegverwendung::Get(*v.Document);
    int n = 0;
    for (auto _ : state) {
        ChangeEntry(booking, [&] { booking.Dokument = "B_000" + IntStr(1 + ++n % 9) + ".tif"; });
        benchmark::DoNotOptimize(Belegverwendung::Get(*v.Document).GetUsers(booking.GetBelegpfad()));
    }
}

void Rows(benchmark::State& state) {
    const Vouchers v;
    auto& uses = Belegverwendung::Get(*v.Document);
    for (auto _ : state) benchmark::DoNotOptimize(uses.Count(v.Folder, Belegliste(v.Folder).Names));
}

void NextName(benchmark::State& state) {
    const Vouchers v;
    for (auto _ : state) benchmark::DoNotOptimize(v.Group.GetNextFilename());
}

}  // namespace

BENCHMARK(Counts)->Name("vouchers/counts")->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(AfterEdit)->Name("vouchers/after_edit")->Iterations(100)->Unit(benchmark::kMillisecond);
BENCHMARK(Rows)->Name("vouchers/rows")->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(NextName)->Name("vouchers/next_name")->Iterations(5)->Unit(benchmark::kMillisecond);
