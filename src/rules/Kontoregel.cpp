#include "rules/Kontoregel.h"

#include "resources/menus.h"
#include "resources/strings/account_rules.h"
#include "rules/Regeln.h"

namespace {

// What the tables of the two rules have in common: all but the record, in which their fields have different orders.
template <class Regel, Kontorolle Seite>
Describe<Regel> DescribeRegel(const CString& name) {
    Describe<Regel> table(MakeFileName(name));
    // clang-format off
    auto account = [&](const CString& field, Kontorolle role) {
        table.fieldAt(field, [role](Regel& r) -> auto& { return r.Konten[role].Ref; });
        table.fieldAt(field + "Id", [role](Regel& r) -> auto& { return r.Konten[role].Id; }).recordOnly();
    };
    for (auto side : {Soll, Haben}) {
        const CString word = side == Soll ? "Soll" : "Haben";
        if (side != Seite) account(word, side);
        account(word + "Split", GetSplit(side));
        table.fieldAt(word + "-Split %", [side](Regel& r) -> auto& { return r.Split[side]; }).exactInXml();
    }
    // clang-format on
    table.children("abhängige Buchung", &Regel::AbhaengigeBuchungen).template takes<CUmbuchung__prozentual_>();
    table.onSpider([](Regel& r, CspRegelanwenden<Seite>& m) { return r.ApplyToBuchung(m.Buchung), false; });
    table.displayName(name);
    return table;
}

}  // namespace

// clang-format off
const EntryType CWenn_als_Sollkonto_verwendet::Type =
    DescribeRegel<CWenn_als_Sollkonto_verwendet, Soll>("Wenn als Sollkonto verwendet")
    .record(1, "Haben, HabenId, HabenSplit, HabenSplitId, Haben_Split__, SollSplit, SollSplitId, Soll_Split__, "
               "abhangige_Buchung")
    .menu(Menu::Wenn_als_Sollkonto_verwendet);

const EntryType CWenn_als_Habenkonto_verwendet::Type =
    DescribeRegel<CWenn_als_Habenkonto_verwendet, Haben>("Wenn als Habenkonto verwendet")
    .record(1, "Soll, SollId, SollSplit, SollSplitId, Soll_Split__, HabenSplit, HabenSplitId, Haben_Split__, "
               "abhangige_Buchung")
    .menu(Menu::Wenn_als_Habenkonto_verwendet);
// clang-format on

CString Kontoregel::GetCaption() const { return LoadStr(Seite == Soll ? Str::IfDebitAccount : Str::IfCreditAccount); }

void Kontoregel::ApplyToBuchung(Ergaenzung& booking) const {
    for (auto role : {GetGegenseite(Seite), SollSplit, HabenSplit}) {
        if (!booking.IsEmpty(role)) continue;
        // A stray blank would stand in the booking as an account that does not exist.
        booking.SetKonto(role, Konten[role].Ref.GetText().Trimmed());
        // The percentage is taken also where the rule has no split account: the booking's check tells of that.
        if (IsSplit(role)) booking.Split[GetSeite(role)] = Split[GetSeite(role)];
    }
    booking.Offer(AbhaengigeBuchungen);
}

bool Kontoregel::IsObservedBy(const CBuchung& booking) const {
    // A new rule demands nothing yet.
    if (std::ranges::all_of(Konten, &Kontoverweis::IstLeer)) return true;
    auto agrees = [&](Kontorolle role) { return GetKonto(role) == booking.GetKonto(role); };
    const Kontorolle other = GetGegenseite(Seite);
    return (!GetKonto(other) || agrees(other)) && agrees(SollSplit) && agrees(HabenSplit);
}
