// The operations on a whole project of 1,000 accounts and 100,000 bookings, until every balance is known again.
#include "Application.h"
#include "Measure.h"
#include "accounts/CAutomaticRename.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/ProjectWindow.h"
#include "bookings/Nachrichten.h"
#include "groups/CSchatzung.h"
#include "platform/UserInterface.h"
#include "project/CAlte_Buchungen_loeschen.h"
#include "project/CKonto_suchen_und_ersetzen.h"
#include "util/Files.h"
#include "util/Guards.h"

namespace {

COrdner_Buchungen& GetFolder(CTreeDocument& document) { return *document.GetRoot<CProjekt>().Ordner_Buchungen.First(); }

// Deletes the bookings of nine years out of ten, without the copy that the command saves first.
void CloseYears(CTreeDocument& document) {
    auto& group = *GetFolder(document).Buchungsgruppen.First();
    RemoveBookingsBefore({2024, 1, 1}, group, document.FindByName<CKonto>(group, "1999"));
}

void Delete(benchmark::State& state) { Measure(state, AsItIs, CloseYears); }

// The same in the real frame, with all bookings in one group whose rows are open.
void DeleteInWindow(benchmark::State& state) {
    StartApplication();
    for (auto _ : state) {
        state.PauseTiming();
        auto made = MakeProject(100000);
        auto& document = *made;
        auto& group = GatherBookings(document);
        auto frame = std::make_unique<CMainFrame>();
        frame->show();
        auto& tree = frame->AddProject(std::move(made)).GetTree();
        tree.SelectEntry(group);
        tree.SetExpanded(group, true);
        QApplication::processEvents();
        state.ResumeTiming();
        CloseYears(document);
        frame->repaint();
        QApplication::processEvents();
        benchmark::DoNotOptimize(AddAllBalances(document));
        state.PauseTiming();
        frame.reset();
        state.ResumeTiming();
    }
}

// Replaces the busiest account, which every fifth booking names.
void Replace(benchmark::State& state) {
    const ScriptedUser user;
    const ScopedValue answer(DialogFor<CKonto_suchen_und_ersetzen>(), {[](CKonto_suchen_und_ersetzen& choice) {
                                 return choice = {"1000", "1500"}, true;
                             }});
    Measure(state, AsItIs, [](CTreeDocument& document) { ReplaceAccount(document.GetRootEntry()); });
    state.SetLabel(user.Said.back());
}

void Rename(benchmark::State& state) {
    const QTemporaryDir folder;
    const std::string path = folder.path().toStdString() + "/names.txt";
    std::string names;
    for (int number = 1000; number < 2000; ++number) names += std::to_string(number) + " Revenue\n";
    WriteFileSafely(path, names);
    ScriptedUser user;
    Measure(
        state, [&](CTreeDocument&) { user.Files = {CString(path)}; },
        [](CTreeDocument& document) { RunAutomaticRename(*document.GetRoot<CProjekt>().Ordner_Konten.First()); });
}

void Estimates(benchmark::State& state) {
    const ScriptedUser user;
    const ScopedValue answer(DialogFor<CSchatzung>(), {[](CSchatzung&) { return true; }});
    CBuchungsgruppe* group = nullptr;
    auto prepare = [&](CTreeDocument& document) {
        auto& project = document.GetRoot<CProjekt>();
        ChangeEntry(project, [&] { project.max__Datum = {2024, 12, 31}; });
        // Only some accounts have bookings in the last year; the others get twelve estimates of a fixed value.
        ForEach<CKonto>(project, [](CKonto& konto) {
            konto.Trend = konto.ID.back() == '3';
            konto.Einen_festen_Wert_verwenden = true, konto.Fester_Wert = 10;
        });
        auto& counterpart = *InsertNew<CKonto>(*project.Ordner_Konten.First());
        ChangeEntry(counterpart, [&] { counterpart.ID = "9999"; });
        group = InsertNew<CBuchungsgruppe>(GetFolder(document));
    };
    Measure(state, prepare, [&](CTreeDocument&) {
        Estimate(*group);
        state.counters["bookings"] = static_cast<double>(group->Buchungen.GetCount());
    });
}

void Accept(benchmark::State& state) {
    Measure(state, AsItIs, [](CTreeDocument& document) {
        CspBuchungAnnehmen accept;
        GetFolder(document).Spider(accept);
    });
}

}  // namespace

BENCHMARK(Delete)->Name("operations/delete")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(Replace)->Name("operations/replace")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(Rename)->Name("operations/rename")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(Estimates)->Name("operations/estimate")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(Accept)->Name("operations/accept")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(DeleteInWindow)->Name("operations/delete/window")->Iterations(3)->Unit(benchmark::kMillisecond);
