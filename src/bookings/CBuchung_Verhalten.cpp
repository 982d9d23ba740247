// What a booking does besides counting: how it shows itself, when it is locked, and what happens to it in its life.
#include <map>
#include <set>

#include "bookings/Anfragen.h"
#include "bookings/Buchungskonten.h"
#include "bookings/Buchungszeile.h"
#include "bookings/CBuchung.h"
#include "bookings/Nachrichten.h"
#include "classification/COrdner_Klassifizierung.h"
#include "expr/Betragsformel.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "platform/CArchive.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "project/Zaehler.h"
#include "resources/pictures.h"
#include "resources/strings/bookings.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Panes.h"
#include "tree/Session.h"
#include "util/CommandLine.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "util/Strings.h"
#include "vouchers/Beleganzeige.h"
#include "vouchers/Belegverwendung.h"
#include "vouchers/CDokumentenverweis.h"

// The project tree

CString CBuchung::GetCaption() const { return MakeBuchungszeile(*this, {}); }

int CBuchung::GetImage() const {
    if (CheckRegeln()) return Img::Buchung::BreaksRule;
    bool formulaOnly = Formel && !NenntKonto();
    if (!IstImFilter) return formulaOnly ? Img::Buchung::FormulaOutsideFilter : Img::Buchung::OutsideFilter;
    if (IsFehlerhaft()) return Img::Buchung::Faulty;
    if (formulaOnly) return uberpruft ? Img::Buchung::FormulaReviewed : Img::Buchung::Formula;
    if (ist_offener_Posten) return Img::Buchung::OpenItem;
    if (IstGesperrt()) return Img::Buchung::Locked;
    if (uberpruft) return Img::Buchung::Reviewed;
    if (!Unterbuchungen.IsEmpty()) return Img::Buchung::WithSubordinates;
    return HasBeleg() ? Img::Buchung::WithVoucher : Img::Buchung::Plain;
}

CBuchung& CBuchung::GetObersteBuchung() const {
    auto top = this;
    while (auto above = top->FindParent<CBuchung>()) top = above;
    return const_cast<CBuchung&>(*top);
}

// The edit lock

static bool IsOfOtherBatch(const CBuchung& b) {
    return b.Buchungsstapel != CBuchung::OhneStapel &&
           b.Buchungsstapel != Ask<Ctt_current_Buchungsstapel>(b).Buchungsstapel;
}

// Whether a booking above this one adds it up and is closed.
static bool IsAddedUpBy(const CBuchung& b, bool (*isClosed)(const CBuchung& above)) {
    for (auto above = b.FindParent<CBuchung>(); above; above = above->FindParent<CBuchung>())
        if (isClosed(*above) && above->SummiertUnterbuchungen()) return true;
    return false;
}

static bool IsClosed(const CBuchung& b) { return b.angenommen || IsOfOtherBatch(b); }

bool CBuchung::IstGesperrt() const { return IsClosed(*this) || IsAddedUpBy(*this, IsClosed); }

bool CBuchung::IsEditierbar() const { return HasCommandLineSwitch("ENTSPERREN") || !IstGesperrt(); }

bool CBuchung::CanChange() const {
    if (HasCommandLineSwitch("ENTSPERREN")) return true;
    // These locks hold for new bookings too: one that is never edited stays new until the project is closed, and its
    // batch may end before that.
    if (IsOfOtherBatch(*this) || IsAddedUpBy(*this, IsClosed)) return false;
    if (IstNeu || IsNewEntry()) return true;
    if (angenommen) return false;
    return IstAenderbar || (!IstUntergeordnet() && !Datum.IsValid());
}

CString CBuchung::GetSperrgrund() const {
    if (HasCommandLineSwitch("ENTSPERREN")) return {};
    if (angenommen) return FormatStr(LoadStr(Str::LockedByAcceptance), DateStr(angenommen_am));
    if (IsOfOtherBatch(*this)) return LoadStr(Str::LockedByBatch);
    if (IsAddedUpBy(*this, IsClosed)) return LoadStr(Str::LockedBySum);
    if (!IstAenderbar && !CanChange()) return LoadStr(Str::LockedByFilter);
    return LiegtInFixierterGruppe(*this) ? LoadStr(Str::LockedGroup) : CString();
}

bool CBuchung::CanDelete() { return (IstUnausgefullt(*this) || IstLoeschbar(*this)) && CTreeEntry::CanDelete(); }

bool CBuchung::CanAcceptChild(const EntryType& type) const {
    const bool isAddedUp = type.IsKindOf(Type) && (SummiertUnterbuchungen() || IsAddedUpBy(*this, IsClosed));
    const bool locked = isAddedUp || type.IsKindOf(Cabhangige_Buchung::Type) || type.IsKindOf(CDokumentenverweis::Type);
    return CTreeEntry::CanAcceptChild(type) && (!locked || IsEditierbar()) &&
           !(type.IsKindOf(Type) && LiegtInFixierterGruppe(*this));
}

// The booking's life in the tree

// Gives the booking its batch, its number and the identities of its classes, and applies the filter to it.
void CBuchung::JoinProject() {
    if (Buchungsstapel == OhneStapel) Buchungsstapel = Ask<Ctt_current_Buchungsstapel>(*this).Buchungsstapel;
    if (ID == 0)
        ID = Ask<CGetnextID>(*this, {{}, Buchungszaehler}).ID;
    else
        Ask<CttIDVergeben>(*this, {{}, Buchungszaehler, ID});
    ErkenneKlassifizierungen();
    UpdateFilterStatus();
}

void CBuchung::UpdateFilterStatus() {
    if (auto project = GetRoot().As<CProjekt>()) project->ApplyFilter(*this);
}

// The copy still has the number, the batch and the marks of its original. The marks stay only if the booking has moved
// here from another project: nobody has checked or accepted any other copy.
void CBuchung::OnCopyCreated(bool moved) {
    ID = 0;
    Buchungsstapel = OhneStapel;
    if (!moved) uberpruft = angenommen = false;
    m_copy = true;
    JoinProject();
}

void CBuchung::OnInserted() {
    JoinProject();
    IstNeu = IstAenderbar = true;
}

static bool PostsTheSame(const CBuchung& a, const CBuchung& b) {
    return a.Betrag_als_Zahl == b.Betrag_als_Zahl && a.SBetrag == b.SBetrag && a.Split == b.Split &&
           DateKeyStr(a.Datum) == DateKeyStr(b.Datum) && std::ranges::all_of(Kontorollen, [&](Kontorolle role) {
               return a.Konten[role].Ref.GetText() == b.Konten[role].Ref.GetText();
           });
}

void CBuchung::OnChanged(const CTreeEntry& snapshot) {
    auto& before = static_cast<const CBuchung&>(snapshot);
    IstNeu = false;
    if (!IstUntergeordnet()) BeendeUbernahme();
    UpdateFilterStatus();
    // Rules and imports also change bookings that are not selected, whose vouchers nobody has asked for.
    if (g_Session.SelectedEntry == this && !PostsTheSame(*this, before)) PostBuchungSelected(*this);
}

void CBuchung::BeendeUbernahme() {
    auto end = [](bool& takesOver, CString& value) {
        if (std::exchange(takesOver, false) && value == "$$") value.clear();
    };
    ubernehmen = false;
    end(Buchungstext_ubernehmen, Buchungstext);
    end(Belegnummer_ubernehmen, Belegnummer);
}

std::string CBuchung::GetShownFromAbove() const {
    CArchive archive;
    archive << CString(CFotoObjekt::GetShownFromAbove()) << int32_t(IstUntergeordnet());
    if (IstUntergeordnet()) {
        archive << GetDatum() << GetAusgeschriebenenText() << GetBelegnummer() << int32_t(LiestObereBuchung())
                << TryGetBetrag().value_or(0);
    }
    return archive.TakeBytes();
}

void CBuchung::KeepShown(const std::string& fromAbove) {
    CArchive archive(fromAbove);
    CString folder;
    int32_t wasSubordinate, readsAbove;
    archive >> folder >> wasSubordinate;
    CFotoObjekt::KeepShown(folder);
    if (!wasSubordinate || IstUntergeordnet()) return;
    BeendeUbernahme();
    double amount;
    archive >> Datum >> Buchungstext >> Belegnummer >> readsAbove >> amount;
    if (readsAbove) Formel = false, Betrag_als_Zahl = amount;
}

// A booking that was accepted alone may take its date, text, voucher number and amount from this one, and keeps them.
std::function<void()> CBuchung::KeepBelow() {
    struct Gezeigt {
        WeakEntry<CBuchung> Buchung;
        COleDateTime Datum;
        CString Text, Belegnummer;
        bool LiestObere;
        std::optional<double> Betrag;
    };
    std::vector<Gezeigt> locked;
    ForEach<CBuchung>(*this, [&](CBuchung& b) {
        if (b.IsEditierbar()) return;
        const bool readsAbove = b.LiestObereBuchung();
        locked.push_back({&b, b.GetDatum(), b.GetAusgeschriebenenText(), b.GetBelegnummer(), readsAbove,
                          readsAbove ? b.TryGetBetrag() : std::nullopt});
    });
    return [locked, own = WeakEntry<CBuchung>(this), wasAccepted = angenommen] {
        // This booking has just been accepted, and keeps its own amount, too.
        if (own && own->angenommen && !wasAccepted) HalteFest(*own, GetSaldenbetraege(*own)), LoeseVonSumme(*own);
        // All bookings are compared before the first one changes: each change would have the figures computed anew.
        std::vector<std::pair<CBuchung*, std::function<void()>>> changed;
        for (auto& shown : locked) {
            if (!shown.Buchung) continue;
            auto& b = *shown.Buchung;
            const bool date = DateKeyStr(b.GetDatum()) != DateKeyStr(shown.Datum);
            const bool text = b.GetAusgeschriebenenText() != shown.Text,
                       number = b.GetBelegnummer() != shown.Belegnummer;
            const bool amount = shown.LiestObere && b.TryGetBetrag() != shown.Betrag;
            if (!date && !text && !number && !amount) continue;
            changed.emplace_back(&b, [=, &b, &shown] {
                if (date) b.Datum = shown.Datum, b.ubernehmen = false;
                if (text) b.Buchungstext = shown.Text, b.Buchungstext_ubernehmen = false;
                if (number) b.Belegnummer = shown.Belegnummer, b.Belegnummer_ubernehmen = false;
                if (amount) b.Formel = false, b.Betrag_als_Zahl = shown.Betrag.value_or(0);
            });
        }
        for (auto& [booking, keep] : changed) ChangeEntry(*booking, keep, {.Ask = Asked::Nobody});
    };
}

void CBuchung::OnDelete() { Ask<CResetBuchungsID>(*this, {{}, ID}); }

void CBuchung::OnSelected() {
    if (g_Session.g_bImport) return;
    CTreeEntry::OnSelected();
    g_Session.g_bSubordinateBooking = false;
    if (Panes::Current().FollowSelection()) ShowAbhaengigeKonten(*this);
    FollowBuchung(*this);
}

void CBuchung::OnDeselected() { RemoveBuchungSelected(); }

void CBuchung::SetDatum(const COleDateTime& date) {
    ChangeEntry(*this, [&] { Datum = TruncatedToDay(date); });
}

void CBuchung::Stornieren() {
    if (!CanChange()) return;
    int locked = 0;
    auto reverse = [&](CBuchung& b) {
        // Where a booking adds up those below it, either all of them are reversed or none.
        const bool sums = b.SummiertUnterbuchungen();
        bool free = b.CanChange();
        int parts = 0;
        if (sums) ForEach<CBuchung>(b, [&](CBuchung& part) { free &= part.CanChange(), ++parts; });
        if (!free) return locked += 1 + parts, !sums;
        ChangeEntry(b,
                    [&] {
                        std::swap(b.Konten[Soll], b.Konten[Haben]);
                        std::swap(b.Konten[SollSplit], b.Konten[HabenSplit]);
                        std::swap(b.Split[Soll], b.Split[Haben]);
                        b.SBetrag = TauscheSeiten(b.SBetrag);
                        const CString prefix = LoadStr(Str::ReversalPrefix).Trimmed();
                        CString& text = b.Buchungstext;
                        // A text that is taken over from above brings the remark with it.
                        if (&b != this && (b.Buchungstext_ubernehmen || text.Contains("$$"))) return;
                        // Older files have no blank behind the remark.
                        text = StartsWith(text, prefix) ? text.Mid(prefix.GetLength()).TrimLeft(" ")
                               : text.empty()           ? prefix
                                                        : prefix + " " + text;
                    },
                    {.Ask = Asked::Form});
        // A closed booking can be reversed while it is new, though its re-postings are locked: so they are not asked.
        ForEachUmbuchung(b, [](CUmbuchung__prozentual_& u) {
            ChangeEntry(u, [&] { std::swap(u.Konten[Soll], u.Konten[Haben]); }, {.Ask = Asked::Nobody});
        });
        return true;
    };
    if (reverse(*this)) ForEach<CBuchung>(*this, reverse);
    if (locked) UserInterface::Current().ShowMessage(FormatStr(LoadStr(Str::NotReversed), std::to_string(locked)));
}

// New bookings

void CBuchung::OnCreated() {
    KontenUebernehmen();
    UbernimmLetztenBeleg();
    UpdateKlassifizierungen();
}

namespace {

// "B_0042.jpg" gives 42.
CString FindNumber(const CString& text) {
    const CString digits = "0123456789";
    size_t begin = text.find_first_of(digits);
    if (begin == text.npos) return {};
    CString number = text.substr(begin, text.find_first_not_of(digits, begin) - begin);
    number.erase(0, std::min(number.find_first_not_of('0'), number.size() - 1));
    return number;
}

}  // namespace

// A voucher does not count, as the booking takes it over by itself, nor does the number from its name.
bool IstUnausgefullt(const CBuchung& b) {
    if (b.Betrag_als_Zahl != 0 || b.HatFormel()) return false;
    const bool named =
        std::ranges::any_of(Kontorollen, [&](auto role) { return !b.Konten[role].Ref.GetText().empty(); });
    const bool classified =
        std::ranges::any_of(b.Klassifizierungen, [](auto& value) { return !value.Wert.Trimmed().empty(); });
    const bool hasText = !b.Buchungstext_ubernehmen && !b.Buchungstext.Trimmed().empty();
    const bool hasNumber = !b.Belegnummer_ubernehmen && !b.Belegnummer.empty() &&
                           b.Belegnummer != FindNumber(ToRealText(GetFileName(b.Dokument)));
    return b.Split[Soll] == 0 && b.Split[Haben] == 0 && b.Kommentar.empty() && !named && !classified && !hasText &&
           !hasNumber && !b.uberpruft && !b.angenommen && !b.HasChildren(false);
}

// The voucher that the user sees is most likely the one that is being booked. A copy has its own, or none.
void CBuchung::UbernimmLetztenBeleg() {
    CFilename shown(g_Session.g_strLastBeleg);
    auto document = GetDocument();
    if (HasBeleg() || m_copy || g_Session.g_bImport || !document || document->IsInBulkChange()) return;
    if (!Panes::Current().IsViewerInSight() || GetPathType(shown) <= PathMissing) return;

    auto ask = [] {
        return UserInterface::Current().Ask(LoadStr(Str::AskVoucherUsedAgain), UserInterface::Buttons::NoYes);
    };
    const bool used = !Belegverwendung::FindUsers(shown).empty();
    if (used && ask() != UserInterface::Answer::Yes) return HideBelegDocument();
    UbernimmBeleg(GetBelegname(shown));
}

void CBuchung::UbernimmBeleg(const CString& name) {
    Dokument = name;
    // A letter beyond the code page stands in a path as its code, which is no number of the name.
    if (CString number = FindNumber(ToRealText(GetFileName(name)));
        !number.empty() && Ask<CttUebernehmeBelegnummerAusDokumentdateiname>(*this).Ubernehmen)
        Belegnummer = number;
}

// Sees to each folder in which a class is selected. An empty value gets that class. If the booking has no value for the
// folder, it gets a blank one, which the user fills in.
void CBuchung::UpdateKlassifizierungen() {
    auto project = GetRoot().As<CProjekt>();
    if (!project) return;
    for (auto& folder : project->Ordner_Klassifizierung) {
        auto selected = folder.GetAuswahl();
        if (!selected) continue;
        bool known = false;
        for (auto& value : Klassifizierungen) {
            if (value.Klasse != folder.Bezeichnung) continue;
            known = true;
            if (value.Wert.empty()) value.Wert = selected->GetTitle(), value.ID = selected->GetId();
        }
        if (!known) Klassifizierungen.push_back({folder.Bezeichnung, " "});
    }
}

namespace {

// The class that a value names, as the forms read it. Each text is looked up once.
class Klassenverzeichnis {
public:
    explicit Klassenverzeichnis(CTreeDocument& document)
        : m_project(document.GetRootEntry().As<CProjekt>()), m_stamps(GetStamps(document)) {}
    bool Update(CTreeDocument& document, uint64_t) const { return m_stamps == GetStamps(document); }

    const CKlassifizierung* Find(const CBuchungsklassifizierung& value) {
        auto [known, isNew] = m_known.try_emplace({value.Klasse, value.Wert});
        if (isNew && m_project)
            for (auto& folder : m_project->Ordner_Klassifizierung)
                if (!known->second && folder.Bezeichnung == value.Klasse)
                    known->second = folder.FindKlassifizierung(folder.CompleteTitle(value.Wert));
        return known->second;
    }

private:
    static std::pair<unsigned, unsigned> GetStamps(const CTreeDocument& document) {
        return {document.GetNameStamp(COrdner_Klassifizierung::Type), document.GetNameStamp(CKlassifizierung::Type)};
    }

    CProjekt* m_project;
    std::pair<unsigned, unsigned> m_stamps;
    std::map<std::pair<CString, CString>, const CKlassifizierung*> m_known;
};

}  // namespace

const CKlassifizierung* FindGenannteKlassifizierung(const CBuchung& booking, const CBuchungsklassifizierung& value) {
    auto document = booking.GetDocument();
    return document ? document->Computed<Klassenverzeichnis>().Find(value) : nullptr;
}

bool IstUnbekannt(const CBuchung& booking, const CBuchungsklassifizierung& value) {
    auto document = booking.GetDocument();
    auto project = document ? document->GetRootEntry().As<CProjekt>() : nullptr;
    if (!project || value.Wert.Trimmed().empty()) return false;
    for (auto& folder : project->Ordner_Klassifizierung)
        if (folder.Bezeichnung == value.Klasse) return !FindGenannteKlassifizierung(booking, value);
    return false;
}

void CBuchung::ErkenneKlassifizierungen() {
    auto document = GetDocument();
    if (!document) return;
    for (auto& value : Klassifizierungen) {
        if (value.ID != 0 || value.Wert.Trimmed().empty()) continue;
        if (auto found = document->Computed<Klassenverzeichnis>().Find(value))
            value.Wert = found->GetTitle(), value.ID = found->GetId();
    }
}
