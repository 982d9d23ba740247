// Among 100,000 bookings: a booking from a template until it is in the balances, and the rows of the templates pane.
#include <benchmark/benchmark.h>

#include "Projects.h"
#include "templates/COrdner_Muster.h"
#include "templates/Musterbuchung.h"
#include "templates/Musterubersicht.h"
#include "tree/Changes.h"

namespace {

// Adds a template with two subordinate ones, which takes its amount from a balance.
CMuster& AddMuster(CProjekt& project) {
    auto muster = std::make_unique<CMuster>();
    muster->Betrag_aus_Kontosaldo_bestimmen = true;
    muster->Kontensaldo.Ref.SetText("1002");
    muster->Belegnummer_vergeben = CMuster::NaechsteNummer;
    muster->Konten[Soll].Ref.SetText("1003"), muster->Konten[Haben].Ref.SetText("1004");
    for (const char* account : {"1005", "1006"}) {
        auto& below = Append(*muster, muster->Untermuster);
        below.Formel = true, below.SBetrag = "$*0.5";
        below.Konten[Soll].Ref.SetText(account), below.Konten[Haben].Ref.SetText("1003");
    }
    return static_cast<CMuster&>(*InsertChild(*InsertNew<COrdner_Muster>(project), std::move(muster)));
}

void Book(benchmark::State& state, bool inOneGroup) {
    const auto document = MakeProject(100000);
    auto& project = document->GetRoot<CProjekt>();
    auto& group = inOneGroup ? GatherBookings(*document) : project.Ordner_Buchungen[0].Buchungsgruppen[0];
    group.SortChildren();
    auto& muster = AddMuster(project);
    auto& konto = *muster.Untermuster[0].GetKonto(Soll);
    auto balance = [&] { return Hauptbuch::Get(*document).GetSalden(konto).GetNeu(); };
    int64_t before = balance();
    for (auto _ : state) {
        MusterEinfuegen(muster, &group);
        if (const int64_t now = balance(); std::exchange(before, now) == now) return state.SkipWithError("not booked");
    }
}

void Rows(benchmark::State& state, const char* search) {
    const auto document = MakeProject(100000);
    auto& project = document->GetRoot<CProjekt>();
    auto& group = project.Ordner_Buchungen[0].Buchungsgruppen[50];
    COrdner_Muster* folders[] = {InsertNew<COrdner_Muster>(project), InsertNew<COrdner_Muster>(group)};
    for (int i = 0; i < 1000; ++i) {
        auto muster = std::make_unique<CMuster>();
        muster->Bezeichnung = "Rechnung vom Händler Nr. " + std::to_string(i * 7919 % 1000);
        InsertChild(*folders[i % 2], std::move(muster));
    }
    for (auto _ : state) benchmark::DoNotOptimize(Musterubersicht::GetRows(*document, &group.Buchungen[0], search));
}

}  // namespace

BENCHMARK_CAPTURE(Book, group, false)->Name("template/book")->Iterations(50)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Book, all, true)->Name("template/book/one_group")->Iterations(50)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rows, all, "")->Name("template/rows")->Iterations(200)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rows, found, "händler")->Name("template/rows/search")->Iterations(200)->Unit(benchmark::kMillisecond);
