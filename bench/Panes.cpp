// The panes of an account and of a booking, with 100,000 bookings and the ledger up to date. Every booking names the
// first account, which has 99 below it.
#include <benchmark/benchmark.h>

#include <QDockWidget>

#include "Application.h"
#include "Projects.h"
#include "accounts/Kontobuchungen.h"
#include "accounts/Kontolisten.h"
#include "accounts/Monate.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/ProjectWindow.h"
#include "bookings/Buchungskonten.h"
#include "panes/DockPanes.h"

namespace {

struct LargeAccount {
    LargeAccount() {
        auto& accounts = Document->GetRoot<CProjekt>().Ordner_Konten.First()->Konten;
        Konto = &accounts[0], Other = &accounts[1];
        const BulkChange bulk(*Document);
        ForEach<CBuchung>(Document->GetRootEntry(), [&](CBuchung& b) {
            ChangeEntry(b, [&] {
                b.SetKonto(Soll, std::to_string(1000 + (b.ID % 2 ? 0 : b.ID / 2 % 100)));
                b.SetKonto(Haben, std::to_string(1100 + b.ID % 900));
                b.Datum = COleDateTime(2015, 1, 1) + b.ID * 7919 % 3652;
            });
            if (b.ID == 50003) Buchung = &b;
        });
        Hauptbuch::Get(*Document).GetSaldoAm(*Konto, {2030, 1, 1});
    }
    std::unique_ptr<CTreeDocument> Document = MakeProject(100000);
    CKonto *Konto, *Other;
    CBuchung* Buchung = nullptr;
};

void CountRows(benchmark::State& state, size_t (*fill)(LargeAccount&)) {
    LargeAccount books;
    size_t rows = 0;
    for (auto _ : state) rows = fill(books);
    state.counters["rows"] = static_cast<double>(rows);
}

size_t Bookings(LargeAccount& books) { return Kontobuchungen(*books.Konto, {2030, 1, 1}, false).Rows.size(); }
size_t CounterAccounts(LargeAccount& books) { return GetGegenkonten(*books.Konto).Rows.size(); }
size_t Months(LargeAccount& books) {
    return Hauptbuch::Get(*books.Document).GetSummen(*books.Konto, GetMonatsgrenzen(*books.Document)).size();
}
size_t MonthRows(LargeAccount& books) { return GetMonatsubersicht(*books.Konto).Rows.size(); }
size_t Accounts(LargeAccount& books) { return GetBuchungskonten(*books.Buchung).size(); }
size_t AccountsAfterEdit(LargeAccount& books) {
    ChangeEntry(*books.Buchung, [&] { books.Buchung->Betrag_als_Zahl += 1; });
    return Accounts(books);
}

// An account is selected in the real frame, until the frame is painted; with all panes in sight, or with none.
void SelectAccount(benchmark::State& state, bool shown) {
    StartApplication();
    LargeAccount books;
    CMainFrame frame;
    frame.resize(1900, 1100);
    frame.show();
    for (const DockPane& pane : GetDockPanes()) {
        // The pane leaves its group of tabs, so that no other one hides it.
        auto dock = qobject_cast<QDockWidget*>(frame.GetPane(pane.Id).parentWidget());
        auto site = static_cast<QMainWindow*>(dock->parentWidget());
        site->addDockWidget(site->dockWidgetArea(dock), dock);
        frame.ShowPane(pane.Id, shown);
    }
    auto& tree = frame.AddProject(std::move(books.Document)).GetTree();
    auto select = [&](CKonto& account) {
        tree.SelectEntry(account);
        QApplication::processEvents();
    };
    for (auto _ : state) {
        state.PauseTiming();
        select(*books.Other);
        state.ResumeTiming();
        select(*books.Konto);
    }
}

}  // namespace

BENCHMARK_CAPTURE(CountRows, , Bookings)->Name("panes/bookings-on-account")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(CountRows, , CounterAccounts)->Name("panes/counter-accounts")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(CountRows, , Months)->Name("panes/months")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(CountRows, , MonthRows)->Name("panes/months-as-rows")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(CountRows, , Accounts)->Name("panes/accounts-of-a-booking")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(CountRows, , AccountsAfterEdit)->Name("panes/accounts-after-an-edit")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SelectAccount, , true)->Name("panes/select-with-all")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SelectAccount, , false)->Name("panes/select-with-none")->Unit(benchmark::kMillisecond);
