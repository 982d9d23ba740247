// 100,000 bookings are taken over into a group, and the group is dissolved: in the real frame, with the bookings' rows
// open, until the window is painted and every balance is known again.
#include <benchmark/benchmark.h>

#include <QDockWidget>

#include "Application.h"
#include "Projects.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/ProjectWindow.h"
#include "controls/DesktopUser.h"
#include "groups/CBuchungsgruppe.h"
#include "groups/CBuchungsuebernahme.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "tree/Changes.h"

namespace {

struct AgreeingUser : DesktopUser {
    Answer Ask(const CString&, Buttons, const CString&) override { return Answer::Yes; }
};

void MoveBookings(benchmark::State& state, bool timesDissolving) {
    StartApplication();
    const AgreeingUser user;
    // One booking in ten lies below another, so that state.range(0) bookings lie side by side.
    auto made = MakeProject(state.range(0) * 10 / 9);
    auto& document = *made;
    auto& outer = GatherBookings(document);
    const size_t bookings = outer.Buchungen.GetCount();
    auto& inner = *InsertNew<CBuchungsgruppe>(outer);
    InsertNew<CBuchung>(inner);

    CMainFrame frame;
    frame.show();
    auto& tree = frame.AddProject(std::move(made)).GetTree();
    tree.SelectEntry(inner);
    CBuchungsuebernahme all;
    all.Buchungstext_enthalt___ = true;
    auto run = [&](bool timed, const std::function<void()>& work, const CBuchungsgruppe& target) {
        state.PauseTiming();
        tree.SetExpanded(inner, true);
        QApplication::processEvents();
        if (timed) state.ResumeTiming();
        work();
        frame.repaint();
        QApplication::processEvents();
        benchmark::DoNotOptimize(AddAllBalances(document));
        if (!timed) state.ResumeTiming();
        if (target.Buchungen.GetCount() < bookings || !tree.isExpanded(tree.currentIndex()))
            state.SkipWithError("not moved, or not open");
    };
    for (auto _ : state) {
        run(
            !timesDissolving, [&] { inner.UbernimmBuchungen(all); }, inner);
        run(
            timesDissolving, [&] { inner.Auflosen(); }, outer);
    }
}

// A reset of a layout with nearly every pane shown and one floating, until the window is painted.
void ResetLayout(benchmark::State& state) {
    StartApplication();
    auto made = MakeProject(state.range(0) * 10 / 9);
    auto& group = GatherBookings(*made);
    CMainFrame frame;
    frame.show();
    auto& tree = frame.AddProject(std::move(made)).GetTree();
    tree.SetExpanded(group, true);
    tree.SelectEntry(*group.Buchungen.First());
    for (auto _ : state) {
        state.PauseTiming();
        for (const DockPane& pane : GetDockPanes()) frame.ShowPane(pane.Id, pane.Id != Pane::Muster);
        static_cast<QDockWidget*>(frame.GetPane(Pane::Belege).parentWidget())->setFloating(true);
        QApplication::processEvents();
        state.ResumeTiming();
        frame.SendCommand(Cmd::ResetLayout);
        frame.repaint();
        QApplication::processEvents();
    }
}

// A group is unfolded for the first time, until its rows are painted.
void Unfold(benchmark::State& state) {
    StartApplication();
    for (auto _ : state) {
        state.PauseTiming();
        {
            auto made = MakeProject(state.range(0) * 10 / 9);
            auto& group = GatherBookings(*made);
            CMainFrame frame;
            frame.show();
            auto& tree = frame.AddProject(std::move(made)).GetTree();
            tree.SelectEntry(group);
            frame.repaint();
            QApplication::processEvents();
            state.ResumeTiming();
            tree.SetExpanded(group, true);
            frame.repaint();
            state.PauseTiming();
            if (!tree.isExpanded(tree.currentIndex())) state.SkipWithError("not open");
        }
        state.ResumeTiming();
    }
}

}  // namespace

BENCHMARK_CAPTURE(MoveBookings, take, false)->Name("frame/take-over")->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MoveBookings, dissolve, true)->Name("frame/dissolve")->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(ResetLayout)->Name("frame/reset-layout")->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(Unfold)->Name("frame/unfold")->Arg(100000)->Iterations(5)->Unit(benchmark::kMillisecond);
