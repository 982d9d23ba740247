#include "project/CAlte_Buchungen_loeschen.h"

#include "bookings/Hauptbuch.h"
#include "classification/COrdner_Klassifizierung.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "resources/strings/operations.h"
#include "resources/strings/templates.h"
#include "resources/strings/wording.h"
#include "tree/Changes.h"
#include "tree/ProjectFile.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Paths.h"
#include "util/Strings.h"

// clang-format off
const ValueType CAlte_Buchungen_loeschen::Type = DescribeValue<CAlte_Buchungen_loeschen>("Alte_Buchungen_loeschen")
    .field("Stichtag", &CAlte_Buchungen_loeschen::Stichtag)
    .field("Eroeffnungsbuchungen erstellen", &CAlte_Buchungen_loeschen::Eroeffnungsbuchungen_erstellen)
    .field("Eroeffnungskonto", &CAlte_Buchungen_loeschen::Eroeffnungskonto);
// clang-format on

namespace {

const ChildListInfo& GetBookingList(const CTreeEntry& parent) { return *parent.GetType().GetListFor(CBuchung::Type); }

// "Verein2024_01_01.pek". An earlier copy is never replaced: it may be all that is left of some bookings.
CString FindCopyName(const CString& project, const COleDateTime& day) {
    auto [drive, folder, name, extension] = SplitProjectPath(project);
    if (extension.empty()) extension = ".pek";
    const CString start = drive + folder + name + IntStrPadded(day.GetYear(), 4) + "_" +
                          IntStrPadded(day.GetMonth(), 2) + "_" + IntStrPadded(day.GetDay(), 2);
    CString path = start + extension;
    for (int n = 2; GetPathType(path) > PathMissing; ++n) path = start + "_" + IntStr(n) + extension;
    return path;
}

// An opening booking for each account that has a balance of its own before the day, in the order of the tree.
std::vector<std::unique_ptr<CTreeEntry>> MakeOpeningBookings(const COleDateTime& day, CKonto& openingAccount) {
    auto& document = *openingAccount.GetDocument();
    auto& ledger = Hauptbuch::Get(document);
    std::vector<std::unique_ptr<CTreeEntry>> bookings;
    for (auto entry : document.GetNamedEntries(CKonto::Type)) {
        auto& konto = static_cast<CKonto&>(*entry);
        const int64_t cents = &konto == &openingAccount ? 0 : ledger.GetEigenerSaldo(konto, day);
        if (cents == 0) continue;
        auto booking = std::make_unique<CBuchung>();
        booking->Buchungstext = FormatStr(LoadStr(Str::OpeningBookingText), konto.Bezeichnung, FormatStyle::Printf);
        booking->Datum = day;
        booking->Betrag_als_Zahl = FromCents(std::abs(cents));
        booking->Konten[cents > 0 ? Soll : Haben].Link(konto);
        booking->Konten[cents > 0 ? Haben : Soll].Link(openingAccount);
        bookings.push_back(std::move(booking));
    }
    return bookings;
}

COleDateTime GetNextYear(const COleDateTime& day) {
    return COleDateTime(day.GetYear() + 1, day.GetMonth(), 1) + (day.GetDay() - 1);
}

// The amounts that formulas have now, to be kept when what they read is gone.
class Formelbetraege {
public:
    void Add(CBuchung& booking) {
        if (booking.HatFormel()) m_formulas.push_back({&booking, booking.TryGetBetrag(), booking.Betrag_als_Zahl});
    }

    void KeepAll() {
        for (auto& formula : m_formulas) Switch(formula, false);
    }
    // Keeps only the amounts that would change.
    void Keep() {
        if (!SwitchOffChanged()) return;
        // Some amounts have changed only because of another formula, which is a plain number by now.
        std::vector<Formula*> unaffected;
        for (auto& formula : m_formulas)
            if (!formula.Buchung->Formel && GivesItsAmount(formula)) unaffected.push_back(&formula);
        for (auto formula : unaffected) Switch(*formula, true);
        SwitchOffChanged();
    }

private:
    struct Formula {
        CBuchung* Buchung;
        std::optional<double> Amount;  // none: it counted as nothing
        double Number;                 // the booking's Betrag_als_Zahl, which the formula may read
    };

    static bool GivesItsAmount(const Formula& formula) {
        const auto now = formula.Buchung->WerteFormelAus();
        return now.Vollstandig && now.Betrag == formula.Amount;
    }

    // A booking that has lost the one above it is a plain number already: that of the moment when it was moved.
    static bool HasChanged(const Formula& formula) {
        const auto& b = *formula.Buchung;
        return b.Formel ? b.TryGetBetrag() != formula.Amount : b.Betrag_als_Zahl != formula.Amount.value_or(0);
    }

    static void Switch(const Formula& formula, bool on) {
        auto& b = *formula.Buchung;
        const double number = on ? formula.Number : formula.Amount.value_or(0);
        ChangeEntry(b, [&] { b.Formel = on, b.Betrag_als_Zahl = number; }, {.Ask = Asked::Nobody});
    }

    // Goes on until no amount changes: a formula that is switched off may move others.
    bool SwitchOffChanged() {
        for (bool any = false;; any = true) {
            std::vector<Formula*> changed;
            for (auto& formula : m_formulas)
                if (HasChanged(formula)) changed.push_back(&formula);
            if (changed.empty()) return any;
            for (auto formula : changed) Switch(*formula, false);
        }
    }

    std::vector<Formula> m_formulas;
};

// Formulas read balances of the filter, which may still show the year that ends, or a class. The amounts that are kept
// for the new year must not come from these balances.
class Jahresfilter {
public:
    Jahresfilter(CProjekt& project, const COleDateTime& day) : m_project(project) {
        for (auto& folder : project.Ordner_Klassifizierung) Set(folder.Filtern, false);
        project.ApplyFilter();
        if (!project.Datumsbereich || !project.max__Datum.IsValid() || project.max__Datum >= day) return;
        KeepAmountsBefore(day);
        Set(project.min__Datum, day), Set(project.max__Datum, GetNextYear(day) - 1);
        project.ApplyFilter();
    }
    ~Jahresfilter() {
        m_before.clear();
        m_project.UpdateFilter();
    }

private:
    template <class T>
    void Set(T& variable, const T& value) {
        m_before.push_back(std::make_shared<ScopedValue<T>>(variable, value));
    }
    // Bookings that go keep the amounts that the ending year shows: the opening bookings are made from these.
    void KeepAmountsBefore(const COleDateTime& day) {
        auto& ledger = Hauptbuch::Get(*m_project.GetDocument());
        Formelbetraege amounts;
        ForEach<CBuchung>(m_project, [&](CBuchung& booking) {
            if (booking.GetDatum() < day && ledger.LiestSalden(booking)) amounts.Add(booking);
        });
        amounts.KeepAll();
    }

    CProjekt& m_project;
    std::vector<std::shared_ptr<void>> m_before;
};

// The bookings that go, and what has to be done for those that stay. Making the plan changes nothing.
class Plan {
public:
    Plan(CTreeEntry& root, const COleDateTime& day) : m_day(day) { LookBelow(root, root, true); }

    // The number of bookings that go.
    int GetCount() const { return m_count; }

    void CarryOut() {
        for (auto& own : m_texts) ChangeEntry(*own.Buchung, [&] { own.Write(); }, {.Ask = Asked::Nobody});
        for (auto& [target, bookings] : m_moving) MoveEntries(bookings, *target, GetBookingList(*target), -1);
        DeleteEntries(m_going);
        for (auto& [target, bookings] : m_moving) target->SortChildren();
        m_formulas.Keep();
    }

private:
    // What a booking shows while the one above it is there.
    struct OwnTexts {
        explicit OwnTexts(CBuchung& b)
            : Buchung(&b), Text(b.GetAusgeschriebenenText()), Belegnummer(b.GetBelegnummer()) {}
        void Write() const {
            Buchung->BeendeUbernahme();
            Buchung->Buchungstext = Text, Buchung->Belegnummer = Belegnummer;
        }
        CBuchung* Buchung;
        CString Text, Belegnummer;
    };

    // "Staying" is the parent or, where the parent goes, the nearest entry above it that stays.
    void LookBelow(CTreeEntry& parent, CTreeEntry& staying, bool counted) {
        ForEachTreeEntry(parent, [&](CTreeEntry& entry) {
            auto booking = entry.As<CBuchung>();
            const bool goes = booking && counted && booking->GetDatum() < m_day;
            if (goes) {
                ++m_count;
                if (&parent == &staying) m_going.push_back(booking);
            } else if (booking) {
                if (!ReadsLaterYear(*booking)) m_formulas.Add(*booking);
                if (&parent != &staying) m_moving[&staying].push_back(booking), m_texts.emplace_back(*booking);
            }
            LookBelow(entry, goes ? staying : entry, counted && entry.IsEvaluated());
            return false;
        });
    }

    // In a later year, the filter will show other balances than now.
    bool ReadsLaterYear(const CBuchung& booking) const {
        return booking.GetDatum() >= m_nextYear && Hauptbuch::Get(*booking.GetDocument()).LiestSalden(booking);
    }

    COleDateTime m_day, m_nextYear = GetNextYear(m_day);
    int m_count = 0;
    std::vector<CTreeEntry*> m_going;                                    // each with all that is left below it
    std::unordered_map<CTreeEntry*, std::vector<CTreeEntry*>> m_moving;  // by their new parent
    std::vector<OwnTexts> m_texts;
    Formelbetraege m_formulas;
};

}  // namespace

void DeleteOldBookings(CBuchungsgruppe& group) {
    auto& document = *group.GetDocument();
    if (!document.CommitViews()) return;
    CAlte_Buchungen_loeschen choice;
    choice.Gruppe = &group;
    if (auto project = group.GetRoot().As<CProjekt>())
        choice.Eroeffnungskonto = project->Eroeffnungskonto.Ref.GetText();
    if (!ShowDialog(choice)) return;

    auto refuse = [](StringId why) { UserInterface::Current().ShowMessage(LoadStr(why)); };
    if (!choice.Stichtag.IsValid()) return refuse(Str::DateRefused);
    const COleDateTime day = TruncatedToDay(choice.Stichtag);
    CKonto* openingAccount = nullptr;
    if (choice.Eroeffnungsbuchungen_erstellen) {
        openingAccount = document.FindByName<CKonto>(group, choice.Eroeffnungskonto);
        if (!openingAccount) return refuse(Str::InvalidEntry);
        if (!group.IsEvaluatedWithAllAbove()) return refuse(Str::OpeningGroupNotEvaluated);
        if (group.IstFixiert()) return refuse(Str::GroupIsFixed);
    }
    if (document.GetPathName().empty() && !document.Save()) return;
    const CString copy = FindCopyName(document.GetPathName(), day);
    if (!document.SaveCopy(copy)) return;
    const int count = RemoveBookingsBefore(day, group, openingAccount);
    UserInterface::Current().ShowMessage(FormatStr(LoadStr(Str::OldBookingsDeleted), {IntStr(count), copy}));
}

int RemoveBookingsBefore(const COleDateTime& day, CBuchungsgruppe& group, CKonto* openingAccount) {
    const BulkChange bulk(*group.GetDocument());
    auto project = group.GetRoot().As<CProjekt>();
    std::optional<Jahresfilter> filter;
    if (project) filter.emplace(*project, day);
    Plan plan(group.GetRoot(), day);
    std::vector<std::unique_ptr<CTreeEntry>> made;
    if (openingAccount) made = MakeOpeningBookings(day, *openingAccount);

    if (project && openingAccount)
        ChangeEntry(
            *project, [&] { project->Eroeffnungskonto.Link(*openingAccount); }, ByCode);
    // The opening bookings come in before the old ones go, whose numbers would be given out again.
    auto opening = InsertChildren(group, GetBookingList(group), std::move(made), {.Index = -1});
    plan.CarryOut();
    // The highest number on top, as the group shows its bookings.
    std::ranges::reverse(opening);
    MoveEntries(opening, group, GetBookingList(group), 0);
    return plan.GetCount();
}
