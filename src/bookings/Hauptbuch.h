// The ledger: every figure that is computed from all bookings comes from here. Built in a single pass, then kept up to
// date booking by booking (Hauptbuch.cpp); the figures are read in Hauptbuch_Abfragen.cpp.
//
// The ledger is made of postings: one for each account that a booking names, and one for each account of its
// re-postings. All have the date and the flags of their booking, so that a re-posting counts exactly where its booking
// does. A booking counts by its own date and classes, wherever it lies in the tree: in the period, before it, or not at
// all.
#pragma once

#include "bookings/CBuchung.h"
#include "tree/CTreeDocument.h"

// Collects the bookings that count.
struct CspBuchungssatz : CSpider {
    virtual ~CspBuchungssatz() = default;
    virtual void Add(CBuchung& booking) = 0;
};

class Hauptbuch {
public:
    // The ledger of a project, brought up to date. Formulas may ask for it while it is being built: then they see what
    // is known so far.
    static Hauptbuch& Get(CTreeDocument& document);

    explicit Hauptbuch(CTreeDocument& document);
    ~Hauptbuch();
    // Brings the ledger up to date after changes, if need be by building it anew. Always answers true.
    bool Update(CTreeDocument& document, uint64_t count);

    // In whole cents.
    struct Summe {
        int64_t Soll = 0, Haben = 0;
        int64_t GetSaldo() const { return Soll - Haben; }
        Summe operator-(const Summe& other) const { return {Soll - other.Soll, Haben - other.Haben}; }
        void operator+=(const Summe& other) { Soll += other.Soll, Haben += other.Haben; }
        bool operator==(const Summe&) const = default;
    };
    struct Salden {
        Summe Alt, Bewegung;
        int64_t GetNeu() const { return Alt.GetSaldo() + Bewegung.GetSaldo(); }
        bool operator==(const Salden&) const = default;
    };
    // The account with everything below it.
    Salden GetSalden(const CKonto& account) const;
    // The account's movement, with everything below it, in successive ranges: from each of these moments, which ascend,
    // until just before the next.
    std::vector<Summe> GetSummen(const CKonto& account, const std::vector<COleDateTime>& bounds);
    // The new balance of GetSalden without the bookings in the filter that come after that day.
    int64_t GetSaldoAm(const CKonto& account, const COleDateTime& day);
    // GetSalden without the accounts below.
    Salden GetEigeneSalden(const CKonto& account) const;

    // What the account itself was charged with before that moment, in the filter or not. Bookings without a date are
    // left out.
    int64_t GetEigenerSaldo(const CKonto& account, const COleDateTime& before);

    // The first and the last date of the bookings in the filter; null without any.
    std::pair<COleDateTime, COleDateTime> GetDatumsbereich() const;

    // How often bookings in the filter, and their re-postings, name the account itself.
    int GetBuchungsanzahl(const CKonto& account) const;

    // What the account itself was charged with, in the filter or not: by day and booking, and a booking's own postings
    // before those of its re-postings. The pointers are valid until the next change.
    struct Posting {
        const CBuchung* Buchung;
        const CUmbuchung__prozentual_* Umbuchung;  // its source; null when that is the booking itself
        COleDateTime Datum;
        int64_t Cents;
        Kontorolle Rolle;
        const CKonto* Gegenkonto;  // the main account on the other side of its source, if there is one
    };
    std::vector<Posting> GetPostings(const CKonto& account);

    // What makes up the movement in GetSalden: the postings at and below the account whose booking is in the filter,
    // booking by booking in the order of GetSortKey. Postings of a booking whose amount can't be read are there, too.
    struct JournalPosting {
        const CBuchung* Buchung;
        const CUmbuchung__prozentual_* Umbuchung;
        Kontorolle Rolle;
        int64_t Cents;                  // 0 without an amount
        std::optional<int64_t> Betrag;  // the booking's gross amount
    };
    std::vector<JournalPosting> GetJournal(const CKonto& account, std::optional<COleDateTime> until = {});
    // The same of all accounts.
    std::vector<JournalPosting> GetJournal() const;
    // How many bookings the account's old balance leaves out because their amount can't be read.
    int CountUnlesbareAlt(const CKonto& account) const;
    // The same for the account's movement.
    int CountUnlesbareBewegung(const CKonto& account) const;

    // The accounts that the bookings in the filter set against an account and those below it: main account against main
    // account, without split parts and re-postings.
    struct CAbhaengigesKonto {
        CString Nummer;
        CKonto* Konto = nullptr;  // null: there is none with the number that the bookings name, or they name none
        int Anzahl = 0;
        Summe Umsatz;  // on the sides of this account
        COleDateTime Erstes, Letztes;
    };
    struct Gegenkonten {
        std::vector<CAbhaengigesKonto> Konten;  // in the order of the tree, then numbers without an account
        int Unlesbare = 0;                      // bookings that are counted, but have no amount
    };
    Gegenkonten GetGegenkonten(const CKonto& account);

    // The bookings that are marked as open items, in the order of GetSortKey: those in the filter, or those that lie
    // before its date range.
    struct OffenerPosten {
        CBuchung* Buchung;              // valid until the next change
        std::optional<int64_t> Betrag;  // none where it can't be read
    };
    std::vector<OffenerPosten> GetOffenePosten(bool before = false) const;
    // The sum in cents, and how many amounts can't be read.
    static std::pair<int64_t, int> AddUp(const std::vector<OffenerPosten>& items);

    // How many bookings the movements of all accounts leave out because their amount can't be read; on request with
    // those that the old balances leave out.
    int CountUnlesbare(bool withAlt) const;

    // The amount of a booking with a formula, evaluated once for every change. Nothing for copies outside the tree, and
    // for a booking that is just being changed.
    std::optional<CBuchung::Summe> GetBetrag(const CBuchung& booking);
    // Whether that formula reads balances of accounts, so that the amount changes with them.
    bool LiestSalden(const CBuchung& booking);
    // What "{account}" and "{O,account}" mean in a formula: the account's movement in the project's date range, and
    // the balance carried into it. The booking that has the formula does not count itself.
    int64_t GetFormelsaldo(const CKonto& account, bool carriedIn, const CBuchung* owner);

private:
    struct Data;
    std::unique_ptr<Data> m_data;
};

// The same for the account that the text names in a formula of this entry; 0 when there is none.
double GetFormelsaldo(const CTreeEntry& owner, const CString& account, bool carriedIn);
