// 100,000 bookings into a text file, with the seven standard columns and split rows.
#include "Measure.h"
#include "export/CExport.h"
#include "platform/UserInterface.h"
#include "util/Files.h"
#include "util/Paths.h"

namespace {

void Export(benchmark::State& state, Umbuchungen umbuchungen) {
    const QTemporaryDir folder;
    const auto document = MakeProject(100000, umbuchungen);
    auto& definition = *InsertNew<CExport>(*document->GetRoot<CProjekt>().Ordner_Buchungen.First());
    definition.Dateiname = folder.path().toStdString() + "/bookings.txt";
    AddAllBalances(*document);
    const ScriptedUser user;
    for (auto _ : state) definition.RunExport();
    if (!user.Said.empty()) return state.SkipWithError("not written");
    state.counters["lines"] = std::ranges::count(ReadWholeFile(ToRealPath(definition.Dateiname)), '\n');
}

}  // namespace

BENCHMARK_CAPTURE(Export, , Umbuchungen::Without)->Name("export/bookings")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Export, , Umbuchungen::With)->Name("export/with-re-postings")->Unit(benchmark::kMillisecond);
