// What the ledger holds. For its own two files alone: everybody else asks Hauptbuch.
#pragma once

#include "bookings/Formelaufloeser.h"
#include "bookings/Hauptbuch.h"

class CProjekt;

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

    // Finding one's way.
    int Find(const CKonto& account) const {
        auto index = static_cast<size_t>(account.m_hauptbuchIndex);
        return index < Accounts.size() && Accounts[index].Konto == &account ? account.m_hauptbuchIndex : -1;
    }

    int Find(const CBuchung& booking) const {
        auto slot = static_cast<size_t>(booking.m_hauptbuchSlot);
        bool known = slot < Entries.size() && Entries[slot].Used && Entries[slot].Buchung == &booking;
        return known ? booking.m_hauptbuchSlot : -1;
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

    // Keeping it up to date (Hauptbuch.cpp).
    void Build();
    std::pair<COleDateTime, COleDateTime> GetFormulaRange() const;
    void AddAccounts(const ChildList<CKonto>& list, int parent);
    bool IsUnderItsNumber(const CKonto& konto) const;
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

    // Reading it (Hauptbuch_Abfragen.cpp).
    void MakeRows();
    Summe GetSum(Number& number, const COleDateTime& from, const COleDateTime& to);
    Number::Sums GetSumsBefore(Number& number, std::vector<Number::Row>::iterator end);
    int64_t GetMovement(const Line& line) const;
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
