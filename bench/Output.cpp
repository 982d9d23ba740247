// A made-up journal of 100,000 rows on its ways out: as text lines, as pages, as a PDF file, in the print preview.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <QFileInfo>
#include <QPainter>

#include "Application.h"
#include "app/DesktopPrinter.h"
#include "app/PrintPreview.h"
#include "controls/PainterDC.h"
#include "controls/QtText.h"
#include "output/CBericht.h"
#include "platform/UserInterface.h"
#include "util/Dates.h"
#include "util/Numbers.h"

namespace {

constexpr int Rows = 100000;

std::shared_ptr<CBericht> MakeJournal() {
    auto bericht = std::make_shared<CBericht>();
    bericht->BorderLeft = bericht->BorderRight = 400;
    bericht->AddUeberschrift("1200: Bank");
    auto& table = bericht->AddEintrag(std::make_unique<CB_Tabelle>(8));
    int column = 0;
    for (CString name : {"Date", "No.", "Text", "Debit", "Credit", "Balance", "Debit account", "Credit account"}) {
        table.SetColumn(column, name, name, column < 3 ? CB_Tabelle::Left : CB_Tabelle::Right);
        ++column;
    }
    const char* texts[] = {"Membership fee", "Rent for the hall in May", "Sale of food and drinks at the summer fair"};
    double balance = 0;
    for (int row = 0; row < Rows; ++row) {
        const bool debit = row % 2;
        const double amount = row * 7919 % 200000 / 100.0;
        balance += debit ? amount : -amount;
        const CString shown = BetragStr(amount), none;
        table.AddRow({DateStr(DateIn2022(1 + row * 12 / Rows, 1 + row % 28)), IntStr(row + 1), texts[row % 3],
                      debit ? shown : none, debit ? none : shown, BetragStr(balance), "1200", "8400"});
    }
    return bericht;
}

void TextLines(benchmark::State& state) {
    for (auto _ : state) state.counters["lines"] = static_cast<double>(MakeJournal()->WriteText().size());
}

void Layout(benchmark::State& state) {
    StartApplication();
    const auto bericht = MakeJournal();
    const QRect area = DesktopPrinter().GetPageLayout().paintRectPixels(UnitsPerInch);
    for (auto _ : state) {
        QPainter painter;
        PainterDC surface(painter);
        state.counters["pages"] = bericht->LayOut(surface, area.width(), area.height());
    }
}

// Looks at the memory in use after each page.
struct WatchingUser : ScriptedUser {
    static double GetMegabytes() {
        const auto heap = mallinfo2();
        return static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6;
    }
    struct Watch : Progress {
        explicit Watch(double& most) : Most(most) {}
        void SetRange(int) override {}
        void SetText(const CString&) override {}
        void StepIt() override { Most = std::max(Most, GetMegabytes()); }
        bool IsCancelled() const override { return false; }
        double& Most;
    };
    std::unique_ptr<Progress> ShowProgress(const CString&) override { return std::make_unique<Watch>(Most); }
    double Most = 0;
};

void Pdf(benchmark::State& state) {
    StartApplication();
    const auto bericht = MakeJournal();
    const QTemporaryDir folder;
    const QString file = folder.filePath(QStringLiteral("journal.pdf"));
    WatchingUser user;
    DesktopPrinter printer;
    printer.SetName({});
    const double before = user.GetMegabytes();
    for (auto _ : state) {
        user.Files = {FromQt(file)};
        if (!PrintReports("Journal", {[&] { return bericht; }})) state.SkipWithError("not printed");
    }
    state.counters["MB_on_top"] = user.Most - before;
    state.counters["MB_file"] = static_cast<double>(QFileInfo(file).size()) / 1e6;
}

void Preview(benchmark::State& state) {
    StartApplication();
    const auto bericht = MakeJournal();
    for (auto _ : state) {
        PrintPreview preview("Journal", bericht, DesktopPrinter().GetPageLayout(), nullptr);
        preview.resize(1200, 900);
        benchmark::DoNotOptimize(preview.grab());
    }
}

}  // namespace

BENCHMARK(TextLines)->Name("output/fill-and-text-lines")->Unit(benchmark::kMillisecond);
BENCHMARK(Layout)->Name("output/layout")->Unit(benchmark::kMillisecond);
BENCHMARK(Pdf)->Name("output/pdf")->Unit(benchmark::kMillisecond);
BENCHMARK(Preview)->Name("output/print-preview")->Unit(benchmark::kMillisecond);
