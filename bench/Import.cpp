// A text file is imported in the real frame, with the rows open that take it, until the window is painted and every
// balance is known again.
#include "import/Import.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <QTemporaryDir>
#include <fstream>

#include "Application.h"
#include "Projects.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/ProjectWindow.h"
#include "import/CImport_aus_Textdatei.h"
#include "platform/UserInterface.h"
#include "tree/Changes.h"
#include "util/Guards.h"
#include "util/Options.h"

namespace {

enum class Case { Append, Top, Update, Accounts };

void WriteRows(const CString& path, Case what, int rows, int euros) {
    std::ofstream file(path);
    for (int i = 0; i < rows; ++i) {
        if (what == Case::Accounts) {
            file << 10000 + i << ";Kunde Nr. " << i << "\n";
            continue;
        }
        file << (what == Case::Update ? 2000 + i : 0) << ";" << 1 + i % 28 << "." << 1 + i % 12 << ".2024;"
             << euros + i % 900 << ",50;" << 1000 + i * 7 % 1000 << ";" << 1000 + i * 13 % 1000 << ";" << i
             << ToUtf8(";\"Rechnung Nr. ") << i << ToUtf8(" vom Händler; an der Ecke\"\n");
    }
}

void ImportRows(benchmark::State& state, Case what) {
    StartApplication();
    const ScopedValue inPlace(g_Options.Import_erstellt_neue_Buchungsgruppe, what == Case::Append);
    const QTemporaryDir folder;
    const bool accounts = what == Case::Accounts;
    const int rows = accounts ? 10000 : 100000;
    for (auto _ : state) {
        state.PauseTiming();
        malloc_trim(0);
        auto made = MakeProject(1000);
        auto& document = *made;
        auto& project = document.GetRoot<CProjekt>();
        CTreeEntry& owner = accounts ? static_cast<CTreeEntry&>(project.Ordner_Konten[0])
                                     : project.Ordner_Buchungen[0].Buchungsgruppen[0];
        auto& import = *InsertNew<CImport_aus_Textdatei>(owner);
        import.Dateiname = folder.path().toStdString() + "/rows.csv";
        import.Oben_einfugen = what == Case::Top;
        const auto columns = SplitNames(accounts ? "ID, Bezeichnung"
                                                 : "ID, Date, Amount, Debit account number, Credit account number, "
                                                   "Document number, booking text");
        for (auto& field : import.Felder)
            if (auto column = std::ranges::find(columns, field.Importname); column != columns.end())
                field.Spalte_in_Textdatei = static_cast<int>(column - columns.begin()) + 1;
        if (what == Case::Update) WriteRows(import.Dateiname, what, rows, 1), Import(import);
        WriteRows(import.Dateiname, what, rows, 2);
        auto count = [&] {
            int entries = 0;
            ForEachTreeEntry(owner, [&](CTreeEntry& e) { entries += e.IsA<CBuchung>() || e.IsA<CKonto>(); });
            return entries;
        };
        const int expected = count() + (what == Case::Update ? 0 : rows);
        {
            CMainFrame frame;
            frame.show();
            frame.AddProject(std::move(made)).GetTree().SelectEntry(import);
            QApplication::processEvents();
            AddAllBalances(document);
            ScriptedUser user;
            user.Answers = {UserInterface::Answer::Yes};

            state.ResumeTiming();
            Import(import);
            frame.repaint();
            QApplication::processEvents();
            benchmark::DoNotOptimize(AddAllBalances(document));
            state.PauseTiming();
            if (count() != expected) state.SkipWithError("not imported");
        }
        state.ResumeTiming();
    }
}

}  // namespace

BENCHMARK_CAPTURE(ImportRows, append, Case::Append)->Name("import")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ImportRows, top, Case::Top)->Name("import/top")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ImportRows, ids, Case::Update)->Name("import/update")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ImportRows, accounts, Case::Accounts)
    ->Name("import/accounts")
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);
