// A scanned A4 page, from its file until it is drawn at the width of a pane.
#include <benchmark/benchmark.h>

#include <QPainter>

#include "Application.h"
#include "util/Paths.h"
#include "vouchers/CBitmapDisplay_Window.h"

static void ShowScan(benchmark::State& state) {
    StartApplication();
    const int dpi = static_cast<int>(state.range(0));
    QImage page(QSize(2480, 3508) * dpi / 300, QImage::Format_RGB32);
    page.fill(Qt::white);
    QFont font;
    font.setPixelSize(dpi / 8);
    QPainter painter(&page);
    painter.setFont(font);
    painter.drawText(page.rect(), Qt::TextWordWrap,
                     QStringLiteral("Payable within 14 days, 119.00 EUR. ").repeated(300));
    painter.end();
    const QTemporaryDir folder;
    const QString file = folder.filePath(QStringLiteral("B_0001.jpg"));
    page.save(file);

    CBitmapDisplay display;
    display.resize(800, 600);
    for (auto _ : state) {
        display.LoadFile(FromRealPath(file.toStdString()));
        display.ShowFullWidth();
        if (display.grab().toImage().pixelColor(799, 599).value() == 164) state.SkipWithError("not drawn");
    }
}

BENCHMARK(ShowScan)
    ->Name("vouchers/picture")
    ->Arg(300)
    ->Arg(600)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);
