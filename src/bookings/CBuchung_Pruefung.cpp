// What can be wrong with a booking: for the messages, for the form's info, and for the picture in the tree.
#include <ranges>

#include "bookings/CBuchung.h"
#include "bookings/Nachrichten.h"
#include "expr/Betragsformel.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "resources/strings/bookings.h"
#include "resources/strings/dates.h"
#include "tree/CTreeDocument.h"
#include "tree/Panes.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Strings.h"

namespace {

// A text that names no account.
bool IsUnknown(const CBuchung& b, Kontorolle role) {
    return g_Options.Haben___Sollkonten_vorhanden && !b.Konten[role].Ref.GetText().empty() && !b.GetKonto(role);
}
bool HasPercentageWithoutAccount(const CBuchung& b) {
    return (b.Split[Soll] != 0 && b.GetKontoText(SollSplit).empty()) ||
           (b.Split[Haben] != 0 && b.GetKontoText(HabenSplit).empty());
}
bool IsEmpty(const CBuchung& b) {
    return b.Split[Soll] == 0 && b.Split[Haben] == 0 &&
           std::all_of(Kontorollen.begin(), Kontorollen.end(), [&](auto role) { return b.GetKontoText(role).empty(); });
}

// A booking that names any account needs both a debit and a credit account.
bool IsMissing(const CBuchung& b, Kontorolle role) {
    return g_Options.Haben___Sollkonten_vorhanden && !IsEmpty(b) && !b.GetKonto(role);
}

// A re-posting that lacks one of its accounts posts to the other all the same.
bool HasRepostingWithoutAccount(const CBuchung& b) {
    bool found = false;
    ForEachUmbuchung(b.GetOriginal(),
                     [&](const CUmbuchung__prozentual_& u) { found |= !u.GetKonto(Soll) || !u.GetKonto(Haben); });
    return found && g_Options.Haben___Sollkonten_vorhanden;
}

// A formula without a value has no amount either; a subordinate booking may do without one.
bool HasNoAmount(const CBuchung& b) {
    auto amount = b.TryGetBetrag();
    return !amount || (*amount == 0 && !b.IstUntergeordnet());
}

bool HasPostingsBelow(const CBuchung& b) {
    const CBuchung& original = b.GetOriginal();
    return !original.Unterbuchungen.IsEmpty() || !original.AbhaengigeBuchungen.IsEmpty();
}

// An amount without any account, and nothing below it that could book it.
bool CountsNowhere(const CBuchung& b) {
    return g_Options.Haben___Sollkonten_vorhanden && IsEmpty(b) && b.TryGetBetrag() != 0 && !HasPostingsBelow(b);
}

// Files may hold values that are no class of their folder, or no longer are.
CString GetUnknownClasses(const CBuchung& b) {
    CString text;
    for (auto& value : b.Klassifizierungen)
        if (IstUnbekannt(b, value))
            text += FormatStr(LoadStr(Str::UnknownClass), value.Klasse + " " + value.Wert.Trimmed()) + "\n";
    return text;
}

// Parts of the formula that are left out, or read otherwise than they may be meant.
CString GetFormulaFindings(const CBuchung& b) {
    CString text;
    if (!b.HatFormel()) return text;
    auto add = [&](StringId finding, std::initializer_list<CString> arguments) {
        text += FormatStr(LoadStr(finding), arguments) + "\n";
    };
    const Formelbefunde found = PrufeFormel(b.SBetrag);
    if (!found.Ungelesen.empty()) add(Str::HintFormulaUnread, {found.Ungelesen});
    for (auto& [typed, value] : found.Zahlen) {
        CString number = DoubleStr({}, 3, value);
        number.TrimRight("0").TrimRight(GetDecimalSeparator());
        add(Str::HintFormulaNumber, {typed, number});
    }
    auto document = b.GetDocument();
    for (auto& account : found.Konten)
        if (document && !document->FindByName<CKonto>(b, account)) add(Str::HintFormulaAccount, {account.Trimmed()});
    return text;
}

// Notes about what is no fault, since files may rely on it: a line for each finding.
const struct {
    const char* Code;
    CString (*GetLines)(const CBuchung& b);
} Anmerkungen[] = {{"17", GetFormulaFindings}, {"42", GetUnknownClasses}};

struct Meldung {
    const char* Code;
    StringId Text;
    std::optional<Kontorolle> Konto;  // the account whose text is added
    bool (*Holds)(const CBuchung& b);
    bool OutsideFilter = false;  // also checked for bookings outside the filter
};
// The gravest first.
const Meldung Meldungen[] = {
    // Checked outside the filter too, since no filter lets a booking without a date pass.
    {"60", Str::BookingDateInvalid, {}, [](const CBuchung& b) { return !b.GetDatum().IsValid(); }, true},
    {"13", Str::NoAmount, {}, HasNoAmount},
    {"14", Str::InvalidCreditAccount, Haben, [](const CBuchung& b) { return IsMissing(b, Haben); }},
    {"15", Str::InvalidDebitAccount, Soll, [](const CBuchung& b) { return IsMissing(b, Soll); }},
    {"16", Str::NoAccount, {}, CountsNowhere},
    {"18", Str::RepostingWithoutAccount, {}, HasRepostingWithoutAccount},
    {"23", Str::InvalidCreditSplitAccount, HabenSplit, [](const CBuchung& b) { return IsUnknown(b, HabenSplit); }},
    {"24", Str::InvalidDebitSplitAccount, SollSplit, [](const CBuchung& b) { return IsUnknown(b, SollSplit); }},
    {"40", Str::SplitAccountMissing, {}, HasPercentageWithoutAccount},
    {"35", Str::PercentageWithoutAccount, {}, HasPercentageWithoutAccount},
    {"38", Str::DebitRuleBroken, {}, [](const CBuchung& b) { return b.VerletztKontoregel(Soll); }},
    {"39", Str::CreditRuleBroken, {}, [](const CBuchung& b) { return b.VerletztKontoregel(Haben); }},
    {"41", Str::RuleBroken, {}, [](const CBuchung& b) { return b.CheckRegeln(); }},
    {"11",
     Str::NoVoucher,
     {},
     [](const CBuchung& b) { return g_Options.ist_Datei_vom_Dokument_vorhanden && !b.HasBeleg(); }},
    {"12",
     Str::VoucherNotFound,
     {},
     [](const CBuchung& b) {
         return g_Options.ist_Datei_vom_Dokument_vorhanden && b.HasBeleg() &&
                GetPathType(b.GetBelegpfad()) <= PathMissing;
     }},
};

// The text of a finding. One about an account ends with the text that the booking has for it.
CString GetText(const CBuchung& b, StringId text, std::optional<Kontorolle> role) {
    return (LoadStr(text) + (role ? " " + b.Konten[*role].Ref.GetText() : "")).Trimmed();
}

// The pane shows the newest message on top, so the gravest is posted last.
void PostMeldungen(CBuchung& b, Panes& panes) {
    for (auto& [code, getLines] : Anmerkungen) {
        if (!b.IstImFilter) break;
        panes.RemoveMeldung(code, &b);
        CString lines = getLines(b).Trimmed();
        lines.Replace("\n", " / ");
        if (!lines.empty()) panes.AddMeldung(code, lines, &b);
    }
    for (auto& [code, text, role, holds, outsideFilter] : std::views::reverse(Meldungen)) {
        if (!b.IstImFilter && !outsideFilter) continue;
        panes.RemoveMeldung(code, &b);
        if (holds(b)) panes.AddMeldung(code, GetText(b, text, role), &b);
    }
}

// The faults that the form shows, and that keep a batch from ending.
struct Hinweis {
    StringId Text;
    std::optional<Kontorolle> Konto;  // the account whose text is added
    bool (*Holds)(const CBuchung& b);
};
const Hinweis Hinweise[] = {
    {Str::HintFormulaWithoutValue, {}, [](const CBuchung& b) { return b.HatFormel() && !b.TryGetBetrag(); }},
    {Str::HintNoAccount, {}, CountsNowhere},
    {Str::HintCreditAccount, Haben, [](const CBuchung& b) { return IsMissing(b, Haben); }},
    {Str::HintDebitAccount, Soll, [](const CBuchung& b) { return IsMissing(b, Soll); }},
    {Str::HintCreditSplitAccount, HabenSplit, [](const CBuchung& b) { return IsUnknown(b, HabenSplit); }},
    {Str::HintDebitSplitAccount, SollSplit, [](const CBuchung& b) { return IsUnknown(b, SollSplit); }},
    {Str::HintPercentageWithoutAccount, {}, HasPercentageWithoutAccount},
    {Str::RepostingWithoutAccount, {}, HasRepostingWithoutAccount},
};
// While the user is still entering a new booking, its accounts are not missing: they come next.
bool ComesNext(const CBuchung& b, StringId hint) {
    if (!b.IsNewEntry()) return false;
    if (hint == Str::HintCreditAccount) return b.Konten[Haben].Ref.GetText().empty();
    if (hint == Str::HintDebitAccount) return b.Konten[Soll].Ref.GetText().empty();
    return hint == Str::HintNoAccount || hint == Str::HintPercentageWithoutAccount;
}

}  // namespace

bool CBuchung::IsFehlerhaft() const {
    return !GetDatum().IsValid() || std::ranges::any_of(Hinweise, [&](auto& hint) { return hint.Holds(*this); });
}

CString CBuchung::GetFindings() const {
    CString text;
    if (!GetDatum().IsValid()) text += LoadStr(Str::InvalidDate) + "\n";
    for (auto& hint : Hinweise)
        if (hint.Holds(*this) && !ComesNext(*this, hint.Text)) text += GetText(*this, hint.Text, hint.Konto) + "\n";
    for (auto& note : Anmerkungen) text += note.GetLines(*this);
    CString broken;
    if (CheckRegeln(&broken) && !IsEmpty(*this)) text += LoadStr(Str::RuleBroken) + "\n";
    return text + broken;
}

void CBuchung::PrepareDisplay() {
    const StoredWording wording;
    Info = GetFindings();
}

void CBuchung::CheckEntry() {
    if (auto& panes = Panes::Current(); panes.AreMeldungenShown()) PostMeldungen(*this, panes);
}
