#include "reports/CKonto_Summe.h"

#include "output/CB_Tabelle.h"
#include "resources/menus.h"

// clang-format off
const EntryType CKonto_Summe::Type = Describe<CKonto_Summe, CBerichtelement>("Konto_Summe")
    .displayName("Konto Summe")
    .field("Bezeichnung", &CKonto_Summe::Bezeichnung)
    .children("Berichteintrag", &CKonto_Summe::Elemente).oldTags(OldTags)
        .takes<CKontoauswertung>(Cmd::AccountSumNewEvaluation).takes<CKonto_Summe>()
    .record(1, "Bezeichnung, int=0, int=0, Berichteintrag")
    .record(2).like(1).add("Berichteintrag:rest")
    .record(3, "Bezeichnung, Berichteintrag, Berichteintrag:rest")
    .record(4, "Bezeichnung, Berichteintrag")
    .onSpider(&CKonto_Summe::AddBlock)
    .onSpider(&CKonto_Summe::AddToSumme)
    .menu(Menu::Konto_Summe);
// clang-format on

bool CKonto_Summe::AddBlock(CBericht_erstellen& request) {
    CspKontoSumme sum{{}, *request.Tabelle};
    AddKopfzeile(sum.Tabelle, Bezeichnung);
    sum.Tabelle.KeepWithNext();
    SpiderChildren(sum);
    AddSummenzeile(sum.Tabelle, Bezeichnung, sum.Saldo);
    AddLeftOut(request.Bericht, sum);
    return false;
}

// Inside another sum, the total of this one stands beside its last row.
bool CKonto_Summe::AddToSumme(CspKontoSumme& sum) {
    AddKopfzeile(sum.Tabelle, Bezeichnung);
    sum.Tabelle.KeepWithNext();
    const double before = std::exchange(sum.Saldo, 0);
    SpiderChildren(sum);
    // Behind another sum inside this one, the current row is still empty.
    if (sum.Tabelle.GetCurrentRow() == sum.Tabelle.GetRowCount()) sum.Tabelle.KeepWithNext();
    sum.Tabelle.SetCell(SpalteEuroSumme, CentsStr(sum.Saldo));
    sum.Tabelle.NewRow();
    sum.Saldo += before;
    return false;
}
