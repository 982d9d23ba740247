// The filter of a project is applied anew to all its bookings.
#include <benchmark/benchmark.h>

#include "project/CProjekt.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"

namespace {

void ApplyFilter(benchmark::State& state) {
    CTreeDocument document;
    auto& project = document.GetRoot<CProjekt>();
    project.OnCreated();
    auto& region = *InsertNew<COrdner_Klassifizierung>(project);
    region.Bezeichnung = "Region";
    region.Auswahl = "1 ";
    region.Filtern = true;
    InsertNew<CKlassifizierung>(region)->ID = "1";

    // In groups of a thousand, over ten years.
    auto& folder = *project.Ordner_Buchungen.First();
    for (int64_t i = 0; i < state.range(0); ++i) {
        if (i % 1000 == 0) InsertNew<CBuchungsgruppe>(folder, {.Index = -1});
        auto& group = *folder.Buchungsgruppen.Last();
        auto booking = std::make_unique<CBuchung>();
        booking->Datum = COleDateTime(2015 + static_cast<int>(i % 10), 1 + static_cast<int>(i % 12), 1);
        booking->Klassifizierungen = {{"Region", "1 "}};
        group.Buchungen.Attach(group, group.Buchungen.GetCount(), std::move(booking));
    }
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
