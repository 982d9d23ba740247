#include "reports/CKontoauswertung.h"

#include "bookings/Hauptbuch.h"
#include "output/CB_Tabelle.h"
#include "platform/CArchive.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "resources/strings/evaluations.h"
#include "tree/Panes.h"
#include "util/Numbers.h"

using Auswertung = CKontoauswertung;

// clang-format off
const EntryType Auswertung::Type = Describe<Auswertung, CBerichtelement>("Kontoauswertung")
    .fieldAt("Konto", [](Auswertung& a) -> auto& { return a.Konto.Ref; })
    .fieldAt("KontoId", [](Auswertung& a) -> auto& { return a.Konto.Id; }).recordOnly()
    .field("nicht ausgeben", &Auswertung::nicht_ausgeben)
    .field("negativ", &Auswertung::negativ)
    .field("untergeordnete Konten ausgeben", &Auswertung::untergeordnete_Konten_ausgeben)
    .field("Konten ohne Buchung ausgeben", &Auswertung::Konten_ohne_Buchung_ausgeben)
        .onlyWith("untergeordnete Konten ausgeben")
    .field("Konten mit Saldo Null ausgeben", &Auswertung::Konten_mit_Saldo_Null_ausgeben)
        .onlyWith("untergeordnete Konten ausgeben")
    .field("keine Summenkonten", &Auswertung::keine_Summenkonten)
    .field("Faktor verwenden", &Auswertung::Faktor_verwenden)
    .field("Faktor", &Auswertung::Faktor).decimals(6).exactInXml().notInTexts()
    // As a text, which has a tab behind the colon.
    .line("Faktor", [](const Auswertung& a) { return DoubleStr(",", 6, a.Faktor); }).onlyWith("Faktor verwenden")
    .record(1, "Konto, int=0, nicht_ausgeben, int=0, untergeordnete_Konten_ausgeben")
    .record(2, "Konto, nicht_ausgeben, int=0, int=0, untergeordnete_Konten_ausgeben, "
               "Konten_mit_Saldo_Null_ausgeben")
    .record(3).like(2).insertBehind("untergeordnete_Konten_ausgeben", "keine_Summenkonten")
    .record(4, "Konto, KontoId, nicht_ausgeben, negativ, untergeordnete_Konten_ausgeben, keine_Summenkonten")
    .record(5).like(4).insertBehind("untergeordnete_Konten_ausgeben", "Konten_ohne_Buchung_ausgeben")
    .record(6).like(5).add("Faktor_verwenden, Faktor")
    .record(7).like(6).insertBehind("Konten_ohne_Buchung_ausgeben", "Konten_mit_Saldo_Null_ausgeben")
    .afterRead([](Auswertung& a, int version) {
        if (version == 5 || version == 6) a.Konten_mit_Saldo_Null_ausgeben = a.Konten_ohne_Buchung_ausgeben;
    })
    .onSpider(&Auswertung::AddBlock)
    .onSpider(&Auswertung::AddToSumme)
    .menu(Menu::Kontoauswertung);
// clang-format on

void Auswertung::OnSelected() {
    CTreeEntry::OnSelected();
    if (auto konto = GetKonto()) Panes::Current().ShowEntry(Pane::Buchungen_auf_Konto, *konto);
}

void Auswertung::AddBlock(CBericht_erstellen& request) const {
    auto konto = GetKonto();
    if (!konto) return;
    auto& table = *request.Tabelle;
    const double saldo = GetSaldo(*konto), weighted = Weigh(saldo);
    AddKopfzeile(table, konto->Bezeichnung);
    table.SetCell(SpalteKonto, konto->ID);
    const int heading = table.GetCurrentRow();
    if (untergeordnete_Konten_ausgeben && !nicht_ausgeben)
        ForEachInOrder(konto->Konten, [&](const CKonto& below, int level) {
            if (level == 1 || keine_Summenkonten) AddKontozeile(table, below, false);
        });
    if (table.GetCurrentRow() > heading) table.KeepWithNext(heading);
    table.SetCell(SpalteEuroSumme, CentsStr(saldo));
    if (Faktor_verwenden) {
        table.KeepWithNext();
        AddKopfzeile(table, GetFaktorText(6) + konto->Bezeichnung);
        table.SetCell(SpalteEuroSumme, CentsStr(weighted));
    }
    table.NewRow();
}

void Auswertung::AddToSumme(CspKontoSumme& sum) const {
    auto konto = GetKonto();
    if (!konto) return;
    auto& table = sum.Tabelle;
    const double saldo = GetSaldo(*konto);
    sum.Saldo += Weigh(saldo);
    if (nicht_ausgeben) return;
    if (untergeordnete_Konten_ausgeben) {
        auto addRow = [&](const CKonto& listed, int) { AddKontozeile(table, listed, Faktor_verwenden); };
        addRow(*konto, 0);
        if (keine_Summenkonten) ForEachInOrder(konto->Konten, addRow);
    } else {
        AddKopfzeile(table, konto->Bezeichnung);
        table.SetCell(SpalteKonto, konto->ID);
        table.SetCell(SpalteEuro, (Faktor_verwenden ? GetFaktorText(6) : CString()) + CentsStr(saldo));
    }
}

void Auswertung::AddKontozeile(CB_Tabelle& table, const CKonto& konto, bool weighted) const {
    auto& buch = Hauptbuch::Get(*GetDocument());
    const auto moved = (keine_Summenkonten ? buch.GetEigeneSalden(konto) : buch.GetSalden(konto)).Bewegung;
    const bool listedAtZero =
        Konten_ohne_Buchung_ausgeben || (Konten_mit_Saldo_Null_ausgeben && moved != Hauptbuch::Summe());
    if (moved.GetSaldo() == 0 && !listedAtZero) return;
    const double saldo = Turn(moved.GetSaldo());
    table.AddRow({konto.ID, (weighted ? GetFaktorText(4) : CString()) + konto.Bezeichnung,
                  CentsStr(weighted ? Weigh(saldo) : saldo)});
}

double Auswertung::GetSaldo(const CKonto& konto) const {
    return Turn(Hauptbuch::Get(*GetDocument()).GetSalden(konto).Bewegung.GetSaldo());
}

double Auswertung::Weigh(double cents) const {
    if (!Faktor_verwenden) return cents;
    if (!IsBetrag(cents * Faktor / 100)) throw CException(LoadStr(Str::WeightedAmountTooLarge));
    return cents * Faktor;
}

CString Auswertung::GetFaktorText(int decimals) const {
    CString text = DoubleStr({}, decimals, Faktor);
    text.TrimRight("0");
    return text + "*";
}
