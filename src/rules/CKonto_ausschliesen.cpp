#include "rules/CKonto_ausschliesen.h"

#include "resources/menus.h"
#include "resources/strings/group_rules.h"
#include "rules/Regeln.h"
#include "util/Strings.h"

using Regel = CKonto_ausschliesen;

// clang-format off
const EntryType Regel::Type = Describe<Regel>("Konto_ausschliesen")
    .displayName("Konto ausschließen")
    .fieldAt("Konto", [](Regel& r) -> auto& { return r.Konto.Ref; })
    .fieldAt("Konto Identität", [](Regel& r) -> auto& { return r.Konto.Id; }).fileName("KontoId").recordOnly()
    .field("untergeordnete Konten ebenfalls ausschliessen", &Regel::untergeordnete_Konten_ebenfalls_ausschliessen)
    .derived("KontoId", [](const Regel& r) { return r.GetKontoId(); })
    .record(1, "Konto, KontoId, untergeordnete_Konten_ebenfalls_ausschliessen, KontoId:derived")
    .onSpider([](Regel& r, CspCheckRegelBuchungsgruppe& m) { r.CheckBuchung(m); })
    .menu(Menu::Konto_ausschliesen);
// clang-format on

CString Regel::GetCaption() const {
    return FormatStr(LoadStr(Str::ExcludeAccountCaption), Konto.Ref.GetText(), FormatStyle::Printf);
}

void Regel::CheckBuchung(CspCheckRegelBuchungsgruppe& check) const {
    auto& booking = *check.Buchung;
    if (Konto.Ref.GetText().empty() || !booking.NenntKonto()) return;
    auto isExcluded = [&](Kontorolle role) {
        if (!untergeordnete_Konten_ebenfalls_ausschliessen) return Konto.IsGleich(*this, booking.Konten[role]);
        auto konto = booking.GetKonto(role);
        return konto && Konto.Umfasst(*this, *konto);
    };
    if (std::ranges::any_of(Kontorollen, isExcluded))
        check.Beanstande(FormatStr(LoadStr(Str::AccountNotPermitted), Konto.Ref.GetText(), FormatStyle::Printf));
}
