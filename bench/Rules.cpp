// Rules over 100,000 bookings, with one on every account and three on every group, until every balance is known again.
#include "Measure.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "rules/CEingeschrankter_Datumsbereich.h"
#include "rules/CKonto_ausschliesen.h"
#include "rules/COrdner_Regel.h"
#include "rules/COrdner_Regel_Buchungsgruppe.h"
#include "rules/CSoll__Habenkonto_ubernehmen.h"
#include "rules/Regeln.h"
#include "tree/Panes.h"
#include "util/Guards.h"
#include "util/Options.h"

namespace {

// Bookings are checked only while the messages are shown.
struct Messages : Panes {
    Messages() { Install(this); }
    ~Messages() override { Install(nullptr); }
    void AddMeldung(const CString&, const CString&, CTreeEntry*) override {}
    void RemoveMeldung(const CString&, CTreeEntry*) override {}
    bool AreMeldungenShown() const override { return true; }
    void ShowError(const CString&) override {}
    void SetFilterText(const CString&) override {}
    void Refresh() override {}
};

// Every booking lacks a split and a re-posting, and keeps to the rules of its group, which is that of one bank account.
void AddRules(CTreeDocument& document) {
    const BulkChange bulk(document);
    auto& root = document.GetRootEntry();
    auto title = [&](const char* number) { return document.FindByName<CKonto>(root, number)->GetTitle(); };
    const CString bank = title("1002"), tax = title("1576");
    ForEach<CKonto>(root, [&](CKonto& konto) {
        auto& folder = *InsertNew<COrdner_Regel>(konto);
        auto& rule = *InsertNew<CWenn_als_Sollkonto_verwendet>(folder);
        rule.Konten[SollSplit].Ref.SetText(tax), rule.Split[Soll] = 16;
        auto& pattern = *InsertNew<CUmbuchung__prozentual_>(rule);
        pattern.Bezeichnung = "Skonto", pattern.Prozentsatz = 2;
        pattern.Konten[Soll].Ref.SetText(title("1571")), pattern.Konten[Haben].Ref.SetText(konto.GetTitle());
        if (konto.ID == "1576") InsertNew<CWenn_als_Splitkonto_verwendet>(folder)->Prozentsatz = 19;
    });
    auto& unused = *InsertNew<CKonto>(*document.GetRoot<CProjekt>().Ordner_Konten.First());
    ChangeEntry(unused, [&] { unused.ID = "9000"; });
    ForEach<CBuchungsgruppe>(root, [&](CBuchungsgruppe& group) {
        auto& folder = *InsertNew<COrdner_Regel_Buchungsgruppe>(group);
        auto& range = *InsertNew<CEingeschrankter_Datumsbereich>(folder);
        range.Min__Datum = COleDateTime(2015, 1, 1), range.Max__Datum = COleDateTime(2024, 12, 31);
        InsertNew<CSoll__Habenkonto_ubernehmen>(folder)->Konten[Haben].Ref.SetText(bank);
        InsertNew<CKonto_ausschliesen>(folder)->Konto.Ref.SetText(unused.GetTitle());
    });
    ForEach<CBuchung>(root, [&](CBuchung& b) {
        ChangeEntry(b, [&] { b.SetKonto(Haben, bank), b.SetKonto(SollSplit, {}), b.Split[Soll] = 0; });
    });
}

void Apply(CTreeDocument& document) { WendeRegelnAn(document.GetRootEntry()); }
void AddAndApply(CTreeDocument& document) { AddRules(document), Apply(document); }

void Fill(benchmark::State& state) { Measure(state, AddRules, Apply); }
void Again(benchmark::State& state) { Measure(state, AddAndApply, Apply); }

// With "automatically", the rules were not applied before. The check fills in nothing, although the option is on.
void Check(benchmark::State& state, bool automatically) {
    const Messages messages;
    const ScopedValue option(g_Options.Regeln_automatisch_anwenden, automatically);
    Measure(state, automatically ? AddRules : AddAndApply, [](CTreeDocument& document) { document.CheckEntries(); });
}

}  // namespace

BENCHMARK(Fill)->Name("rules/fill")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(Again)->Name("rules/again")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Check, only, false)->Name("rules/check")->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Check, automatically, true)->Name("rules/check/fill")->Iterations(3)->Unit(benchmark::kMillisecond);
