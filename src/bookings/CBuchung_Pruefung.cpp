// What can be wrong with a booking: for the messages, for the form's info, and for the picture in the tree.
#include "bookings/CBuchung.h"
#include "resources/strings/bookings.h"
#include "resources/strings/dates.h"
#include "tree/Panes.h"
#include "util/Files.h"
#include "util/Options.h"

namespace {

// A text that names no account.
bool IsUnknown(const CBuchung& b, Kontorolle role) {
    return g_Options.Haben___Sollkonten_vorhanden && !b.Konten[role].Ref.GetText().empty() && !b.GetKonto(role);
}
// One of the two accounts is missing while the other is there.
bool IsMissing(const CBuchung& b, Kontorolle role) {
    return g_Options.Haben___Sollkonten_vorhanden && !b.GetKonto(role) && b.GetKonto(GetGegenseite(role));
}
bool HasPercentageWithoutAccount(const CBuchung& b) {
    return (b.Split[Soll] != 0 && b.GetKontoText(SollSplit).empty()) ||
           (b.Split[Haben] != 0 && b.GetKontoText(HabenSplit).empty());
}
bool IsEmpty(const CBuchung& b) {
    return b.Split[Soll] == 0 && b.Split[Haben] == 0 &&
           std::all_of(Kontorollen.begin(), Kontorollen.end(), [&](auto role) { return b.GetKontoText(role).empty(); });
}

// A formula without a value has no amount either; a subordinate booking may do without one.
bool HasNoAmount(const CBuchung& b) {
    auto amount = b.TryGetBetrag();
    return !amount || (*amount == 0 && !b.IstUntergeordnet());
}

struct Meldung {
    const char* Code;
    StringId Text;
    std::optional<Kontorolle> Konto;  // whose text stands behind it
    bool (*Holds)(const CBuchung& b);
    bool OutsideFilter = false;  // is looked for there, too
};
const Meldung Meldungen[] = {
    // No filter lets a booking without a date pass.
    {"60", Str::BookingDateInvalid, {}, [](const CBuchung& b) { return !b.GetDatum().IsValid(); }, true},
    {"11",
     Str::NoVoucher,
     {},
     [](const CBuchung& b) { return g_Options.ist_Datei_vom_Dokument_vorhanden && b.Dokument.empty(); }},
    {"12",
     Str::VoucherNotFound,
     {},
     [](const CBuchung& b) {
         return g_Options.ist_Datei_vom_Dokument_vorhanden && !b.Dokument.empty() &&
                GetPathType(b.GetBelegpfad()) <= PathMissing;
     }},
    {"13", Str::NoAmount, {}, HasNoAmount},
    {"14", Str::InvalidCreditAccount, Haben, [](const CBuchung& b) { return IsMissing(b, Haben); }},
    {"15", Str::InvalidDebitAccount, Soll, [](const CBuchung& b) { return IsMissing(b, Soll); }},
    {"23", Str::InvalidCreditSplitAccount, HabenSplit, [](const CBuchung& b) { return IsUnknown(b, HabenSplit); }},
    {"24", Str::InvalidDebitSplitAccount, SollSplit, [](const CBuchung& b) { return IsUnknown(b, SollSplit); }},
    {"40", Str::SplitAccountMissing, {}, HasPercentageWithoutAccount},
    {"35", Str::PercentageWithoutAccount, {}, HasPercentageWithoutAccount},
    {"38", Str::DebitRuleBroken, {}, [](const CBuchung& b) { return b.VerletztKontoregel(Soll); }},
    {"39", Str::CreditRuleBroken, {}, [](const CBuchung& b) { return b.VerletztKontoregel(Haben); }},
    {"41", Str::RuleBroken, {}, [](const CBuchung& b) { return b.CheckRegeln(); }},
};

void PostMeldungen(CBuchung& b, Panes& panes) {
    for (auto& [code, text, role, holds, outsideFilter] : Meldungen) {
        if (!b.IstImFilter && !outsideFilter) continue;
        panes.RemoveMeldung(code, &b);
        if (holds(b)) panes.AddMeldung(code, LoadStr(text) + (role ? " " + b.Konten[*role].Ref.GetText() : ""), &b);
    }
}

// What the form shows, also for a booking that is still being typed.
struct Hinweis {
    StringId Text;
    bool (*Holds)(const CBuchung& b);
};
const Hinweis Hinweise[] = {
    {Str::HintCreditAccount,
     [](const CBuchung& b) { return g_Options.Haben___Sollkonten_vorhanden && !b.GetKonto(Haben); }},
    {Str::HintDebitAccount,
     [](const CBuchung& b) { return g_Options.Haben___Sollkonten_vorhanden && !b.GetKonto(Soll); }},
    {Str::HintCreditSplitAccount, [](const CBuchung& b) { return IsUnknown(b, HabenSplit); }},
    {Str::HintDebitSplitAccount, [](const CBuchung& b) { return IsUnknown(b, SollSplit); }},
    {Str::HintPercentageWithoutAccount, HasPercentageWithoutAccount},
};

}  // namespace

bool CBuchung::IsFehlerhaft() const {
    if (!GetDatum().IsValid()) return true;
    return !IsEmpty(*this) &&
           std::any_of(std::begin(Hinweise), std::end(Hinweise), [&](auto& hint) { return hint.Holds(*this); });
}

void CBuchung::PrepareDisplay() {
    Info.clear();
    if (!GetDatum().IsValid()) Info += LoadStr(Str::InvalidDate) + "\n";
    if (Formel && !TryGetBetrag()) Info += LoadStr(Str::HintFormulaWithoutValue) + "\n";
    CString findings;
    const bool breaksRule = CheckRegeln(&findings);
    if (!IsEmpty(*this)) {
        for (auto& hint : Hinweise)
            if (hint.Holds(*this)) Info += LoadStr(hint.Text) + "\n";
        // Not among the hints: a broken rule is no fault.
        if (breaksRule) Info += LoadStr(Str::RuleBroken) + "\n";
    }
    Info += findings;
}

void CBuchung::CheckEntry() {
    if (auto& panes = Panes::Current(); panes.AreMeldungenShown()) PostMeldungen(*this, panes);
}
