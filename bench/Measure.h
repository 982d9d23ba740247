// Times work on many entries in one bulk change, until every balance is known again.
#pragma once

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <QTemporaryDir>

#include "Projects.h"
#include "tree/Changes.h"

// Each run reads the project anew from a file. "prepare" may change it before the time counts.
template <class Prepare, class Work>
void Measure(benchmark::State& state, Prepare prepare, Work work) {
    const QTemporaryDir folder;
    const CString path = folder.path().toStdString() + "/bulk.pek";
    MakeProject(100000)->SaveCopy(path);
    std::unique_ptr<CTreeDocument> document;
    for (auto _ : state) {
        state.PauseTiming();
        document.reset();
        // A program that has just opened its project has no heap full of holes.
        malloc_trim(0);
        document = std::make_unique<CTreeDocument>();
        if (!document->ReadAsTemplate(path)) return state.SkipWithError("not opened");
        prepare(*document);
        AddAllBalances(*document);
        state.ResumeTiming();
        {
            const BulkChange bulk(*document);
            work(*document);
        }
        benchmark::DoNotOptimize(AddAllBalances(*document));
    }
}

// For work that needs no preparation.
inline void AsItIs(CTreeDocument&) {}
