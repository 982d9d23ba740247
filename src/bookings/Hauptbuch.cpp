#include "bookings/Hauptbuch.h"

#include "project/CProjekt.h"
#include "util/Guards.h"
#include "util/Numbers.h"

namespace {

// More evaluations than these in one pass mean that formulas lead back to each other in too many ways.
constexpr int MaxEvaluations = 200000;

thread_local Hauptbuch* g_building = nullptr;
thread_local CTreeDocument* g_buildingFor = nullptr;

}  // namespace

struct Hauptbuch::Data {
    // Accounts in the order of the tree: what lies below one follows it, up to End.
    struct Account {
        const CKonto* Konto;
        int Parent, End, Number;
        Salden Total;
        int Count = 0;
    };
    struct Item {
        int Booking, Account, Number;
        int64_t Cents;
        Kontorolle Role;
    };
    enum State : uint8_t { Free, Posted, Pending, Evaluating };
    struct Booking {
        CBuchung* Buchung = nullptr;
        State What = Free;
        bool InPeriod = false, Before = false;  // its own flags
        bool InRange = false;                   // it and every booking above it are in the filter, and it has a date
        bool ReadsBalances = false;
        double Date = 0;
        int8_t Items = 0;
        std::array<Item, 4> Postings;
    };
    // The postings on one account number by date, with running sums.
    struct Number {
        struct Row {
            double Date;
            int Booking;
            Summe Sum;
        };
        std::vector<Row> Rows;
        std::vector<Summe> Running;  // before each row, and after the last
        bool Summed = false;
    };

    Data(Hauptbuch& owner, CTreeDocument& document) : Owner(owner), Document(document) {}

    Hauptbuch& Owner;
    CTreeDocument& Document;
    std::vector<Account> Accounts;
    std::unordered_map<const CKonto*, int> AccountOf;
    std::unordered_map<CString, int> NumberOf;
    std::vector<Number> Numbers;
    bool NumbersBuilt = false;
    std::vector<Booking> Bookings;
    std::vector<int> FreeSlots;
    std::unordered_map<const CTreeEntry*, int> SlotOf;  // made when a booking is removed for the first time
    std::vector<int> BalanceReaders;

    // Formulas that wait for their amount; those under evaluation, outermost first; and what was posted inside a loop.
    std::vector<int> Waiting, Stack, Temporary;
    size_t Cut = SIZE_MAX;
    int Evaluations = 0;

    int GetNumber(const CString& number) {
        if (number.empty()) return -1;
        auto [found, isNew] = NumberOf.try_emplace(number, static_cast<int>(Numbers.size()));
        if (isNew) Numbers.emplace_back();
        return found->second;
    }

    void AddAccounts(const ChildList<CKonto>& list, int parent) {
        for (auto& konto : list) {
            int index = static_cast<int>(Accounts.size());
            Accounts.push_back({&konto, parent, 0, GetNumber(konto.ID), {}});
            AccountOf.emplace(&konto, index);
            AddAccounts(konto.Konten, index);
            Accounts[index].End = static_cast<int>(Accounts.size());
        }
    }

    // The top part of a booking that may be changed on its own: what it takes from above or gives to it stays inside.
    static CBuchung& GetTop(CBuchung& booking) {
        auto top = &booking;
        while (auto above = top->FindParent<CBuchung>()) top = above;
        return *top;
    }

    void Enter(CBuchung& booking) {
        int slot;
        if (FreeSlots.empty()) {
            slot = static_cast<int>(Bookings.size());
            Bookings.emplace_back();
        } else {
            slot = FreeSlots.back();
            FreeSlots.pop_back();
            Bookings[slot] = {};
        }
        booking.m_hauptbuchSlot = slot;
        if (!SlotOf.empty()) SlotOf[&booking] = slot;

        auto& entry = Bookings[slot];
        entry.Buchung = &booking;
        entry.InPeriod = booking.IstImFilter;
        entry.Before = booking.IstVorDatumsbereich;
        COleDateTime date = booking.GetDatum();
        entry.Date = date.Linear();
        entry.InRange = booking.IstImFilter && date.IsValid();
        for (auto above = booking.FindParent<CBuchung>(); above && entry.InRange; above = above->FindParent<CBuchung>())
            entry.InRange = above->IstImFilter;

        for (Kontorolle role : Kontorollen) {
            if (role >= SollSplit && !booking.HasSplit(role)) continue;
            if (booking.Konten[role].Ref.GetText().empty()) continue;
            auto konto = booking.GetKonto(role);
            int account = -1, number;
            if (auto found = konto ? AccountOf.find(konto) : AccountOf.end(); found != AccountOf.end()) {
                account = found->second;
                number = Accounts[account].Number;
            } else {
                number = GetNumber(booking.GetKontonummer(role));
            }
            entry.Postings[entry.Items++] = {slot, account, number, 0, role};
        }
        if (booking.Formel && !booking.SBetrag.empty()) {
            entry.What = Pending;
            Waiting.push_back(slot);
            entry.ReadsBalances = booking.SBetrag.Contains("{");
            if (entry.ReadsBalances) BalanceReaders.push_back(slot);
        } else {
            Post(slot, ToCents(booking.Betrag_als_Zahl));
        }
    }

    void Post(int slot, int64_t amount) {
        auto& entry = Bookings[slot];
        entry.What = Posted;
        for (int i = 0; i < entry.Items; ++i) {
            auto& item = entry.Postings[i];
            item.Cents = CBuchung::SplitCents(amount, entry.Buchung->Split[item.Role % 2], item.Role);
            Count(entry, item, 1);
        }
    }

    void Unpost(int slot) {
        auto& entry = Bookings[slot];
        if (entry.What == Posted)
            for (int i = 0; i < entry.Items; ++i) Count(entry, entry.Postings[i], -1);
        entry.What = Pending;
    }

    void Count(const Booking& entry, const Item& item, int sign) {
        auto add = [&](Summe& sum) { (IsSollseite(item.Role) ? sum.Soll : sum.Haben) += sign * item.Cents; };
        if (item.Account >= 0 && (entry.InPeriod || entry.Before)) {
            if (entry.InPeriod) Accounts[item.Account].Count += sign;
            for (int account = item.Account; account >= 0; account = Accounts[account].Parent)
                add(entry.InPeriod ? Accounts[account].Total.Bewegung : Accounts[account].Total.Alt);
        }
        if (!NumbersBuilt || !entry.InRange || item.Number < 0) return;
        auto& number = Numbers[item.Number];
        auto at = std::lower_bound(number.Rows.begin(), number.Rows.end(), entry.Date,
                                   [](const Number::Row& row, double date) { return row.Date < date; });
        if (sign > 0) {
            Number::Row row{entry.Date, item.Booking, {}};
            add(row.Sum);
            number.Rows.insert(at, row);
        } else {
            // Any row of this booking with this amount is as good as another.
            Summe sum;
            sign = 1;
            add(sum);
            while (at->Booking != item.Booking || !(at->Sum == sum)) ++at;
            number.Rows.erase(at);
        }
        number.Summed = false;
    }

    void BuildNumbers() {
        if (NumbersBuilt) return;
        for (auto& entry : Bookings) {
            if (entry.What != Posted || !entry.InRange) continue;
            for (int i = 0; i < entry.Items; ++i) {
                auto& item = entry.Postings[i];
                if (item.Number < 0) continue;
                auto& row = Numbers[item.Number].Rows.emplace_back(Number::Row{entry.Date, item.Booking, {}});
                (IsSollseite(item.Role) ? row.Sum.Soll : row.Sum.Haben) = item.Cents;
            }
        }
        for (auto& number : Numbers)
            std::sort(number.Rows.begin(), number.Rows.end(), [](auto& a, auto& b) { return a.Date < b.Date; });
        NumbersBuilt = true;
    }

    Summe GetSum(Number& number, const COleDateTime& from, const COleDateTime& to) {
        if (!number.Summed) {
            number.Running.assign(1, {});
            number.Running.reserve(number.Rows.size() + 1);
            for (auto& row : number.Rows) {
                auto sum = number.Running.back();
                sum.Soll += row.Sum.Soll, sum.Haben += row.Sum.Haben;
                number.Running.push_back(sum);
            }
            number.Summed = true;
        }
        auto before = [&](double date) {  // rows earlier than this, half a second being the same
            auto at = std::lower_bound(number.Rows.begin(), number.Rows.end(), date,
                                       [](const Number::Row& row, double d) { return row.Date < d; });
            return number.Running[static_cast<size_t>(at - number.Rows.begin())];
        };
        auto first = before(std::nextafter(from.Linear() - COleDateTime::HalfSecond, 1e300));
        auto last = before(to.Linear() + COleDateTime::HalfSecond);
        return {last.Soll - first.Soll, last.Haben - first.Haben};
    }

    // Formulas read balances that other formulas add to: those are evaluated first. One that leads back to itself
    // counts as nothing at its second entry, and what was found inside such a loop is not kept.
    void Evaluate(int slot) {
        if (Bookings[slot].What == Evaluating) {
            auto at = std::find(Stack.begin(), Stack.end(), slot);
            Cut = std::min(Cut, static_cast<size_t>(at - Stack.begin()));
            return;
        }
        if (Bookings[slot].What != Pending || ++Evaluations > MaxEvaluations) return;
        size_t outerCut = std::exchange(Cut, SIZE_MAX);
        size_t firstTemporary = Temporary.size();
        Bookings[slot].What = Evaluating;
        Stack.push_back(slot);
        auto amount = Bookings[slot].Buchung->TryGetBetrag();
        Stack.pop_back();
        size_t depth = Stack.size();
        if (Cut >= depth) {
            for (size_t i = firstTemporary; i < Temporary.size(); ++i) Unpost(Temporary[i]);
            Temporary.resize(firstTemporary);
            Cut = SIZE_MAX;
        } else {
            Temporary.push_back(slot);
        }
        Cut = std::min(Cut, outerCut);
        Post(slot, amount ? ToCents(*amount) : 0);
    }

    void EvaluateAll() {
        for (size_t i = 0; i < Waiting.size(); ++i) Evaluate(Waiting[i]);
        Waiting.clear();
    }

    // Before an answer is given while formulas are being evaluated: those that post on these accounts.
    void EvaluateOn(int firstAccount, int endAccount) {
        for (size_t w = 0; w < Waiting.size(); ++w) {
            auto& entry = Bookings[Waiting[w]];
            if (entry.What != Pending && entry.What != Evaluating) continue;
            bool concerned = false;
            for (int i = 0; i < entry.Items; ++i)
                concerned |= entry.Postings[i].Account >= firstAccount && entry.Postings[i].Account < endAccount;
            if (concerned) Evaluate(Waiting[w]);
        }
    }

    void Leave(int slot) {
        Unpost(slot);
        Bookings[slot].What = Free;
        if (Bookings[slot].ReadsBalances) std::erase(BalanceReaders, slot);
        FreeSlots.push_back(slot);
    }

    struct Collect : CspBuchungssatz {
        explicit Collect(Data& data) : Target(data) {}
        Data& Target;
        void Add(CBuchung& booking) override { Target.Enter(booking); }
    };

    // Runs with the ledger known to formulas that ask for it.
    template <class F>
    void Work(F work) {
        ScopedValue building(g_building, &Owner);
        ScopedValue document(g_buildingFor, &Document);
        Evaluations = 0;
        work();
        EvaluateAll();
    }
};

Hauptbuch& Hauptbuch::Get(CTreeDocument& document) {
    return g_buildingFor == &document ? *g_building : document.Computed<Hauptbuch>();
}

Hauptbuch::Hauptbuch(CTreeDocument& document) : m_data(std::make_unique<Data>(*this, document)) {
    auto& project = document.GetRoot<CProjekt>();
    for (auto& folder : project.Ordner_Konten) m_data->AddAccounts(folder.Konten, -1);
    m_data->Work([&] {
        Data::Collect collect(*m_data);
        for (auto& folder : project.Ordner_Buchungen) folder.Spider<CspBuchungssatz>(collect);
    });
}

Hauptbuch::~Hauptbuch() = default;

bool Hauptbuch::Update(CTreeDocument& document, uint64_t count) {
    auto changes = document.GetChangesSince(count);
    if (!changes) return false;
    // What was removed is found by its address, before anything new can stand there.
    std::vector<CBuchung*> tops;
    auto& data = *m_data;
    for (auto& change : *changes) {
        if (change.What == CTreeDocument::Change::Removed) {
            if (data.SlotOf.empty())
                for (size_t slot = 0; slot < data.Bookings.size(); ++slot)
                    if (data.Bookings[slot].What != Data::Free) data.SlotOf.emplace(data.Bookings[slot].Buchung, slot);
            if (auto found = data.SlotOf.find(change.Address); found != data.SlotOf.end()) {
                data.Leave(found->second);
                data.SlotOf.erase(found);
            } else if (data.AccountOf.contains(static_cast<const CKonto*>(change.Address))) {
                return false;
            }
            continue;
        }
        auto entry = change.Entry.get();
        if (!entry) continue;
        auto booking = entry->As<CBuchung>();
        if (!booking) booking = entry->FindParent<CBuchung>();
        if (booking)
            tops.push_back(&Data::GetTop(*booking));
        else if (entry->IsA<CKonto>() || entry->IsA<CBuchungsgruppe>() || entry->IsA<COrdner_Konten>() ||
                 entry->IsA<COrdner_Buchungen>())
            return false;
    }
    if (tops.empty() && changes->empty()) return true;

    std::sort(tops.begin(), tops.end());
    tops.erase(std::unique(tops.begin(), tops.end()), tops.end());
    data.Work([&] {
        for (int slot : data.BalanceReaders) {
            data.Unpost(slot);
            data.Waiting.push_back(slot);
        }
        for (auto top : tops) {
            auto leave = [&](CTreeEntry& entry) {
                auto booking = entry.As<CBuchung>();
                if (!booking) return;
                size_t slot = static_cast<size_t>(booking->m_hauptbuchSlot);
                if (slot < data.Bookings.size() && data.Bookings[slot].What != Data::Free &&
                    data.Bookings[slot].Buchung == booking)
                    data.Leave(booking->m_hauptbuchSlot);
            };
            leave(*top);
            ForEachTreeEntry(*top, leave);
            for (auto parent = top->GetParent(); parent; parent = parent->GetParent())
                if (!parent->IsEvaluated()) return;
            Data::Collect collect(data);
            top->Spider<CspBuchungssatz>(collect);
        }
    });
    return true;
}

Hauptbuch::Salden Hauptbuch::GetSalden(const CKonto& account) {
    auto found = m_data->AccountOf.find(&account);
    if (found == m_data->AccountOf.end()) return {};
    m_data->EvaluateOn(found->second, m_data->Accounts[found->second].End);
    return m_data->Accounts[found->second].Total;
}

Hauptbuch::Summe Hauptbuch::GetSumme(const CKonto& account, const COleDateTime& from, const COleDateTime& to) {
    Summe result;
    auto found = m_data->AccountOf.find(&account);
    if (found == m_data->AccountOf.end() || !from.IsValid() || !to.IsValid()) return result;
    int begin = found->second, end = m_data->Accounts[begin].End;
    m_data->EvaluateOn(begin, end);
    m_data->BuildNumbers();
    std::vector<int> numbers;
    for (int i = begin; i < end; ++i)
        if (int number = m_data->Accounts[i].Number; number >= 0) numbers.push_back(number);
    std::sort(numbers.begin(), numbers.end());
    numbers.erase(std::unique(numbers.begin(), numbers.end()), numbers.end());
    for (int number : numbers) {
        auto sum = m_data->GetSum(m_data->Numbers[number], from, to);
        result.Soll += sum.Soll, result.Haben += sum.Haben;
    }
    return result;
}

int Hauptbuch::GetBuchungsanzahl(const CKonto& account) {
    auto found = m_data->AccountOf.find(&account);
    return found == m_data->AccountOf.end() ? 0 : m_data->Accounts[found->second].Count;
}

std::vector<Hauptbuch::Posting> Hauptbuch::GetPostings(const CKonto& account) {
    std::vector<Posting> result;
    auto found = m_data->AccountOf.find(&account);
    if (found == m_data->AccountOf.end()) return result;
    for (auto& entry : m_data->Bookings)
        if (entry.What == Data::Posted)
            for (int i = 0; i < entry.Items; ++i)
                if (entry.Postings[i].Account == found->second)
                    result.push_back(
                        {entry.Buchung, entry.Buchung->GetDatum(), entry.Postings[i].Cents, entry.Postings[i].Role});
    std::stable_sort(result.begin(), result.end(), [](auto& a, auto& b) { return a.Datum < b.Datum; });
    return result;
}
