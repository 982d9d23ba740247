// The filter of a project is applied anew to all its bookings: another year, within one class.
#include <benchmark/benchmark.h>

#include "Projects.h"

namespace {

void ApplyFilter(benchmark::State& state) {
    const auto document = MakeProject(state.range(0));
    auto& project = document->GetRoot<CProjekt>();
    auto& region = *project.Ordner_Klassifizierung.First();
    region.Auswahl = "1 Nord", region.Filtern = true;
    project.Datumsbereich = true;
    int year = 2015;
    for (auto _ : state) {
        project.min__Datum = COleDateTime(year, 1, 1);
        project.max__Datum = COleDateTime(year, 12, 31);
        year = year == 2015 ? 2020 : 2015;
        project.UpdateFilter();
    }
}

}  // namespace

BENCHMARK(ApplyFilter)->Name("filter")->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
