#include "templates/CLesezeichen.h"

#include "resources/menus.h"
#include "resources/pictures.h"
#include "tree/CTreeDocument.h"

// clang-format off
const EntryType CLesezeichen::Type = Describe<CLesezeichen>("Lesezeichen")
    .field("Bezeichnung", &CLesezeichen::Bezeichnung)
    .field("Buchungsgruppe auswählen", &CLesezeichen::BuchungsgruppeAuswaehlen)
    .field("Buchungsgruppe", &CLesezeichen::Buchungsgruppe).onlyWith("Buchungsgruppe auswählen")
    .field("BuchungsgruppeId", &CLesezeichen::BuchungsgruppeId).recordOnly()
    .field("Konto auswählen", &CLesezeichen::KontoAuswaehlen)
    .fieldAt("Konto", [](CLesezeichen& l) -> auto& { return l.Konto.Ref; }).onlyWith("Konto auswählen")
    .fieldAt("KontoId", [](CLesezeichen& l) -> auto& { return l.Konto.Id; }).recordOnly()
    .record(1, "Bezeichnung, Buchungsgruppe, BuchungsgruppeId")
    .record(2).like(1).insertBehind("Bezeichnung", "Buchungsgruppe_auswahlen").add("Konto_auswahlen, Konto, KontoId")
    .menu(Menu::Lesezeichen);
// clang-format on

int CLesezeichen::GetImage() const {
    using namespace Img::Lesezeichen;
    if (BuchungsgruppeAuswaehlen) return GetBuchungsgruppe() ? Group : GroupMissing;
    if (KontoAuswaehlen) return GetKonto() ? Account : AccountMissing;
    return WithoutTarget;
}

void CLesezeichen::Anspringen() const {
    const auto document = GetDocument();
    // The open form may be that of this bookmark.
    if (!document || !document->CommitViews()) return;
    auto select = [&](CTreeEntry* target) {
        if (target) document->UpdateAllViews({.What = Hint::Mark, .Entry = target, .GoTo = true});
    };
    if (BuchungsgruppeAuswaehlen) select(GetBuchungsgruppe());
    if (KontoAuswaehlen) select(GetKonto());
}
