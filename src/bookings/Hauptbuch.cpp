#include "bookings/Hauptbuch.h"

#include "accounts/COrdner_Konten.h"
#include "bookings/COrdner_Buchungen.h"
#include "bookings/Formelaufloeser.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "project/CProjekt.h"
#include "util/Dates.h"
#include "util/Guards.h"
#include "util/Numbers.h"

namespace {

// Beyond so many at once, the rows by date are made anew rather than shifted for each.
constexpr size_t ManyBookings = 500;

Hauptbuch* g_building = nullptr;

const auto g_booking = Extend<CBuchung>().onSpider([](CBuchung& b, CspBuchungssatz& m) { m.Add(b); });

}  // namespace

struct Hauptbuch::Data final : Formelaufloeser::Buch {
    // In the order of the tree: what lies below an account follows it, up to End.
    struct Account {
        const CKonto* Konto;
        int Parent, End, Number;
        Salden Total;
        int Count = 0;
    };

    // A posting. Those of a booking are chained in their order, and so are the free ones.
    struct Line {
        const CUmbuchung__prozentual_* Umbuchung;  // null: the booking's own
        int Slot, Account;
        Kontorolle Role;
        int Next = -1;
        int64_t Cents = 0;

        int64_t& GetSide(Summe& sum) const { return IsSollseite(Role) ? sum.Soll : sum.Haben; }
    };

    // A booking.
    struct Entry {
        CBuchung* Buchung = nullptr;
        double Date = 0;
        int64_t Amount = 0;
        int FirstLine = -1;
        int Top = 0;  // the booking above it that has none above
        bool Used : 1 = true, Posted : 1 = false;
        bool InFilter : 1 = false, Before : 1 = false;  // its own flags
        bool WithAbove : 1 = false;                     // it and every booking above it are in the filter
        bool InRange : 1 = false;                       // the same, and it has a date
        bool InFormulas : 1 = false;                    // the same, and the date lies in the range of formulas
        bool HasDate : 1 = false, HasFormula : 1 = false, Complete : 1 = true;
        bool Open : 1 = false;  // an open item

        std::optional<int64_t> GetAmount() const { return Complete ? std::optional(Amount) : std::nullopt; }
    };

    // What is posted under one account number. Accounts without one have a line each, which date ranges pass over.
    struct Number {
        bool IsNamed = false;
        bool IsShared = false;  // files may give one number to several accounts
        Summe InFormulas;

        // A booking with a formula that posts here. What it is put in order by stands beside it: bookings lie far apart
        // in memory.
        struct Formula {
            int ID, Identity, Slot;
            auto operator<=>(const Formula&) const = default;
        };
        std::vector<Formula> Formulas;

        struct Row {
            double Date;
            int Line;
        };
        struct Sums {
            Summe InRange;
            int64_t InFilter = 0;  // the balance
        };
        std::vector<Row> Rows;      // by date
        std::vector<Sums> Running;  // before each row, and after the last; summed up as far as it was asked for

        std::vector<Row>::iterator FindRow(double date) { return std::ranges::lower_bound(Rows, date, {}, &Row::Date); }
        // The same, in few steps where it lies just behind the row to start from.
        std::vector<Row>::iterator FindRowFrom(std::vector<Row>::iterator start, double date) {
            ptrdiff_t step = 1;
            for (; step <= Rows.end() - start && start[step - 1].Date < date; step *= 2) start += step;
            return std::ranges::lower_bound(start, start + std::min(step - 1, Rows.end() - start), date, {},
                                            &Row::Date);
        }
        void ForgetSumsFrom(double date) {
            if (Running.empty()) return;
            Running.resize(std::min(Running.size(), static_cast<size_t>(FindRow(date) - Rows.begin()) + 1));
        }
    };

    explicit Data(CTreeDocument& document) : Document(document) {}

    CTreeDocument& Document;
    CProjekt* Project = nullptr;
    COleDateTime FormulasFrom, FormulasTo;  // what formulas read of an account
    unsigned AccountStamp = 0;              // of the name index, when the accounts were taken in
    std::vector<Account> Accounts;
    std::unordered_map<CString, int> NumberOf;
    std::vector<Number> Numbers;
    bool HasRows = false;  // made when a date range is asked for
    std::vector<Entry> Entries;
    std::vector<int> FreeSlots;
    std::optional<std::pair<COleDateTime, COleDateTime>> Datumsbereich;  // until a booking comes or goes
    std::vector<Line> Lines;
    int FirstFreeLine = -1;
    // Of a booking or re-posting that was removed only the address is known. Made when the first entry is.
    std::optional<std::unordered_map<const CTreeEntry*, int>> SlotAt;

    bool Counting = true;  // off while bookings come in of which only the amount matters
    Formelaufloeser Resolver{*this};

    // A new pass, in the memory of the one before.
    void Build() {
        Project = Document.GetRootEntry().As<CProjekt>();
        Accounts.clear(), NumberOf.clear(), Numbers.clear(), HasRows = false;
        Entries.clear(), FreeSlots.clear(), SlotAt.reset(), Resolver.Clear();
        Lines.clear(), FirstFreeLine = -1, Datumsbereich.reset();
        if (!Project) return;
        std::tie(FormulasFrom, FormulasTo) = GetFormulaRange();
        AccountStamp = Document.GetNameStamp(CKonto::Type);
        for (auto& folder : Project->Ordner_Konten) AddAccounts(folder.Konten, -1);
        for (auto& folder : Project->Ordner_Buchungen) EnterAll(folder);
        Resolver.EvaluateWaiting();
    }

    std::pair<COleDateTime, COleDateTime> GetFormulaRange() const {
        static const std::pair always(COleDateTime(1999, 1, 1), COleDateTime(2150, 1, 1));
        return Project->Datumsbereich ? std::pair(Project->min__Datum, Project->max__Datum) : always;
    }

    void AddAccounts(const ChildList<CKonto>& list, int parent) {
        for (auto& konto : list) {
            int index = static_cast<int>(Accounts.size()), number = static_cast<int>(Numbers.size());
            if (!konto.ID.empty()) number = NumberOf.try_emplace(konto.ID, number).first->second;
            if (number == static_cast<int>(Numbers.size()))
                Numbers.emplace_back().IsNamed = !konto.ID.empty();
            else
                Numbers[number].IsShared = true;
            Accounts.push_back({&konto, parent, 0, number, {}});
            konto.m_hauptbuchIndex = index;
            AddAccounts(konto.Konten, index);
            Accounts[index].End = static_cast<int>(Accounts.size());
        }
    }

    int Find(const CKonto& account) const {
        auto index = static_cast<size_t>(account.m_hauptbuchIndex);
        return index < Accounts.size() && Accounts[index].Konto == &account ? account.m_hauptbuchIndex : -1;
    }

    int Find(const CBuchung& booking) const {
        auto slot = static_cast<size_t>(booking.m_hauptbuchSlot);
        bool known = slot < Entries.size() && Entries[slot].Used && Entries[slot].Buchung == &booking;
        return known ? booking.m_hauptbuchSlot : -1;
    }

    // Not so when the pass was made in the midst of a change of it, which then ended with the number it had before.
    bool IsUnderItsNumber(const CKonto& konto) const {
        int account = Find(konto);
        if (account < 0) return true;
        auto named = NumberOf.find(konto.ID);
        if (named == NumberOf.end()) return konto.ID.empty() && !Numbers[Accounts[account].Number].IsNamed;
        return named->second == Accounts[account].Number;
    }

    // The account numbers at and below an account.
    std::vector<int> GetNumbers(int account) const {
        std::vector<int> numbers;
        for (int i = account; i < Accounts[account].End; ++i) numbers.push_back(Accounts[i].Number);
        std::sort(numbers.begin(), numbers.end());
        numbers.erase(std::unique(numbers.begin(), numbers.end()), numbers.end());
        return numbers;
    }

    Number& GetNumber(const Line& line) { return Numbers[Accounts[line.Account].Number]; }

    // The function may chain the line elsewhere.
    template <class F>
    void ForEachLine(const Entry& entry, F visit) {
        for (int index = entry.FirstLine, next; index >= 0; index = next) {
            next = Lines[index].Next;
            visit(Lines[index], index);
        }
    }

    void NoteAddresses(int slot) {
        (*SlotAt)[Entries[slot].Buchung] = slot;
        ForEachLine(Entries[slot], [&](const Line& line, int) {
            if (line.Umbuchung) (*SlotAt)[line.Umbuchung] = slot;
        });
    }

    // Bookings come in after the one above them.
    void Enter(CBuchung& booking) {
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
        auto above = parent ? &Entries[parent->m_hauptbuchSlot] : nullptr;
        COleDateTime date = booking.GetDatum();
        entry.Buchung = &booking;
        entry.Date = date.IsValid() ? date.Linear() : 0;
        entry.HasDate = date.IsValid();
        entry.Top = above ? above->Top : slot;
        entry.InFilter = Counting && booking.IstImFilter;
        entry.Before = Counting && booking.IstVorDatumsbereich;
        entry.WithAbove = entry.InFilter && (!above || above->WithAbove);
        entry.InRange = entry.WithAbove && date.IsValid();
        entry.InFormulas = entry.InRange && date >= FormulasFrom && date <= FormulasTo;
        entry.HasFormula = booking.Formel && !booking.SBetrag.empty();
        entry.Open = booking.ist_offener_Posten;
        if (Counting) AddLines(slot);
        if (SlotAt) NoteAddresses(slot);
        if (entry.HasFormula)
            Resolver.Add(slot);
        else
            Post(slot, booking.BerechneBetrag());
    }

    void AddLines(int slot) {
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

    int NewLine(const Line& line) {
        if (FirstFreeLine < 0) return Lines.push_back(line), static_cast<int>(Lines.size()) - 1;
        const int index = std::exchange(FirstFreeLine, Lines[FirstFreeLine].Next);
        Lines[index] = line;
        return index;
    }

    void EnterOnAccount(int index) {
        auto& line = Lines[index];
        auto& entry = Entries[line.Slot];
        if (entry.WithAbove) ++Accounts[line.Account].Count;
        auto& number = GetNumber(line);
        number.ForgetSumsFrom(entry.Date);
        if (HasRows) {
            auto earlier = [](double date, const Number::Row& row) { return date < row.Date; };
            number.Rows.insert(std::upper_bound(number.Rows.begin(), number.Rows.end(), entry.Date, earlier),
                               {entry.Date, index});
        }
        if (entry.HasFormula) {
            // Always in the same order, so that loops give the same figures whatever was edited before, and from each
            // kind of file.
            const Number::Formula formula{entry.Buchung->ID, entry.Buchung->GetId(), line.Slot};
            number.Formulas.insert(std::ranges::upper_bound(number.Formulas, formula), formula);
        }
    }

    // The booking and its re-postings may be gone.
    void Leave(int slot) {
        Unpost(slot);
        Datumsbereich.reset();
        auto& entry = Entries[slot];
        ForEachLine(entry, [&](Line& line, int index) {
            if (entry.WithAbove) --Accounts[line.Account].Count;
            auto& number = GetNumber(line);
            if (entry.HasFormula) std::erase_if(number.Formulas, [&](auto& formula) { return formula.Slot == slot; });
            number.ForgetSumsFrom(entry.Date);
            if (HasRows) {
                auto row = number.FindRow(entry.Date);
                while (row->Line != index) ++row;
                number.Rows.erase(row);
            }
            if (SlotAt && line.Umbuchung) SlotAt->erase(line.Umbuchung);
            line.Next = std::exchange(FirstFreeLine, index);
        });
        if (entry.HasFormula) Resolver.Remove(slot);
        if (SlotAt) SlotAt->erase(entry.Buchung);
        entry.Used = false;
        FreeSlots.push_back(slot);
    }

    CBuchung::Summe Compute(int slot) override { return Entries[slot].Buchung->WerteFormelAus(); }

    void Post(int slot, const CBuchung::Summe& amount) override {
        auto& entry = Entries[slot];
        entry.Amount = ToCents(amount.Betrag);
        entry.Complete = amount.Vollstandig;
        ForEachLine(entry, [&](Line& line, int) {
            line.Cents = line.Umbuchung
                             ? line.Umbuchung->GetAnteilCents(amount.Betrag)
                             : CBuchung::SplitCents(entry.Amount, entry.Buchung->Split[line.Role % 2], line.Role);
        });
        entry.Posted = true;
        Count(entry, 1);
    }

    void Unpost(int slot) override {
        auto& entry = Entries[slot];
        if (entry.Posted) Count(entry, -1);
        entry.Posted = false;
    }

    void Count(const Entry& entry, int sign) {
        if (!entry.Complete) return;
        ForEachLine(entry, [&](const Line& line, int) {
            auto add = [&](Summe& sum) { line.GetSide(sum) += sign * line.Cents; };
            auto& number = GetNumber(line);
            number.ForgetSumsFrom(entry.Date);
            if (entry.InFormulas) add(number.InFormulas);
            if (!entry.InFilter && !entry.Before) return;
            for (int account = line.Account; account >= 0; account = Accounts[account].Parent)
                add(entry.InFilter ? Accounts[account].Total.Bewegung : Accounts[account].Total.Alt);
        });
    }

    void MakeRows() {
        if (std::exchange(HasRows, true)) return;
        for (auto& entry : Entries) {
            if (!entry.Used) continue;
            ForEachLine(entry, [&](const Line& line, int index) {
                GetNumber(line).Rows.push_back({entry.Date, index});
            });
        }
        for (auto& number : Numbers)
            std::stable_sort(number.Rows.begin(), number.Rows.end(), [](auto& a, auto& b) { return a.Date < b.Date; });
    }

    Summe GetSum(Number& number, const COleDateTime& from, const COleDateTime& to) {
        // Half a second is no difference. A range that ends before it begins holds nothing.
        auto isEarlier = [&](auto& row) { return row.Date <= from.Linear() - COleDateTime::HalfSecond; };
        auto isNotLater = [&](auto& row) { return row.Date < to.Linear() + COleDateTime::HalfSecond; };
        auto begin = std::partition_point(number.Rows.begin(), number.Rows.end(), isEarlier);
        auto end = std::partition_point(begin, number.Rows.end(), isNotLater);
        const Summe first = GetSumsBefore(number, begin).InRange, last = GetSumsBefore(number, end).InRange;
        return {last.Soll - first.Soll, last.Haben - first.Haben};
    }

    Number::Sums GetSumsBefore(Number& number, std::vector<Number::Row>::iterator end) {
        if (number.Running.empty()) number.Running.emplace_back();
        for (auto row = number.Rows.begin() + std::ssize(number.Running) - 1; row < end; ++row) {
            auto sums = number.Running.back();
            auto& line = Lines[row->Line];
            if (auto& entry = Entries[line.Slot]; entry.InRange && entry.Complete)
                line.GetSide(sums.InRange) += line.Cents;
            sums.InFilter += GetMovement(line);
            number.Running.push_back(sums);
        }
        return number.Running[end - number.Rows.begin()];
    }

    // What it adds to the balance of the bookings in the filter.
    int64_t GetMovement(const Line& line) const {
        auto& entry = Entries[line.Slot];
        return !entry.InFilter || !entry.Complete ? 0 : IsSollseite(line.Role) ? line.Cents : -line.Cents;
    }

    // The posting of the booking's own account in that role; null where it has none.
    const Line* FindLine(const Entry& entry, Kontorolle role) const {
        for (int index = entry.FirstLine; index >= 0 && !Lines[index].Umbuchung; index = Lines[index].Next)
            if (Lines[index].Role == role) return &Lines[index];
        return nullptr;
    }

    template <class F>
    int CountUnreadable(const CKonto& konto, F isWanted) {
        const int account = Find(konto);
        if (account < 0) return 0;
        return static_cast<int>(std::ranges::count_if(Entries, [&](const Entry& entry) {
            if (!entry.Used || entry.Complete || !isWanted(entry)) return false;
            bool posts = false;
            ForEachLine(entry, [&](const Line& line, int) { posts |= IsAtOrBelow(line, account); });
            return posts;
        }));
    }

    // In the order of journals, each booking once.
    void SortSlots(std::vector<int>& slots) const {
        std::vector<std::tuple<double, int, int>> keys;  // sort key, identity, slot
        keys.reserve(slots.size());
        for (int slot : slots)
            keys.emplace_back(Entries[slot].Buchung->GetSortKey(), Entries[slot].Buchung->GetId(), slot);
        std::ranges::sort(keys);
        std::ranges::transform(keys, slots.begin(), [](auto& key) { return std::get<2>(key); });
        slots.erase(std::unique(slots.begin(), slots.end()), slots.end());
    }

    template <class F>
    std::vector<int> FindInFilter(F isWanted) const {
        std::vector<int> slots;
        for (int slot = 0; slot < std::ssize(Entries); ++slot)
            if (auto& entry = Entries[slot]; entry.Used && entry.InFilter && isWanted(entry)) slots.push_back(slot);
        return slots;
    }

    bool IsAtOrBelow(const Line& line, int account) const {
        return line.Account >= account && line.Account < Accounts[account].End;
    }

    template <class F>
    std::vector<JournalPosting> MakeJournal(std::vector<int> slots, F isListed) {
        std::vector<JournalPosting> result;
        result.reserve(slots.size());
        SortSlots(slots);
        for (int slot : slots) {
            auto& entry = Entries[slot];
            const auto amount = entry.GetAmount();
            ForEachLine(entry, [&](const Line& line, int) {
                if (isListed(line))
                    result.push_back({entry.Buchung, line.Umbuchung, line.Role, amount ? line.Cents : 0, amount});
            });
        }
        return result;
    }

    struct Collect : CspBuchungssatz {
        explicit Collect(Data& data) : Target(data) {}
        Data& Target;
        void Add(CBuchung& booking) override { Target.Enter(booking); }
    };

    // Takes in what lies at and below an entry.
    void EnterAll(CTreeEntry& entry) {
        Collect collect(*this);
        entry.Spider<CspBuchungssatz>(collect);
    }

    void LeaveAll(CTreeEntry& start) {
        auto leave = [&](CTreeEntry& entry) {
            auto booking = entry.As<CBuchung>();
            if (int slot = booking ? Find(*booking) : -1; slot >= 0) Leave(slot);
        };
        leave(start);
        ForEachTreeEntry(start, leave);
    }

    // The topmost bookings of those that a change of the entry concerns.
    static void AddTops(CTreeEntry& entry, std::vector<CBuchung*>& tops) {
        if (auto booking = entry.IsA<CBuchung>() ? entry.As<CBuchung>() : entry.FindParent<CBuchung>())
            tops.push_back(&booking->GetObersteBuchung());
        else if (entry.IsA<CBuchungsgruppe>() || entry.IsA<COrdner_Buchungen>())
            ForEach<CBuchung>(entry, [&](CBuchung& top) { return tops.push_back(&top), false; });
    }

    // Exchanges the bookings that have changed, each with all that hangs on it: the topmost one above and everything
    // below that. False when it takes a new pass: accounts have come, gone, moved or been renamed, formulas read
    // another range, or whole groups make it the shorter way.
    bool Exchange(const std::vector<CTreeDocument::Change>& changes) {
        if (!Project) return true;
        if (AccountStamp != Document.GetNameStamp(CKonto::Type)) return false;
        auto isSame = [](auto& a, auto& b) { return a == b || (!a.IsValid() && a.GetStatus() == b.GetStatus()); };
        if (auto [from, to] = GetFormulaRange(); !isSame(from, FormulasFrom) || !isSame(to, FormulasTo)) return false;
        std::vector<CBuchung*> tops;
        std::vector<const CTreeEntry*> removed;
        for (auto& change : changes) {
            if (change.What == CTreeDocument::Change::Removed) removed.push_back(change.Address);
            if (!change.Entry) continue;
            if (auto konto = change.Entry->As<CKonto>(); konto && !IsUnderItsNumber(*konto)) return false;
            AddTops(*change.Entry, tops);
            if (tops.size() > changes.size() + ManyBookings + Entries.size() / 4) return false;
        }
        if (HasRows && tops.size() + removed.size() > ManyBookings) {
            for (auto& number : Numbers) number.Rows.clear(), number.Running.clear();
            HasRows = false;
        }
        size_t free = FreeSlots.size();
        if (!removed.empty()) LeaveRemoved(removed, tops);
        if (tops.empty() && FreeSlots.size() == free) return true;
        std::sort(tops.begin(), tops.end());
        tops.erase(std::unique(tops.begin(), tops.end()), tops.end());

        for (auto top : tops) LeaveAll(*top);
        Resolver.ReopenBalanceReaders();
        for (auto top : tops) {
            // One that is on its way out has left the project already.
            auto above = top->GetParent();
            while (above && above != Project && above->IsEvaluated()) above = above->GetParent();
            if (above == Project) EnterAll(*top);
        }
        Resolver.EvaluateWaiting();
        return true;
    }

    // Bookings that lose a re-posting or a booking below them are to be exchanged, too.
    void LeaveRemoved(const std::vector<const CTreeEntry*>& removed, std::vector<CBuchung*>& tops) {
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
};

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

Hauptbuch::Salden Hauptbuch::GetSalden(const CKonto& account) const {
    int index = m_data->Find(account);
    return index < 0 ? Salden() : m_data->Accounts[index].Total;
}

Hauptbuch::Summe Hauptbuch::GetEigeneBewegung(const CKonto& account) const {
    Summe own = GetSalden(account).Bewegung;
    for (auto& below : account.Konten) {
        const Summe moved = GetSalden(below).Bewegung;
        own.Soll -= moved.Soll, own.Haben -= moved.Haben;
    }
    return own;
}

Hauptbuch::Summe Hauptbuch::GetSumme(const CKonto& account, const COleDateTime& from, const COleDateTime& to) {
    Summe result;
    int index = m_data->Find(account);
    if (index < 0 || !from.IsValid() || !to.IsValid()) return result;
    m_data->MakeRows();
    for (int i : m_data->GetNumbers(index)) {
        auto& number = m_data->Numbers[i];
        if (!number.IsNamed) continue;
        auto sum = m_data->GetSum(number, from, to);
        result.Soll += sum.Soll, result.Haben += sum.Haben;
    }
    return result;
}

std::vector<Hauptbuch::Summe> Hauptbuch::GetSummen(const CKonto& account, const std::vector<COleDateTime>& bounds) {
    if (bounds.empty()) return {};
    // First all that lies before each bound.
    std::vector<Summe> sums(bounds.size());
    if (const int index = m_data->Find(account); index >= 0) {
        m_data->MakeRows();
        for (int i : m_data->GetNumbers(index)) {
            auto& number = m_data->Numbers[i];
            if (!number.IsNamed || number.Rows.empty()) continue;
            auto row = number.Rows.begin();
            for (size_t bound = 0; bound < bounds.size(); ++bound) {
                row = number.FindRowFrom(row, bounds[bound].Linear() - COleDateTime::HalfSecond);
                const Summe before = m_data->GetSumsBefore(number, row).InRange;
                sums[bound].Soll += before.Soll, sums[bound].Haben += before.Haben;
            }
        }
    }
    for (size_t i = 0; i + 1 < sums.size(); ++i)
        sums[i] = {sums[i + 1].Soll - sums[i].Soll, sums[i + 1].Haben - sums[i].Haben};
    sums.pop_back();
    return sums;
}

int64_t Hauptbuch::GetSaldoAm(const CKonto& account, const COleDateTime& day) {
    auto& data = *m_data;
    const int index = data.Find(account);
    if (index < 0) return 0;
    data.MakeRows();
    const double nextDay = TruncatedToDay(day).Linear() + 1 - COleDateTime::HalfSecond;
    int64_t balance = data.Accounts[index].Total.Alt.GetSaldo();
    for (int i = index; i < data.Accounts[index].End; ++i) {
        auto& number = data.Numbers[data.Accounts[i].Number];
        const auto end = number.FindRow(nextDay);
        if (!number.IsShared) {
            balance += data.GetSumsBefore(number, end).InFilter;
            continue;
        }
        for (auto row = number.Rows.begin(); row != end; ++row)
            if (auto& line = data.Lines[row->Line]; line.Account == i) balance += data.GetMovement(line);
    }
    return balance;
}

int64_t Hauptbuch::GetEigenerSaldo(const CKonto& account, const COleDateTime& before) {
    const int index = m_data->Find(account);
    if (index < 0) return 0;
    m_data->MakeRows();
    Summe sum;
    for (auto& row : m_data->Numbers[m_data->Accounts[index].Number].Rows) {
        if (row.Date >= before.Linear()) break;
        auto& line = m_data->Lines[row.Line];
        if (auto& entry = m_data->Entries[line.Slot]; line.Account == index && entry.HasDate && entry.Complete)
            line.GetSide(sum) += line.Cents;
    }
    return sum.GetSaldo();
}

std::pair<COleDateTime, COleDateTime> Hauptbuch::GetDatumsbereich() const {
    auto& known = m_data->Datumsbereich;
    if (known) return *known;
    const Data::Entry *first = nullptr, *last = nullptr;
    for (auto& entry : m_data->Entries) {
        if (!entry.Used || !entry.InFilter || !entry.HasDate) continue;
        if (!first || entry.Date < first->Date) first = &entry;
        if (!last || entry.Date > last->Date) last = &entry;
    }
    if (!first) return known.emplace(COleDateTime::Null(), COleDateTime::Null());
    return known.emplace(first->Buchung->GetDatum(), last->Buchung->GetDatum());
}

int Hauptbuch::GetBuchungsanzahl(const CKonto& account) const {
    int index = m_data->Find(account);
    return index < 0 ? 0 : m_data->Accounts[index].Count;
}

std::vector<Hauptbuch::Posting> Hauptbuch::GetPostings(const CKonto& account) {
    std::vector<Posting> result;
    int index = m_data->Find(account);
    if (index < 0) return result;
    m_data->MakeRows();
    for (auto& row : m_data->Numbers[m_data->Accounts[index].Number].Rows) {
        auto& line = m_data->Lines[row.Line];
        auto& entry = m_data->Entries[line.Slot];
        if (line.Account != index || !entry.Complete) continue;
        const Kontorolle other = IsSollseite(line.Role) ? Haben : Soll;
        result.push_back({entry.Buchung, line.Umbuchung, entry.Buchung->GetDatum(), line.Cents, line.Role,
                          line.Umbuchung ? line.Umbuchung->GetKonto(other) : entry.Buchung->GetKonto(other)});
    }
    auto key = [](const Posting& posting) {
        return std::tuple(std::floor(posting.Datum.Linear()), posting.Buchung->ID, posting.Buchung->GetId());
    };
    std::stable_sort(result.begin(), result.end(), [&](auto& a, auto& b) { return key(a) < key(b); });
    return result;
}

std::vector<Hauptbuch::JournalPosting> Hauptbuch::GetJournal(const CKonto& account, std::optional<COleDateTime> until) {
    auto& data = *m_data;
    const int first = data.Find(account);
    if (first < 0) return {};
    auto isListed = [&](const Data::Line& line) { return data.IsAtOrBelow(line, first); };
    data.MakeRows();
    std::vector<int> slots;
    for (int number : data.GetNumbers(first))
        for (auto& row : data.Numbers[number].Rows) {
            if (until && row.Date >= until->Linear() + COleDateTime::HalfSecond) break;
            if (auto& line = data.Lines[row.Line]; data.Entries[line.Slot].InFilter && isListed(line))
                slots.push_back(line.Slot);
        }
    return data.MakeJournal(std::move(slots), isListed);
}

std::vector<Hauptbuch::JournalPosting> Hauptbuch::GetJournal() const {
    const auto all = [](auto&) { return true; };
    return m_data->MakeJournal(m_data->FindInFilter(all), all);
}

int Hauptbuch::CountUnlesbareAlt(const CKonto& account) const {
    return m_data->CountUnreadable(account, [](auto& entry) { return !entry.InFilter && entry.Before; });
}

int Hauptbuch::CountUnlesbareBewegung(const CKonto& account) const {
    return m_data->CountUnreadable(account, [](auto& entry) { return entry.InFilter; });
}

Hauptbuch::Gegenkonten Hauptbuch::GetGegenkonten(const CKonto& account) {
    auto& data = *m_data;
    const int index = data.Find(account);
    if (index < 0) return {};
    data.MakeRows();
    struct Found {
        CAbhaengigesKonto Record;
        const Data::Entry *First, *Last;
    };
    std::unordered_map<CString, Found> byNumber;
    std::vector<Found*> byAccount(data.Accounts.size());
    std::vector<int> unreadable;
    auto find = [&](const CString& number, const CKonto* konto, const Data::Entry& entry) {
        auto [found, isNew] = byNumber.try_emplace(number, Found{{}, &entry, &entry});
        found->second.Record.Konto = isNew ? const_cast<CKonto*>(konto) : nullptr;
        return &found->second;
    };
    for (int number : data.GetNumbers(index)) {
        if (!data.Numbers[number].IsNamed) continue;
        for (auto& row : data.Numbers[number].Rows) {
            auto& line = data.Lines[row.Line];
            auto& entry = data.Entries[line.Slot];
            if (!entry.InFilter || line.Umbuchung || line.Role >= SollSplit) continue;
            const Kontorolle side = GetGegenseite(line.Role);
            const Data::Line* other = data.FindLine(entry, side);
            if (other && !byAccount[other->Account]) {
                const CKonto* konto = data.Accounts[other->Account].Konto;
                byAccount[other->Account] = find(konto->ID, konto, entry);
            }
            Found& found =
                *(other ? byAccount[other->Account] : find(entry.Buchung->GetKontonummer(side), nullptr, entry));
            ++found.Record.Anzahl;
            if (entry.Date < found.First->Date) found.First = &entry;
            if (entry.Date > found.Last->Date) found.Last = &entry;
            if (!entry.Complete)
                unreadable.push_back(line.Slot);
            else
                (side == Soll ? found.Record.Umsatz.Soll : found.Record.Umsatz.Haben) +=
                    other ? other->Cents : CBuchung::SplitCents(entry.Amount, entry.Buchung->Split[side], side);
        }
    }
    data.SortSlots(unreadable);
    Gegenkonten result{{}, static_cast<int>(unreadable.size())};
    for (auto& [number, found] : byNumber) {
        auto& record = result.Konten.emplace_back(std::move(found.Record));
        record.Nummer = number;
        record.Erstes = found.First->Buchung->GetDatum(), record.Letztes = found.Last->Buchung->GetDatum();
    }
    return result;
}

std::vector<Hauptbuch::OffenerPosten> Hauptbuch::GetOffenePosten() const {
    auto slots = m_data->FindInFilter([](const Data::Entry& entry) { return entry.Open; });
    m_data->SortSlots(slots);
    std::vector<OffenerPosten> result;
    for (int slot : slots) result.push_back({m_data->Entries[slot].Buchung, m_data->Entries[slot].GetAmount()});
    return result;
}

int Hauptbuch::CountUnlesbare(bool withAlt) const {
    return static_cast<int>(std::ranges::count_if(m_data->Entries, [&](const Data::Entry& entry) {
        return entry.Used && !entry.Complete && entry.FirstLine >= 0 && (entry.InFilter || (withAlt && entry.Before));
    }));
}

std::optional<CBuchung::Summe> Hauptbuch::GetBetrag(const CBuchung& booking) {
    auto& data = *m_data;
    if (booking.IsChanging() && g_building != this) return {};
    if (data.Find(booking) < 0) {
        // Only the bookings of groups that are not evaluated come in here: as a whole, and for their amounts alone.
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

int64_t Hauptbuch::GetFormelsaldo(const CKonto& account, bool carriedIn) {
    auto& data = *m_data;
    int index = data.Find(account);
    if (index < 0) return 0;
    auto numbers = data.GetNumbers(index);
    if (data.Resolver.IsEvaluating()) {
        data.Resolver.NeedBalances();
        for (int number : numbers)
            for (auto& formula : data.Numbers[number].Formulas) {
                auto& entry = data.Entries[formula.Slot];
                if (carriedIn ? entry.Before && !entry.InFilter : entry.InFormulas) data.Resolver.Need(formula.Slot);
            }
    }
    if (carriedIn) return data.Accounts[index].Total.Alt.GetSaldo();
    int64_t balance = 0;
    for (int number : numbers)
        if (data.Numbers[number].IsNamed) balance += data.Numbers[number].InFormulas.GetSaldo();
    return balance;
}

double GetFormelsaldo(const CTreeEntry& owner, const CString& account, bool carriedIn) {
    auto document = owner.GetDocument();
    auto konto = document ? document->FindByName<CKonto>(owner, account) : nullptr;
    return konto ? FromCents(Hauptbuch::Get(*document).GetFormelsaldo(*konto, carriedIn)) : 0;
}
