#include "reports/CKonto_Gegenuberstellung.h"

#include "output/Berichtsrahmen.h"
#include "output/CB_Tabelle.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "resources/strings/evaluations.h"

using Vergleich = CKonto_Gegenuberstellung;

// clang-format off
const EntryType Vergleich::Type = Describe<Vergleich, CBerichtelement>("Konto_Gegenuberstellung")
    .displayName("Konto Gegenüberstellung")
    .field("Bezeichnung", &Vergleich::Bezeichnung)
    .children("Berichteintrag", &Vergleich::Berichteintraege).oldTags(OldTags).fullAt(2)
        .takes<CKontoauswertung>(Cmd::ComparisonNewEvaluation).takes<CKonto_Summe>()
    .record(1, "Bezeichnung, Berichteintrag")
    .onSpider(&Vergleich::AddComparison)
    .menu(Menu::Konto_Gegenuberstellung).neverPasted().pastedInto();
// clang-format on

int Vergleich::GetImage() const {
    using namespace Img::Konto_Gegenuberstellung;
    const size_t count = Berichteintraege.GetCount();
    return count == 0 ? Empty : count == 1 ? OneElement : SeveralElements;
}

bool Vergleich::AddComparison(CBericht_erstellen& request) {
    if (Berichteintraege.GetCount() != 2) {
        AddMeldung(request.Bericht, LoadStr(Str::ComparisonNeedsTwo));
        return false;
    }
    auto& table = *request.Tabelle;
    auto addSide = [&](size_t index) {
        CspKontoSumme side{{}, table};
        Berichteintraege[index].Spider(side);
        AddLeftOut(request.Bericht, side);
        return side.Saldo;
    };
    AddKopfzeile(table, Bezeichnung);
    table.KeepWithNext();
    const double first = addSide(0);
    AddSummenzeile(table, Bezeichnung, first - addSide(1));
    return false;
}
