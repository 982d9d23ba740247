#include "rules/Regeln.h"

#include "groups/Cabhangige_Buchung.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "resources/strings/account_rules.h"
#include "rules/COrdner_Regel.h"
#include "tree/Changes.h"
#include "util/Options.h"

// What rules fill in

void Ergaenzung::SetKonto(Kontorolle role, const CString& text) {
    if (!text.empty()) m_konten[role].emplace().SetText(text);
}

void Ergaenzung::Offer(const ChildList<Cabhangige_Buchung>& patterns) {
    if (!m_patterns && !patterns.IsEmpty() && m_booking.AbhaengigeBuchungen.IsEmpty()) m_patterns = &patterns;
}

void Ergaenzung::Write() {
    auto write = [&] {
        for (auto role : Kontorollen)
            if (m_konten[role]) m_booking.Konten[role].Ref = std::move(*m_konten[role]);
        m_booking.Split = Split;
    };
    if (Split != m_booking.Split || std::ranges::any_of(m_konten, [](auto& konto) { return konto.has_value(); }))
        ChangeEntry(m_booking, write, {.AfterChange = false});
    // Inserted one by one: as a bulk change they would rebuild the tree under the click that leaves the booking's form.
    if (m_patterns)
        for (auto& pattern : *m_patterns) InsertChild(m_booking, pattern.CloneForPaste(), {Insertion::Copy});
}

// How bookings reach their rules

namespace {

template <Kontorolle Role>
void AskKonto(Ergaenzung& booking, const CBuchung* before) {
    auto konto = booking.GetKonto(Role);
    if (konto && !(before && before->GetKonto(Role) == konto)) Ask<CttRegelanwenden<Role>>(*konto, {{}, booking});
}

template <class Question>
void Check(const CTreeEntry* start, Regelpruefung& result) {
    if (start) result = Ask<Question>(*start, {{}, std::move(result)});
}

// The message goes on only where there are more bookings.
bool ApplyTo(CBuchung& booking, CRegelAnwenden& message) {
    if (message.Fortschritt.IsCancelled()) return false;
    if (booking.CanChange()) booking.ApplyRegeln();
    if (!booking.IstUntergeordnet()) message.Fortschritt.StepIt();
    return !booking.Unterbuchungen.IsEmpty();
}

// An opening booking carries a balance, and the rules of accounts are about sales and purchases.
bool IsOpening(const CBuchung& booking) {
    auto project = booking.GetRoot().As<CProjekt>();
    auto konto = project ? project->Eroeffnungskonto.Ref.Get(*project) : nullptr;
    return konto && (booking.GetKonto(Soll) == konto || booking.GetKonto(Haben) == konto);
}

bool HasAmount(const CBuchung& booking) { return booking.Betrag_als_Zahl != 0 || booking.HatFormel(); }

// Whether the user has taken out an account, which the rules would bring back.
bool IsTakenOut(const CBuchung& booking, const CBuchung& before) {
    const auto names = [](const CBuchung& b, Kontorolle role) { return !b.Konten[role].Ref.GetText().empty(); };
    return std::ranges::any_of(Kontorollen, [&](auto role) { return names(before, role) && !names(booking, role); });
}

const auto g_booking = Extend<CBuchung>().onSpider(ApplyTo);

}  // namespace

void CBuchung::ApplyRegeln(const CBuchung* before) {
    if (!IsEditierbar()) return;
    // The rules of groups fill in the other account. Once the booking named one, they were applied already.
    if (!before || !before->NenntKonto()) Ask<CttRegelanwendenBuchungsgruppe>(*this, {{}, {this}});
    if (IsOpening(*this)) return;
    // Each account is looked up when its turn comes: an earlier rule may have filled it in.
    Ergaenzung completed(*this);
    AskKonto<Soll>(completed, before);
    AskKonto<Haben>(completed, before);
    AskKonto<SollSplit>(completed, before);
    AskKonto<HabenSplit>(completed, before);
    completed.Write();
}

// Once the booking has an amount, the rules of all its accounts are asked. From then on (m_isAsked) only those of
// accounts that the user has just entered. A booking that had an amount before counts as asked, unless a template made
// it or it was an opening booking. So does one from which the user has removed an account: the rules must not bring it
// back.
void CBuchung::OnFormCommitted(const CTreeEntry* before) {
    const bool isMade = std::exchange(KommtAusMuster, false);
    if (!g_Options.Regeln_automatisch_anwenden) return;
    const auto* was = static_cast<const CBuchung*>(before);
    m_isAsked |= was && (IsTakenOut(*this, *was) || (!isMade && HasAmount(*was) && !IsOpening(*was)));
    if ((HasAmount(*this) || m_isAsked) && (was || isMade)) ApplyRegeln(m_isAsked ? was : nullptr);
    if (isMade) ForEach<CBuchung>(*this, [](CBuchung& below) { below.ApplyRegeln(); });
}

bool CBuchung::CheckRegeln(CString* findings) const {
    Regelpruefung result{.Buchung = this, .Text = {}};
    Check<CttCheckRegelSplitSoll>(GetKonto(SollSplit), result);
    Check<CttCheckRegelSplitHaben>(GetKonto(HabenSplit), result);
    Check<CttCheckRegelBuchungsgruppe>(this, result);
    if (findings) *findings += result.Text;
    return !result.Ok;
}

// Only the rules of the account itself count, not those of the accounts above.
bool CBuchung::VerletztKontoregel(Kontorolle side) const {
    auto konto = GetKonto(side);
    if (!konto || IsOpening(*this)) return false;
    for (auto& folder : konto->Ordner_Regel)
        for (auto& rule : folder.GetRegeln(side).GetEntries())
            if (!static_cast<const Kontoregel&>(*rule).IsObservedBy(*this)) return true;
    return false;
}

void WendeRegelnAn(CTreeEntry& start) {
    // A booking is one step with all below it: looking into each, just to count, would slow the work down.
    int count = 0;
    ForEachTreeEntry(start, [&](CTreeEntry& entry) {
        if (!entry.IsA<CBuchung>()) return entry.IsEvaluated();
        return ++count, false;
    });
    // After a bulk change the tree puts its groups in order. A single booking is changed without one, so that the row
    // below it stays the same.
    std::optional<BulkChange> bulk;
    if (!start.As<CBuchung>()) bulk.emplace(*start.GetDocument());
    const auto progress = UserInterface::Current().ShowProgress(LoadStr(Str::ApplyingRules));
    progress->SetRange(count);
    CRegelAnwenden message{{}, *progress};
    start.Spider(message);
}
