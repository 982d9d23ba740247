// How the ledger is made and kept up to date, with what formulas ask of it meanwhile.
#include "bookings/Hauptbuch.h"

#include "accounts/COrdner_Konten.h"
#include "bookings/COrdner_Buchungen.h"
#include "bookings/Hauptbuch_Data.h"
#include "expr/Betragsformel.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "project/CProjekt.h"
#include "util/Guards.h"
#include "util/Numbers.h"

namespace {

// When more bookings than this change at once, the accounts' rows are made anew rather than shifted for each.
constexpr size_t ManyBookings = 500;

Hauptbuch* g_building = nullptr;

const auto g_booking = Extend<CBuchung>().onSpider([](CBuchung& b, CspBuchungssatz& m) { m.Add(b); });

}  // namespace

// Builds the ledger anew, in the memory that it already has.
void Hauptbuch::Data::Build() {
    Project = Document.GetRootEntry().As<CProjekt>();
    Accounts.clear(), HasRows = false;
    Entries.clear(), FreeSlots.clear(), SlotAt.reset(), Resolver.Clear();
    Lines.clear(), FirstFreeLine = -1, Datumsbereich.reset();
    if (!Project) return;
    AccountStamp = Document.GetNameStamp(CKonto::Type);
    for (auto& folder : Project->Ordner_Konten) AddAccounts(folder.Konten, -1);
    for (auto& folder : Project->Ordner_Buchungen) EnterAll(folder);
    Resolver.EvaluateWaiting();
}

void Hauptbuch::Data::AddAccounts(const ChildList<CKonto>& list, int parent) {
    for (auto& konto : list) {
        const int index = static_cast<int>(Accounts.size());
        Accounts.push_back({&konto, parent});
        konto.m_hauptbuchIndex = index;
        AddAccounts(konto.Konten, index);
        Accounts[index].End = static_cast<int>(Accounts.size());
    }
}

void Hauptbuch::Data::NoteAddresses(int slot) {
    (*SlotAt)[Entries[slot].Buchung] = slot;
    ForEachLine(Entries[slot], [&](const Line& line, int) {
        if (line.Umbuchung) (*SlotAt)[line.Umbuchung] = slot;
    });
}

// A booking is entered after the one above it, whose slot must be known here.
void Hauptbuch::Data::Enter(CBuchung& booking) {
    int slot = static_cast<int>(Entries.size());
    if (FreeSlots.empty()) {
        Entries.emplace_back();
    } else {
        slot = FreeSlots.back();
        FreeSlots.pop_back();
        Entries[slot] = {};
    }
    booking.m_hauptbuchSlot = slot;
    Datumsbereich.reset();
    auto& entry = Entries[slot];
    auto parent = booking.GetParent()->As<CBuchung>();
    COleDateTime date = booking.GetDatum();
    entry.Buchung = &booking;
    entry.Date = date.IsValid() ? date.Linear() : 0;
    entry.HasDate = date.IsValid();
    entry.Top = parent ? Entries[parent->m_hauptbuchSlot].Top : slot;
    entry.InFilter = Counting && booking.IstImFilter;
    entry.Before = Counting && booking.IstVorDatumsbereich;
    entry.HasFormula = booking.HatFormel();
    entry.Open = booking.ist_offener_Posten;
    if (Counting) AddLines(slot);
    if (SlotAt) NoteAddresses(slot);
    if (entry.HasFormula)
        Resolver.Add(slot);
    else
        Post(slot, booking.BerechneBetrag());
}

inline void Hauptbuch::Data::AddLines(int slot) {
    int last = -1;
    auto add = [&](const CKonto* konto, Kontorolle role, const CUmbuchung__prozentual_* umbuchung) {
        const int account = konto ? Find(*konto) : -1;
        if (account < 0) return;
        const int index = NewLine({umbuchung, slot, account, role});
        (last < 0 ? Entries[slot].FirstLine : Lines[last].Next) = index;
        EnterOnAccount(last = index);
    };
    auto& booking = *Entries[slot].Buchung;
    for (Kontorolle role : Kontorollen) add(booking.GetKonto(role), role, nullptr);
    ForEachUmbuchung(booking, [&](const CUmbuchung__prozentual_& umbuchung) {
        for (Kontorolle side : {Soll, Haben}) add(umbuchung.GetKonto(side), side, &umbuchung);
    });
}

inline int Hauptbuch::Data::NewLine(const Line& line) {
    if (FirstFreeLine < 0) return Lines.push_back(line), static_cast<int>(Lines.size()) - 1;
    const int index = std::exchange(FirstFreeLine, Lines[FirstFreeLine].Next);
    Lines[index] = line;
    return index;
}

inline void Hauptbuch::Data::EnterOnAccount(int index) {
    auto& line = Lines[index];
    auto& entry = Entries[line.Slot];
    auto& account = Accounts[line.Account];
    if (entry.InFilter) ++account.Count;
    account.ForgetSumsFrom(entry.Date);
    if (HasRows)
        account.Rows.insert(std::ranges::upper_bound(account.Rows, entry.Date, {}, &Account::Row::Date),
                            {entry.Date, index});
    if (entry.HasFormula) {
        // An account's formulas have a fixed order, so that loops give the same figures whatever was edited before, and
        // from each kind of file.
        const Account::Formula formula{entry.Buchung->ID, entry.Buchung->GetId(), line.Slot};
        account.Formulas.insert(std::ranges::upper_bound(account.Formulas, formula), formula);
    }
}

// The booking and its re-postings may be destroyed already, so only their addresses are used.
void Hauptbuch::Data::Leave(int slot) {
    Unpost(slot);
    Datumsbereich.reset();
    auto& entry = Entries[slot];
    ForEachLine(entry, [&](Line& line, int index) {
        auto& account = Accounts[line.Account];
        if (entry.InFilter) --account.Count;
        if (entry.HasFormula) std::erase_if(account.Formulas, [&](auto& formula) { return formula.Slot == slot; });
        account.ForgetSumsFrom(entry.Date);
        if (HasRows) {
            auto row = account.FindRow(entry.Date);
            while (row->Line != index) ++row;
            account.Rows.erase(row);
        }
        if (SlotAt && line.Umbuchung) SlotAt->erase(line.Umbuchung);
        line.Next = std::exchange(FirstFreeLine, index);
    });
    if (entry.HasFormula) Resolver.Remove(slot);
    if (SlotAt) SlotAt->erase(entry.Buchung);
    entry.Used = false;
    FreeSlots.push_back(slot);
}

CBuchung::Summe Hauptbuch::Data::Compute(int slot) { return Entries[slot].Buchung->WerteFormelAus(); }

void Hauptbuch::Data::Post(int slot, const CBuchung::Summe& amount) {
    auto& entry = Entries[slot];
    entry.Amount = ToCents(amount.Betrag);
    entry.Complete = amount.Vollstandig;
    ForEachLine(entry, [&](Line& line, int) {
        line.Cents = line.Umbuchung
                         ? line.Umbuchung->GetAnteilCents(amount.Betrag)
                         : CBuchung::SplitCents(entry.Amount, entry.Buchung->Split[GetSeite(line.Role)], line.Role);
    });
    entry.Posted = true;
    Count(entry, 1);
}

void Hauptbuch::Data::Unpost(int slot) {
    auto& entry = Entries[slot];
    if (entry.Posted) Count(entry, -1);
    entry.Posted = false;
}

inline void Hauptbuch::Data::Count(const Entry& entry, int sign) {
    if (!entry.Complete) return;
    ForEachLine(entry, [&](const Line& line, int) {
        Accounts[line.Account].ForgetSumsFrom(entry.Date);
        if (!entry.InFilter && !entry.Before) return;
        for (int account = line.Account; account >= 0; account = Accounts[account].Parent) {
            auto& total = Accounts[account].Total;
            line.GetSide(entry.InFilter ? total.Bewegung : total.Alt) += sign * line.Cents;
        }
    });
}

// Enters the bookings at and below an entry, except those in groups that are not evaluated.
void Hauptbuch::Data::EnterAll(CTreeEntry& entry) {
    struct Collect : CspBuchungssatz {
        explicit Collect(Data& data) : Target(data) {}
        Data& Target;
        void Add(CBuchung& booking) override { Target.Enter(booking); }
    } collect(*this);
    entry.Spider<CspBuchungssatz>(collect);
}

void Hauptbuch::Data::LeaveAll(CTreeEntry& start) {
    auto leave = [&](CTreeEntry& entry) {
        auto booking = entry.As<CBuchung>();
        if (int slot = booking ? Find(*booking) : -1; slot >= 0) Leave(slot);
    };
    leave(start);
    ForEachTreeEntry(start, leave);
}

// Adds the topmost bookings of those that a change of the entry concerns.
void Hauptbuch::Data::AddTops(CTreeEntry& entry, std::vector<CBuchung*>& tops) {
    if (auto booking = entry.IsA<CBuchung>() ? entry.As<CBuchung>() : entry.FindParent<CBuchung>())
        tops.push_back(&booking->GetObersteBuchung());
    else if (entry.IsA<CBuchungsgruppe>() || entry.IsA<COrdner_Buchungen>())
        ForEach<CBuchung>(entry, [&](CBuchung& top) { return tops.push_back(&top), false; });
}

// Exchanges the bookings that have changed, each with all that hangs on it: the topmost one above and everything below
// that. False when the ledger has to be built anew: accounts have come, gone, moved or been renamed, or so many
// bookings have changed that this is the shorter way.
bool Hauptbuch::Data::Exchange(const std::vector<CTreeDocument::Change>& changes) {
    if (!Project) return true;
    if (AccountStamp != Document.GetNameStamp(CKonto::Type)) return false;
    std::vector<CBuchung*> tops;
    std::vector<const CTreeEntry*> removed;
    for (auto& change : changes) {
        if (change.What == CTreeDocument::Change::Removed) removed.push_back(change.Address);
        if (!change.Entry) continue;
        AddTops(*change.Entry, tops);
        if (tops.size() > changes.size() + ManyBookings + Entries.size() / 4) return false;
    }
    if (HasRows && tops.size() + removed.size() > ManyBookings) {
        for (auto& account : Accounts) account.Rows.clear(), account.Running.clear();
        HasRows = false;
    }
    size_t free = FreeSlots.size();
    if (!removed.empty()) LeaveRemoved(removed, tops);
    if (tops.empty() && FreeSlots.size() == free) return true;
    std::sort(tops.begin(), tops.end());
    tops.erase(std::unique(tops.begin(), tops.end()), tops.end());

    for (auto top : tops) LeaveAll(*top);
    Resolver.ReopenBalanceReaders();
    // A booking that is being deleted has left the project already, and must not come back into the ledger.
    for (auto top : tops)
        if (top->IsBelow(*Project) && top->IsEvaluatedWithAllAbove()) EnterAll(*top);
    Resolver.EvaluateWaiting();
    return true;
}

// Bookings that lose a re-posting or a booking below them are to be exchanged, too.
void Hauptbuch::Data::LeaveRemoved(const std::vector<const CTreeEntry*>& removed, std::vector<CBuchung*>& tops) {
    if (!SlotAt) {
        SlotAt.emplace().reserve(Entries.size());
        for (size_t slot = 0; slot < Entries.size(); ++slot)
            if (Entries[slot].Used) NoteAddresses(static_cast<int>(slot));
    }
    std::vector<int> concerned;
    for (auto address : removed) {
        auto found = SlotAt->find(address);
        if (found == SlotAt->end()) continue;
        const int slot = concerned.emplace_back(found->second);
        if (Entries[slot].Buchung == address) Leave(slot);
    }
    for (int slot : concerned)
        if (auto& top = Entries[Entries[slot].Top]; top.Used) tops.push_back(top.Buchung);
}

Hauptbuch& Hauptbuch::Get(CTreeDocument& document) {
    if (g_building && &g_building->m_data->Document == &document) return *g_building;
    return document.Computed<Hauptbuch>();
}

Hauptbuch::Hauptbuch(CTreeDocument& document) : m_data(std::make_unique<Data>(document)) {
    if (auto project = document.GetRootEntry().As<CProjekt>()) project->ApplyFilter();
    ScopedValue building(g_building, this);
    m_data->Build();
}

Hauptbuch::~Hauptbuch() = default;

bool Hauptbuch::Update(CTreeDocument& document, uint64_t count) {
    if (auto project = document.GetRootEntry().As<CProjekt>()) project->ApplyFilter();
    ScopedValue building(g_building, this);
    auto changes = document.GetChangesSince(count);
    if (!changes || !m_data->Exchange(*changes)) m_data->Build();
    return true;
}

std::optional<CBuchung::Summe> Hauptbuch::GetBetrag(const CBuchung& booking) {
    auto& data = *m_data;
    if (booking.IsChanging() && g_building != this) return {};
    if (data.Find(booking) < 0) {
        // Only bookings of groups that are not evaluated are missing in the ledger. They are entered with all bookings
        // above and below them, and for their amounts alone.
        bool isInTree = data.Document.FindEntryById(booking.GetId()) == &booking;
        if (g_building || !isInTree || data.Find(booking.GetObersteBuchung()) >= 0) return {};
        ScopedValue building(g_building, this);
        ScopedValue counting(data.Counting, false);
        data.EnterAll(booking.GetObersteBuchung());
        data.Resolver.EvaluateWaiting();
    }
    int slot = data.Find(booking);
    if (slot < 0) return {};
    auto& entry = data.Entries[slot];
    if (entry.HasFormula) data.Resolver.Need(slot);
    return entry.Posted ? CBuchung::Summe{FromCents(entry.Amount), entry.Complete} : CBuchung::Summe();
}

bool Hauptbuch::LiestSalden(const CBuchung& booking) {
    if (!booking.HatFormel() || !GetBetrag(booking)) return false;
    // An account that the formula names, and that is not there yet, may still come.
    return m_data->Resolver.ReadsBalances(m_data->Find(booking)) ||
           (booking.SBetrag.Contains("{") && !PrufeFormel(booking.SBetrag).Konten.empty());
}

int64_t Hauptbuch::GetFormelsaldo(const CKonto& account, bool carriedIn, const CBuchung* owner) {
    auto& data = *m_data;
    const int index = data.Find(account);
    if (index < 0) return 0;
    const auto counts = [&](const Data::Entry& entry) {
        return carriedIn ? entry.Before && !entry.InFilter : entry.InFilter;
    };
    if (data.Resolver.IsEvaluating()) {
        data.Resolver.NeedBalances();
        for (auto& below : data.GetWithBelow(index))
            for (auto& formula : below.Formulas)
                if (counts(data.Entries[formula.Slot])) data.Resolver.Need(formula.Slot);
    }
    auto& total = data.Accounts[index].Total;
    Summe sum = carriedIn ? total.Alt : total.Bewegung;

    // The booking does not count itself. While formulas are evaluated, it is not posted yet. A copy with what is being
    // typed is not posted either, but its original is.
    const int slot = owner && !data.Resolver.IsEvaluating() ? data.Find(owner->GetOriginal()) : -1;
    if (slot < 0 || !data.Entries[slot].Posted || !data.Entries[slot].Complete || !counts(data.Entries[slot]))
        return sum.GetSaldo();
    data.ForEachLine(data.Entries[slot], [&](const Data::Line& line, int) {
        if (data.IsAtOrBelow(line, index)) line.GetSide(sum) -= line.Cents;
    });
    return sum.GetSaldo();
}

double GetFormelsaldo(const CTreeEntry& owner, const CString& account, bool carriedIn) {
    auto document = owner.GetDocument();
    auto konto = document ? document->FindByName<CKonto>(owner, account) : nullptr;
    return konto ? FromCents(Hauptbuch::Get(*document).GetFormelsaldo(*konto, carriedIn, owner.As<CBuchung>())) : 0;
}
