// How bookings reach the rules of their groups: those of the nearest group first, then those of the groups around it.
#include "groups/CBuchungsgruppe.h"
#include "rules/COrdner_Regel_Buchungsgruppe.h"
#include "rules/CSoll__Habenkonto_ubernehmen.h"
#include "rules/Regeln.h"

namespace {

// The message for the rules goes on from what the climbing message has collected, and hands it back.
template <class Down, class Content>
void SendToRules(CBuchungsgruppe& group, Content& content) {
    if (group.Ordner_Regel_Buchungsgruppe.IsEmpty()) return;
    Down message{{}, std::move(content)};
    for (auto& folder : group.Ordner_Regel_Buchungsgruppe) folder.Spider(message);
    content = std::move(static_cast<Content&>(message));
}

// clang-format off
const auto g_group = Extend<CBuchungsgruppe>()
    .onToTop([](CBuchungsgruppe& g, CttRegelanwendenBuchungsgruppe& m) {
        SendToRules<CspRegelBuchungsgruppeAnwenden, Regelanwendung>(g, m);
    })
    .onToTop([](CBuchungsgruppe& g, CttCheckRegelBuchungsgruppe& m) {
        SendToRules<CspCheckRegelBuchungsgruppe, Regelpruefung>(g, m);
    });
// clang-format on

}  // namespace

void CBuchung::KontenUebernehmen() {
    for (auto group = FindParent<CBuchungsgruppe>(); group; group = group->FindParent<CBuchungsgruppe>())
        for (auto& folder : group->Ordner_Regel_Buchungsgruppe)
            for (auto& rule : folder.UbernahmeRegeln)
                if (rule.Automatische_Ubernahme) rule.ApplyToBuchung(*this);
    for (auto& below : Unterbuchungen) below.KontenUebernehmen();
}
