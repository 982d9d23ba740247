#include "rules/CSoll__Habenkonto_ubernehmen.h"

#include "resources/menus.h"
#include "resources/strings/group_rules.h"
#include "rules/Regeln.h"
#include "tree/Changes.h"
#include "util/Strings.h"

using Regel = CSoll__Habenkonto_ubernehmen;

// clang-format off
const EntryType Regel::Type = Describe<Regel>("Soll__Habenkonto_ubernehmen")
    .displayName("Soll-/Habenkonto übernehmen")
    .derived("SollId", [](const Regel& r) { return r.GetKontonummer(Soll); })
    .fieldAt("Soll", [](Regel& r) -> auto& { return r.Konten[Soll].Ref; })
    .fieldAt("Soll Identität", [](Regel& r) -> auto& { return r.Konten[Soll].Id; }).fileName("SollId").recordOnly()
    .derived("HabenId", [](const Regel& r) { return r.GetKontonummer(Haben); })
    .fieldAt("Haben", [](Regel& r) -> auto& { return r.Konten[Haben].Ref; })
    .fieldAt("Haben Identität", [](Regel& r) -> auto& { return r.Konten[Haben].Id; }).fileName("HabenId").recordOnly()
    .field("Automatische Übernahme", &Regel::Automatische_Ubernahme)
    .field("Für Überprüfung verwenden", &Regel::Fur_Uberprufung_verwenden)
    .field("untergeordnete Konten zulassen", &Regel::untergeordnete_Konten_zulassen)
        .onlyWith("Für Überprüfung verwenden")
    .record(1, "Haben, HabenId, Soll, SollId")
    .record(2, "Soll, SollId, Haben, HabenId")
        .add("Automatische_Ubernahme, Fur_Uberprufung_verwenden, untergeordnete_Konten_zulassen")
    .record(3).like(2).add("SollId:derived, HabenId:derived")
    .onSpider([](Regel& r, CspRegelBuchungsgruppeAnwenden& m) { r.ApplyToBuchung(*m.Buchung); })
    .onSpider([](Regel& r, CspCheckRegelBuchungsgruppe& m) { r.CheckBuchung(m); })
    .menu(Menu::Soll__Habenkonto_ubernehmen);
// clang-format on

CString Regel::GetCaption() const { return LoadStr(Str::TakeAccountsTitle); }

void Regel::ApplyToBuchung(CBuchung& booking) const {
    if (!booking.NenntKonto()) return;
    for (auto side : {Soll, Haben}) {
        auto& own = Konten[side];
        if (!booking.Konten[side].Ref.GetText().empty() || own.Ref.GetText().empty()) continue;
        // No account is booked against itself.
        if (own.IsGleich(*this, booking.Konten[GetGegenseite(side)])) continue;
        ChangeEntry(
            booking, [&] { booking.Konten[side].Ref = own.Ref; }, ByCode);
    }
}

// Whether the booking has the rule's account on this side, which is enough for the whole booking.
bool Regel::IsEingehalten(const CBuchung& booking, Kontorolle side) const {
    if (!untergeordnete_Konten_zulassen)
        return Konten[side].Ref.GetText().empty() || Konten[side].IsGleich(*this, booking.Konten[side]);
    // An account that does not exist is a finding of its own.
    auto konto = booking.GetKonto(side);
    return !konto || Konten[side].Umfasst(*this, *konto);
}

void Regel::CheckBuchung(CspCheckRegelBuchungsgruppe& check) const {
    auto& booking = *check.Buchung;
    if (!Fur_Uberprufung_verwenden || !booking.NenntKonto()) return;
    // A new rule demands nothing yet.
    if (std::ranges::all_of(Konten, &Kontoverweis::IstLeer)) return;
    if (IsEingehalten(booking, Haben) || IsEingehalten(booking, Soll)) return;
    // The account's number or, without one, its name.
    auto getName = [&](Kontorolle side) {
        auto konto = Konten[side].Ref.Get(*this);
        return konto ? konto->GetToolTip() : Konten[side].Ref.GetText();
    };
    const CString soll = getName(Soll), haben = getName(Haben);
    const bool two = !soll.empty() && !haben.empty() && soll != haben;
    check.Beanstande(FormatStr(LoadStr(two ? Str::OneOfTwoAccountsExpected : Str::AccountExpected),
                               {soll.empty() ? haben : soll, haben}, FormatStyle::Printf));
}
