// The ledger's data, for Hauptbuch.cpp and Hauptbuch_Abfragen.cpp alone: everybody else asks Hauptbuch.
#pragma once

#include <span>

#include "bookings/Formelaufloeser.h"
#include "bookings/Hauptbuch.h"

class CProjekt;

struct Hauptbuch::Data final : Formelaufloeser::Buch {
    // Accounts stand in the order of the tree: those below an account follow it, up to End.
    struct Account {
        const CKonto* Konto;
        int Parent, End = 0;
        Salden Total = {};
        int Count = 0;

        // What is posted to the account itself.
        struct Row {
            double Date;
            int Line;
        };
        std::vector<Row> Rows = {};       // by date
        std::vector<Summe> Running = {};  // sums of the rows in the filter before each row, as far as asked for

        // A booking with a formula that posts here. The numbers that put these bookings in order are copied, since the
        // bookings themselves lie far apart in memory.
        struct Formula {
            int ID, Identity, Slot;
            auto operator<=>(const Formula&) const = default;
        };
        std::vector<Formula> Formulas = {};

        std::vector<Row>::iterator FindRow(double date) { return std::ranges::lower_bound(Rows, date, {}, &Row::Date); }
        // Finds the same row, in few steps where it lies just behind the row to start from.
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

    // A posting. The postings of a booking are chained in their order, and so are the free lines.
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
        int Top = 0;  // slot of the topmost booking above it, or its own
        bool Used : 1 = true, Posted : 1 = false;
        bool InFilter : 1 = false, Before : 1 = false;
        bool HasDate : 1 = false, HasFormula : 1 = false, Complete : 1 = true;
        bool Open : 1 = false;  // an open item

        std::optional<int64_t> GetAmount() const { return Complete ? std::optional(Amount) : std::nullopt; }
    };

    explicit Data(CTreeDocument& document) : Document(document) {}

    CTreeDocument& Document;
    CProjekt* Project = nullptr;
    unsigned AccountStamp = 0;  // the name index's stamp when the accounts were read
    std::vector<Account> Accounts;
    bool HasRows = false;  // whether Account::Rows are filled, which is done when they are first needed
    std::vector<Entry> Entries;
    std::vector<int> FreeSlots;
    std::optional<std::pair<COleDateTime, COleDateTime>> Datumsbereich;  // known until a booking comes or goes
    std::vector<Line> Lines;
    int FirstFreeLine = -1;
    // Finds the slot of a booking or re-posting that was removed, of which only the address is known. Made when the
    // first entry is removed.
    std::optional<std::unordered_map<const CTreeEntry*, int>> SlotAt;

    bool Counting = true;  // off while bookings are entered for their amounts alone
    Formelaufloeser Resolver{*this};

    // Look-ups.
    int Find(const CKonto& account) const {
        auto index = static_cast<size_t>(account.m_hauptbuchIndex);
        return index < Accounts.size() && Accounts[index].Konto == &account ? account.m_hauptbuchIndex : -1;
    }

    int Find(const CBuchung& booking) const {
        auto slot = static_cast<size_t>(booking.m_hauptbuchSlot);
        bool known = slot < Entries.size() && Entries[slot].Used && Entries[slot].Buchung == &booking;
        return known ? booking.m_hauptbuchSlot : -1;
    }

    std::span<Account> GetWithBelow(int account) {
        return std::span(Accounts).subspan(account, Accounts[account].End - account);
    }

    // The next line is read first, since the function may chain this one elsewhere.
    template <class F>
    void ForEachLine(const Entry& entry, F visit) {
        for (int index = entry.FirstLine, next; index >= 0; index = next) {
            next = Lines[index].Next;
            visit(Lines[index], index);
        }
    }

    // Keeping the ledger up to date (Hauptbuch.cpp).
    void Build();
    void AddAccounts(const ChildList<CKonto>& list, int parent);
    void NoteAddresses(int slot);
    void Enter(CBuchung& booking);
    void AddLines(int slot);
    int NewLine(const Line& line);
    void EnterOnAccount(int index);
    void Leave(int slot);
    CBuchung::Summe Compute(int slot) override;
    void Post(int slot, const CBuchung::Summe& amount) override;
    void Unpost(int slot) override;
    void Count(const Entry& entry, int sign);
    void EnterAll(CTreeEntry& entry);
    void LeaveAll(CTreeEntry& start);
    static void AddTops(CTreeEntry& entry, std::vector<CBuchung*>& tops);
    bool Exchange(const std::vector<CTreeDocument::Change>& changes);
    void LeaveRemoved(const std::vector<const CTreeEntry*>& removed, std::vector<CBuchung*>& tops);

    // Reading the ledger (Hauptbuch_Abfragen.cpp).
    void MakeRows();
    const Summe& GetSumBefore(Account& account, std::vector<Account::Row>::iterator end);
    const Line* FindLine(const Entry& entry, Kontorolle role) const;
    template <class F>
    int CountUnreadable(const CKonto& konto, F isWanted);
    void SortSlots(std::vector<int>& slots) const;
    template <class F>
    std::vector<int> FindInFilter(F isWanted, bool before = false) const;
    bool IsAtOrBelow(const Line& line, int account) const {
        return line.Account >= account && line.Account < Accounts[account].End;
    }
    template <class F>
    std::vector<JournalPosting> MakeJournal(std::vector<int> slots, F isListed);
};
