// Opening and saving projects of many small entries, in both formats.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "tree/CTreeDocument.h"
#include "tree/EntryType.h"

namespace {

class CPosten : public CTreeEntry {
public:
    static const EntryType Type;
    CString Text;
    int Nummer = 0;
    double Betrag = 0;
    COleDateTime Datum = COleDateTime::Null();
    ChildList<CPosten> Posten;
};

const EntryType CPosten::Type = Describe<CPosten>("Posten")
                                    .field("Text", &CPosten::Text)
                                    .field("Nummer", &CPosten::Nummer)
                                    .field("Betrag", &CPosten::Betrag)
                                    .field("Datum", &CPosten::Datum)
                                    .children("Posten", &CPosten::Posten)
                                    .record(1, "Text, Nummer, Betrag, Datum, Posten");

const CString Folder = "/dev/shm/";

// A project with so many entries in groups of a hundred.
std::unique_ptr<CTreeDocument> MakeProject(int count) {
    auto root = std::make_unique<CPosten>();
    for (int i = 0; i < count; ++i) {
        auto entry = std::make_unique<CPosten>();
        entry->Text = "Rechnung Nr. " + std::to_string(i) + " vom Händler an der Ecke";
        entry->Nummer = i;
        entry->Betrag = i * 0.01;
        entry->Datum = COleDateTime(2022, 1 + i % 12, 1 + i % 28);
        auto& parent = i % 100 ? *root->Posten.Last() : *root;
        parent.Posten.Attach(parent, parent.Posten.GetCount(), std::move(entry));
    }
    auto project = std::make_unique<CTreeDocument>("Posten");
    project->SetRootEntry(std::move(root));
    return project;
}

void Save(benchmark::State& state, const char* extension) {
    const auto project = MakeProject(static_cast<int>(state.range(0)));
    const CString path = Folder + "bench" + extension;
    for (auto _ : state)
        if (!project->OnSaveDocument(path)) return state.SkipWithError("not saved");
    state.counters["MB"] = static_cast<double>(std::filesystem::file_size(path.c_str())) / 1e6;
    project->OnCloseDocument();
    std::filesystem::remove(path.c_str());
}

void Open(benchmark::State& state, const char* extension) {
    const CString path = Folder + "bench" + extension;
    {
        const auto project = MakeProject(static_cast<int>(state.range(0)));
        project->OnSaveDocument(path);
        project->OnCloseDocument();
    }
    for (auto _ : state) {
        auto project = std::make_unique<CTreeDocument>("Posten");
        if (!project->OnOpenDocument(path)) return state.SkipWithError("not opened");
        state.PauseTiming();
        project->OnCloseDocument();
        project.reset();
        state.ResumeTiming();
    }
    std::filesystem::remove(path.c_str());
}

}  // namespace

BENCHMARK_CAPTURE(Open, pek, ".pek")->Name("open")->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Save, pek, ".pek")->Name("save")->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Open, xpek, ".xpek")->Name("open/xml")->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Save, xpek, ".xpek")->Name("save/xml")->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
