// The overviews among the panes, with 100,000 bookings and the ledger up to date: until their lists are filled.
#include <benchmark/benchmark.h>

#include "Application.h"
#include "Projects.h"
#include "controls/CTreeEntryListctrl.h"
#include "panes/DockPanes.h"
#include "resources/panes.h"
#include "tree/Session.h"

namespace {

// One booking in ten is an open item.
void Fill(benchmark::State& state, int id, const char* search) {
    StartApplication();
    const auto document = MakeProject(100000, Umbuchungen::With);
    ForEach<CBuchung>(document->GetRootEntry(), [](CBuchung& b) { b.ist_offener_Posten = b.ID % 10 == 5; });
    document->OnFilterChange();
    AddAllBalances(*document);
    g_Session.ActiveDocument = document.get();
    const std::unique_ptr<PaneContents> pane(RegisterPane::CreateContents(id));
    auto& list = *pane->findChild<CTreeEntryListctrl*>();
    pane->show();
    pane->SetSeen(true);
    pane->StartSearch(search);
    for (auto _ : state) {
        list.DeleteAllRows();
        pane->Renew();
    }
    state.counters["rows"] = static_cast<double>(list.GetRows().size());
    g_Session.ActiveDocument = nullptr;
}

}  // namespace

BENCHMARK_CAPTURE(Fill, open, Pane::Offene_Posten, "")->Name("panes/open-items")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Fill, accounts, Pane::Ubersicht_Konten, "1")
    ->Name("panes/search-accounts")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Fill, bookings, Pane::Ubersicht_Buchungen, "12")
    ->Name("panes/search-bookings")
    ->Unit(benchmark::kMillisecond);
