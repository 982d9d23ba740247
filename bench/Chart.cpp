// Twenty series of 120 months, painted at 1200 x 300 on a screen of double density.
#include <benchmark/benchmark.h>

#include <QImage>
#include <random>

#include "Application.h"
#include "Projects.h"
#include "charts/CKontoDiagramm.h"
#include "charts/Diagramm_Window.h"

// Marks twenty accounts with subordinate ones, so that the chart shows them.
static std::unique_ptr<CTreeDocument> MakeMarkedProject() {
    auto document = MakeProject(100000);
    int marked = 0;
    ForEach<CKonto>(document->GetRootEntry(), [&](CKonto& account) {
        if (!account.Konten.IsEmpty() && marked < 20) account.In_Grafik_anzeigen = true, ++marked;
    });
    return document;
}

static void FillChart(benchmark::State& state) {
    const auto document = MakeMarkedProject();
    CKontoDiagramm chart;
    chart.Fill(document.get(), nullptr);
    for (auto _ : state) chart.Fill(document.get(), nullptr);
    if (chart.Punkttabellen.size() != 20) state.SkipWithError("not twenty series");
}

static void PaintChart(benchmark::State& state) {
    StartApplication();
    CKontoDiagramm chart;
    chart.Fill(MakeMarkedProject().get(), nullptr);
    // Curves that jump over a good part of the plot from month to month, as monthly balances do.
    std::mt19937 random;
    std::normal_distribution<> amount((chart.YMin + chart.YMax) / 2, (chart.YMax - chart.YMin) / 8);
    for (CPunkttabelle& series : chart.Punkttabellen) {
        series.Reset();
        for (int month = 1; month <= 120; ++month)
            series.AddPunkt(std::lerp(chart.XMin, chart.XMax, month / 121.0), amount(random));
    }
    DiagrammWindow window(chart);
    window.resize(1200, 300);
    QImage screen(window.size() * 2, QImage::Format_RGB32);
    screen.setDevicePixelRatio(2);
    window.render(&screen);
    for (auto _ : state) window.render(&screen);
}

BENCHMARK(FillChart)->Name("panes/chart_fill")->Unit(benchmark::kMillisecond);
BENCHMARK(PaintChart)->Name("panes/chart_paint")->Unit(benchmark::kMillisecond);
