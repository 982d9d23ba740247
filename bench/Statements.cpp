// Journals and statements of 100,000 bookings, with the ledger up to date.
#include "Measure.h"
#include "accounts/Kontojournal.h"
#include "output/CB_Tabelle.h"
#include "output/CBericht.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"

namespace {

// Every booking is credited to one account.
void Journal(benchmark::State& state) {
    const auto document = MakeProject(100000);
    auto& bank = *document->FindByName<CKonto>(document->GetRootEntry(), "1002");
    {
        const BulkChange bulk(*document);
        ForEach<CBuchung>(document->GetRootEntry(),
                          [&](CBuchung& b) { ChangeEntry(b, [&] { b.SetKonto(Haben, bank.GetTitle()); }); });
    }
    AddAllBalances(*document);
    for (auto _ : state) {
        CBericht bericht;
        ReportLines text;
        MakeJournalTabelle(CKontoReport(bank), false)->WriteText(bericht, text);
        state.counters["lines"] = static_cast<double>(text.Lines.size());
    }
}

void TextFile(benchmark::State& state) {
    const QTemporaryDir folder;
    const auto document = MakeProject(100000);
    AddAllBalances(*document);
    for (auto _ : state) {
        ScriptedUser user;
        user.Files = {CString(folder.path().toStdString() + "/statements.txt")};
        document->GetRoot<CProjekt>().Ordner_Konten.First()->OnCommand(Cmd::AccountsSaveStatements);
        if (user.Said.empty() || !user.Said.back().ends_with(".txt")) return state.SkipWithError("not written");
    }
}

}  // namespace

BENCHMARK(Journal)->Name("statements/journal-and-text-lines")->Unit(benchmark::kMillisecond);
BENCHMARK(TextFile)->Name("statements/text-file")->Unit(benchmark::kMillisecond);
