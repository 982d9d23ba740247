// Work on many entries in one bulk change, until every balance is known again.
#include "Measure.h"

namespace {

void Change(CTreeEntry& entry, const std::function<void()>& write) {
    ChangeEntry(entry, write, {.Ask = Asked::Nobody});
}

std::unique_ptr<CBuchung> MakeBooking(const CString& soll, const CString& haben) {
    auto booking = std::make_unique<CBuchung>();
    booking->Betrag_als_Zahl = 1;
    booking->SetKonto(Soll, soll), booking->SetKonto(Haben, haben);
    return booking;
}

std::vector<CBuchung*> GetBookings(CTreeDocument& document) {
    std::vector<CBuchung*> all;
    ForEach<CBuchung>(document.GetRootEntry(), [&](CBuchung& booking) { all.push_back(&booking); });
    return all;
}

// Each account is looked up by its number, as when the new name comes from a list.
void Rename(benchmark::State& state) {
    Measure(state, AsItIs, [](CTreeDocument& document) {
        for (int number = 1000; number < 2000; ++number) {
            auto& konto = *document.FindByName<CKonto>(document.GetRootEntry(), std::to_string(number));
            Change(konto, [&] { konto.Bezeichnung = "Aufwand Nr. " + konto.ID; });
        }
    });
}

// 2,000 accounts are changed, and the balance of each is read at once.
void Flag(benchmark::State& state) {
    auto addAccounts = [](CTreeDocument& document) {
        for (int number = 2000; number < 3000; ++number) {
            auto konto = std::make_unique<CKonto>();
            konto->ID = std::to_string(number);
            InsertChild(*document.GetRoot<CProjekt>().Ordner_Konten.First(), std::move(konto), {.Index = -1});
        }
    };
    Measure(state, addAccounts, [](CTreeDocument& document) {
        ForEach<CKonto>(*document.GetRoot<CProjekt>().Ordner_Konten.First(), [&](CKonto& konto) {
            Change(konto, [&] { konto.In_Grafik_anzeigen = true; });
            benchmark::DoNotOptimize(Hauptbuch::Get(document).GetSalden(konto));
        });
    });
}

// Every booking gets a split on account 1571 and a booking below it. With "again", all have both before the time
// counts.
void Fill(benchmark::State& state, bool again) {
    std::vector<CBuchung*> bookings;
    auto fill = [&](CTreeDocument& document) {
        const CString name = "1571";
        for (auto booking : bookings) {
            auto& tax = *document.FindByName<CKonto>(*booking, name);
            if (booking->GetKonto(HabenSplit) == &tax) continue;
            Change(*booking, [&] { booking->Konten[HabenSplit].Ref.Link(tax, name), booking->Split[Haben] = 7; });
            InsertChild(*booking, MakeBooking(booking->GetKontonummer(Soll), name));
        }
    };
    auto prepare = [&](CTreeDocument& document) {
        bookings = GetBookings(document);
        const BulkChange bulk(document);
        if (again) fill(document);
    };
    Measure(state, prepare, fill);
}

// A change that writes what is there already, for every booking.
void Unchanged(benchmark::State& state) {
    Measure(state, AsItIs, [](CTreeDocument& document) {
        ForEach<CBuchung>(document.GetRootEntry(), [&](CBuchung& booking) {
            benchmark::DoNotOptimize(document.FindByName<CKonto>(booking, booking.Konten[Soll].Ref.GetText()));
            Change(booking, [&] { booking.ist_offener_Posten = false; });
        });
    });
}

// 10,000 times: a booking comes, another goes, and a balance and a date range of the busiest account are read.
void Read(benchmark::State& state) {
    Measure(state, AsItIs, [](CTreeDocument& document) {
        auto& groups = document.GetRoot<CProjekt>().Ordner_Buchungen.First()->Buchungsgruppen;
        auto& konto = *document.FindByName<CKonto>(document.GetRootEntry(), "1000");
        for (size_t i = 0; i < 10000; ++i) {
            auto& group = groups[i % groups.GetCount()];
            DeleteEntry(*group.Buchungen.First());
            InsertChild(group, MakeBooking("1000", "1500"), {.Index = -1});
            benchmark::DoNotOptimize(Hauptbuch::Get(document).GetSalden(konto));
            if (i % 10 == 0)
                benchmark::DoNotOptimize(Hauptbuch::Get(document).GetSummen(konto, {{2020, 1, 1}, {2021, 1, 1}}));
        }
    });
}

// 100,000 bookings are inserted at the top of a list, and deleted again.
void InsertAndDelete(benchmark::State& state) {
    Measure(state, AsItIs, [](CTreeDocument& document) {
        auto& group = *document.GetRoot<CProjekt>().Ordner_Buchungen.First()->Buchungsgruppen.First();
        std::vector<std::unique_ptr<CTreeEntry>> bookings;
        for (int i = 0; i < 100000; ++i) bookings.push_back(MakeBooking("1000", "1500"));
        DeleteEntries(InsertChildren(group, *group.GetType().GetListFor(CBuchung::Type), std::move(bookings)));
    });
}

}  // namespace

BENCHMARK(Rename)->Name("bulk/rename")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(Flag)->Name("bulk/flag")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Fill, first, false)->Name("bulk/fill")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Fill, again, true)->Name("bulk/fill/again")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(Unchanged)->Name("bulk/unchanged")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(Read)->Name("bulk/read")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(InsertAndDelete)->Name("bulk/insert-delete")->Iterations(3)->Unit(benchmark::kMillisecond);
