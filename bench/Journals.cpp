// The reports that list bookings, with 1,000 accounts and 100,000 bookings, and the ledger up to date.
#include "Measure.h"
#include "output/CBericht.h"
#include "reports/CBericht_offene_Posten.h"
#include "reports/CKonto_Journal.h"
#include "reports/COrdner_Bericht.h"

namespace {

// The report is filled and turned into text lines. One booking in ten is an open item.
template <class Report>
void FillAndWrite(benchmark::State& state) {
    const auto document = MakeProject(100000, Umbuchungen::With);
    {
        const BulkChange bulk(*document);
        ForEach<CBuchung>(document->GetRootEntry(), [](CBuchung& b) {
            if (b.ID % 10 == 5) ChangeEntry(b, [&] { b.ist_offener_Posten = true; });
        });
    }
    auto& report = *InsertNew<Report>(*InsertNew<COrdner_Bericht>(document->GetRootEntry()));
    AddAllBalances(*document);
    for (auto _ : state) {
        CBericht bericht;
        report.BuildBericht(bericht);
        state.counters["lines"] = static_cast<double>(bericht.WriteText().size());
    }
}

}  // namespace

BENCHMARK(FillAndWrite<CKonto_Journal>)->Name("reports/journal-of-the-project")->Unit(benchmark::kMillisecond);
BENCHMARK(FillAndWrite<CBericht_offene_Posten>)->Name("reports/open-items")->Unit(benchmark::kMillisecond);
