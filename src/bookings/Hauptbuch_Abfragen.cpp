// The figures and lists that are read from the ledger.
#include "bookings/Hauptbuch_Data.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "util/Dates.h"

inline void Hauptbuch::Data::MakeRows() {
    if (std::exchange(HasRows, true)) return;
    for (auto& entry : Entries) {
        if (!entry.Used) continue;
        ForEachLine(entry, [&](const Line& line, int index) {
            Accounts[line.Account].Rows.push_back({entry.Date, index});
        });
    }
    for (auto& account : Accounts) std::ranges::stable_sort(account.Rows, {}, &Account::Row::Date);
}

inline auto Hauptbuch::Data::GetSumBefore(Account& account, std::vector<Account::Row>::iterator end) -> const Summe& {
    if (account.Running.empty()) account.Running.emplace_back();
    for (auto row = account.Rows.begin() + std::ssize(account.Running) - 1; row < end; ++row) {
        Summe sum = account.Running.back();
        auto& line = Lines[row->Line];
        if (auto& entry = Entries[line.Slot]; entry.InFilter && entry.Complete) line.GetSide(sum) += line.Cents;
        account.Running.push_back(sum);
    }
    return account.Running[end - account.Rows.begin()];
}

// The posting of the booking's own account in that role; null where it has none.
inline auto Hauptbuch::Data::FindLine(const Entry& entry, Kontorolle role) const -> const Line* {
    for (int index = entry.FirstLine; index >= 0 && !Lines[index].Umbuchung; index = Lines[index].Next)
        if (Lines[index].Role == role) return &Lines[index];
    return nullptr;
}

template <class F>
int Hauptbuch::Data::CountUnreadable(const CKonto& konto, F isWanted) {
    const int account = Find(konto);
    if (account < 0) return 0;
    return static_cast<int>(std::ranges::count_if(Entries, [&](const Entry& entry) {
        if (!entry.Used || entry.Complete || !isWanted(entry)) return false;
        bool posts = false;
        ForEachLine(entry, [&](const Line& line, int) { posts |= IsAtOrBelow(line, account); });
        return posts;
    }));
}

// Puts the bookings into the order of journals, each of them once.
void Hauptbuch::Data::SortSlots(std::vector<int>& slots) const {
    std::vector<std::tuple<double, int, int>> keys;  // sort key, identity, slot
    keys.reserve(slots.size());
    for (int slot : slots) keys.emplace_back(Entries[slot].Buchung->GetSortKey(), Entries[slot].Buchung->GetId(), slot);
    std::ranges::sort(keys);
    std::ranges::transform(keys, slots.begin(), [](auto& key) { return std::get<2>(key); });
    slots.erase(std::unique(slots.begin(), slots.end()), slots.end());
}

template <class F>
std::vector<int> Hauptbuch::Data::FindInFilter(F isWanted, bool before) const {
    std::vector<int> slots;
    for (int slot = 0; slot < std::ssize(Entries); ++slot) {
        auto& entry = Entries[slot];
        const bool counts = before ? entry.Before && !entry.InFilter : entry.InFilter;
        if (entry.Used && counts && isWanted(entry)) slots.push_back(slot);
    }
    return slots;
}

template <class F>
auto Hauptbuch::Data::MakeJournal(std::vector<int> slots, F isListed) -> std::vector<JournalPosting> {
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

Hauptbuch::Salden Hauptbuch::GetSalden(const CKonto& account) const {
    int index = m_data->Find(account);
    return index < 0 ? Salden() : m_data->Accounts[index].Total;
}

Hauptbuch::Salden Hauptbuch::GetEigeneSalden(const CKonto& account) const {
    Salden below;
    for (auto& konto : account.Konten) {
        const auto salden = GetSalden(konto);
        below.Alt += salden.Alt, below.Bewegung += salden.Bewegung;
    }
    const auto all = GetSalden(account);
    return {all.Alt - below.Alt, all.Bewegung - below.Bewegung};
}

std::vector<Hauptbuch::Summe> Hauptbuch::GetSummen(const CKonto& account, const std::vector<COleDateTime>& bounds) {
    if (bounds.empty()) return {};
    // First the sums of all that lies before each bound: the ranges are the differences between them.
    std::vector<Summe> sums(bounds.size());
    if (const int index = m_data->Find(account); index >= 0) {
        m_data->MakeRows();
        for (auto& below : m_data->GetWithBelow(index)) {
            if (below.Rows.empty()) continue;
            auto row = below.Rows.begin();
            for (size_t bound = 0; bound < bounds.size(); ++bound) {
                row = below.FindRowFrom(row, bounds[bound].Linear() - COleDateTime::HalfSecond);
                sums[bound] += m_data->GetSumBefore(below, row);
            }
        }
    }
    for (size_t i = 0; i + 1 < sums.size(); ++i) sums[i] = sums[i + 1] - sums[i];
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
    for (auto& below : data.GetWithBelow(index)) balance += data.GetSumBefore(below, below.FindRow(nextDay)).GetSaldo();
    return balance;
}

int64_t Hauptbuch::GetEigenerSaldo(const CKonto& account, const COleDateTime& before) {
    const int index = m_data->Find(account);
    if (index < 0) return 0;
    m_data->MakeRows();
    Summe sum;
    for (auto& row : m_data->Accounts[index].Rows) {
        if (row.Date >= before.Linear()) break;
        auto& line = m_data->Lines[row.Line];
        if (auto& entry = m_data->Entries[line.Slot]; entry.HasDate && entry.Complete) line.GetSide(sum) += line.Cents;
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
    for (auto& row : m_data->Accounts[index].Rows) {
        auto& line = m_data->Lines[row.Line];
        auto& entry = m_data->Entries[line.Slot];
        if (!entry.Complete) continue;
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
    for (auto& below : data.GetWithBelow(first))
        for (auto& row : below.Rows) {
            if (until && row.Date >= until->Linear() + COleDateTime::HalfSecond) break;
            if (const int slot = data.Lines[row.Line].Slot; data.Entries[slot].InFilter) slots.push_back(slot);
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
        const Data::Entry *First = nullptr, *Last = nullptr;
    };
    std::vector<Found> accounts(data.Accounts.size());
    std::unordered_map<CString, Found> missing;  // by number
    std::vector<int> unreadable;
    for (auto& below : data.GetWithBelow(index)) {
        for (auto& row : below.Rows) {
            auto& line = data.Lines[row.Line];
            auto& entry = data.Entries[line.Slot];
            if (!entry.InFilter || line.Umbuchung || IsSplit(line.Role)) continue;
            const Kontorolle side = GetGegenseite(line.Role);
            const Data::Line* other = data.FindLine(entry, side);
            Found& found = other ? accounts[other->Account] : missing[entry.Buchung->GetKontonummer(side)];
            ++found.Record.Anzahl;
            if (!found.First || entry.Date < found.First->Date) found.First = &entry;
            if (!found.Last || entry.Date > found.Last->Date) found.Last = &entry;
            if (!entry.Complete)
                unreadable.push_back(line.Slot);
            else
                (side == Soll ? found.Record.Umsatz.Soll : found.Record.Umsatz.Haben) +=
                    other ? other->Cents : CBuchung::SplitCents(entry.Amount, entry.Buchung->Split[side], side);
        }
    }
    data.SortSlots(unreadable);
    Gegenkonten result{{}, static_cast<int>(unreadable.size())};
    auto add = [&](Found& found, const CString& number, const CKonto* konto) {
        if (!found.First) return;
        auto& record = result.Konten.emplace_back(std::move(found.Record));
        record.Nummer = number, record.Konto = const_cast<CKonto*>(konto);
        record.Erstes = found.First->Buchung->GetDatum(), record.Letztes = found.Last->Buchung->GetDatum();
    };
    for (size_t i = 0; i < accounts.size(); ++i) add(accounts[i], data.Accounts[i].Konto->ID, data.Accounts[i].Konto);
    for (auto& [number, found] : missing) add(found, number, nullptr);
    return result;
}

std::vector<Hauptbuch::OffenerPosten> Hauptbuch::GetOffenePosten(bool before) const {
    auto slots = m_data->FindInFilter([](const Data::Entry& entry) { return entry.Open && entry.HasDate; }, before);
    m_data->SortSlots(slots);
    std::vector<OffenerPosten> result;
    for (int slot : slots) result.push_back({m_data->Entries[slot].Buchung, m_data->Entries[slot].GetAmount()});
    return result;
}

std::pair<int64_t, int> Hauptbuch::AddUp(const std::vector<OffenerPosten>& items) {
    std::pair<int64_t, int> all;
    for (auto& [booking, amount] : items) all.first += amount.value_or(0), all.second += !amount;
    return all;
}

int Hauptbuch::CountUnlesbare(bool withAlt) const {
    return static_cast<int>(std::ranges::count_if(m_data->Entries, [&](const Data::Entry& entry) {
        return entry.Used && !entry.Complete && entry.FirstLine >= 0 && (entry.InFilter || (withAlt && entry.Before));
    }));
}
