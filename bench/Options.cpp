// From OK in the options, with another font for the tree, until the window is painted; the bookings' rows are open.
#include "util/Options.h"

#include <benchmark/benchmark.h>

#include <QAbstractButton>

#include "Application.h"
#include "Projects.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/ProjectWindow.h"
#include "controls/CDialogEx.h"
#include "controls/ControlSheet.h"
#include "resources/dialogs/Options.h"
#include "resources/menus.h"
#include "resources/panes.h"

namespace {

void AcceptOptions(benchmark::State& state, bool withMessages) {
    StartApplication();
    auto document = MakeProject(state.range(0) * 10 / 9);
    auto& group = GatherBookings(*document);
    CMainFrame frame;
    frame.show();
    frame.ShowPane(Pane::Meldungen, withMessages);
    auto& tree = frame.AddProject(std::move(document)).GetTree();
    tree.SelectEntry(*group.Buchungen.begin());
    QApplication::processEvents();
    for (auto _ : state) {
        state.PauseTiming();
        const QFont before = tree.font();
        QTimer::singleShot(0, qApp, [&] {
            auto dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            const ControlSheet& sheet = *dialog->findChild<ControlSheet*>();
            sheet.Get<QAbstractButton>(Dlg::Options::feste_Buchstabenbreite_bei_Buchungen_im_Projektbaum)->click();
            state.ResumeTiming();
            dialog->accept();
        });
        frame.SendCommand(Cmd::Options);
        QApplication::processEvents();
        frame.repaint();
        if (tree.font() == before) state.SkipWithError("not applied");
    }
    g_Options.ResetToDefaults();
}

}  // namespace

BENCHMARK_CAPTURE(AcceptOptions, plain, false)->Name("options/ok")->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(AcceptOptions, messages, true)
    ->Name("options/ok-with-messages")
    ->Arg(100000)
    ->Unit(benchmark::kMillisecond);
