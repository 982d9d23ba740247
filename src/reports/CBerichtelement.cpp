#include "reports/CBerichtelement.h"

#include "output/Berichtsrahmen.h"
#include "output/CBericht.h"
#include "project/CProjekt.h"
#include "resources/strings/evaluations.h"
#include "resources/strings/wording.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Strings.h"

const EntryType CBerichtelement::Type = Describe<CBerichtelement>("Berichtelement");

void CBerichtelement::AddTabelle(CTreeEntry& owner, const ChildList<CBerichtelement>& elements,
                                 CBericht_erstellen& request) {
    auto project = owner.FindParent<CProjekt>();
    const CString currency = project ? project->Wahrung : CString();
    auto table = std::make_unique<CB_Tabelle>(4);
    table->SetColumn(SpalteKonto, "Konto", LoadStr(Str::EvaluationAccount), CB_Tabelle::Left);
    table->SetColumn(SpalteBezeichnung, "Bezeichnung", LoadStr(Str::EvaluationName), CB_Tabelle::Left);
    table->SetColumn(SpalteEuro, "Euro", currency, CB_Tabelle::Right);
    table->SetColumn(SpalteEuroSumme, "EuroSumme", LoadStr(Str::EvaluationSum) + currency, CB_Tabelle::Right);

    const ScopedValue current(request.Tabelle, table.get());
    owner.SpiderChildren(request);
    AddLeftOut(request.Bericht, request);
    if (!elements.IsEmpty()) request.Bericht.AddEintrag(std::move(table));
}

CString CBerichtelement::CentsStr(double cents) { return BetragStr(cents / 100); }

void CBerichtelement::AddLeftOut(CBericht& bericht, const CSpider& walk) {
    for (auto& what : walk.LeftOut) AddMeldung(bericht, FormatStr(LoadStr(Str::ElementLeftOut), what));
}

void CBerichtelement::AddKopfzeile(CB_Tabelle& table, const CString& name) {
    table.NewRow();
    table.SetBoldCell(SpalteBezeichnung, name);
}

void CBerichtelement::AddSummenzeile(CB_Tabelle& table, const CString& name, double cents) {
    table.KeepWithNext();
    AddKopfzeile(table, LoadStr(Str::Total) + " " + name);
    table.SetCell(SpalteEuroSumme, CentsStr(cents));
    table.ShadeRow();
    table.NewRow();
}
