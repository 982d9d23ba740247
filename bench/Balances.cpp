// Balances of every account: after a change of the account tree, and from the ledger that is there; and one booking
// changed among many.
#include <benchmark/benchmark.h>

#include "Projects.h"
#include "output/CBericht.h"
#include "output/CBericht_Vorschau.h"
#include "resources/strings/previews.h"
#include "tree/Changes.h"

namespace {

void Balances(benchmark::State& state, bool anew) {
    const auto document = MakeProject(state.range(0), Umbuchungen::With);
    auto& account = *document->GetRoot<CProjekt>().Ordner_Konten.First()->Konten.First();
    AddAllBalances(*document);
    for (auto _ : state) {
        if (anew) document->OnEntryMoved(account);
        benchmark::DoNotOptimize(AddAllBalances(*document));
    }
}

// One booking is changed, until the balance of its debit account is known again.
void Edit(benchmark::State& state) {
    const auto document = MakeProject(state.range(0), Umbuchungen::With);
    auto& booking = *document->GetRoot<CProjekt>().Ordner_Buchungen.First()->Buchungsgruppen.First()->Buchungen.First();
    for (auto _ : state) {
        ChangeEntry(booking, [&] { booking.Betrag_als_Zahl += 1; }, {.Ask = Asked::Nobody});
        benchmark::DoNotOptimize(Hauptbuch::Get(*document).GetSalden(*booking.GetKonto(Soll)));
    }
}

// The report of all balances as text lines, with the ledger up to date.
void BalanceList(benchmark::State& state) {
    const auto document = MakeProject(state.range(0), Umbuchungen::With);
    AddAllBalances(*document);
    for (auto _ : state) {
        CBericht bericht;
        Ask(*document->GetRoot<CProjekt>().Ordner_Konten.First(), CSetup_Bericht{{}, bericht, Str::BalanceList});
        benchmark::DoNotOptimize(bericht.WriteText());
    }
}

}  // namespace

BENCHMARK(BalanceList)->Name("statements/balance_list")->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Balances, anew, true)->Name("balances")->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Balances, known, false)->Name("balances/known")->Arg(100000)->Unit(benchmark::kMicrosecond);
BENCHMARK(Edit)->Name("edit")->Arg(10000)->Arg(100000)->Unit(benchmark::kMicrosecond);
