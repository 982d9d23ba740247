// A report that lists 1,000 accounts level by level, with 100,000 bookings and the ledger up to date.
#include "Measure.h"
#include "output/CBericht.h"
#include "output/CBericht_Vorschau.h"
#include "reports/CBericht_.h"
#include "reports/CKonto_Summe.h"
#include "reports/CKontoauswertung.h"
#include "reports/COrdner_Bericht.h"

namespace {

void EveryAccount(benchmark::State& state) {
    const auto document = MakeProject(100000);
    auto& project = document->GetRoot<CProjekt>();
    auto& report = *InsertNew<CBericht_>(*InsertNew<COrdner_Bericht>(project));
    auto& sum = *InsertNew<CKonto_Summe>(report);
    for (auto& top : project.Ordner_Konten[0].Konten) {
        auto evaluation = std::make_unique<CKontoauswertung>();
        evaluation->Konto.Ref.SetText(top.GetTitle());
        evaluation->untergeordnete_Konten_ausgeben = evaluation->keine_Summenkonten = true;
        InsertChild(sum, std::move(evaluation), {.Index = -1});
    }
    AddAllBalances(*document);
    auto& preview = report.BerichtVorschau[0];
    for (auto _ : state) {
        state.counters["lines"] = static_cast<double>(preview.GetBericht()->WriteText().size());
        preview.OnDeselected();
    }
}

}  // namespace

BENCHMARK(EveryAccount)->Name("reports/every-account-level-by-level")->Unit(benchmark::kMillisecond);
