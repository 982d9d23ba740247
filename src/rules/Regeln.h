// How a booking reaches its rules. A rule never searches for bookings: the booking sends messages up from itself and
// from its accounts, and every group and account on the way passes one down into its rule folders.
#pragma once

#include "bookings/CBuchung.h"

class Progress;

// Rules complete the booking. The sender has checked the booking's lock.
struct Regelanwendung {
    CBuchung* Buchung = nullptr;
};

// Rules compare the booking with what they demand.
struct Regelpruefung {
    const CBuchung* Buchung = nullptr;
    CString Text;  // a line for each rule that is broken
    bool Ok = true;

    void Beanstande(const CString& line) { Text += line + "\n", Ok = false; }
};

// The rules of groups.
struct CttRegelanwendenBuchungsgruppe : CToTop, Regelanwendung {};
struct CspRegelBuchungsgruppeAnwenden : CSpider, Regelanwendung {};
struct CttCheckRegelBuchungsgruppe : CToTop, Regelpruefung {};
struct CspCheckRegelBuchungsgruppe : CSpider, Regelpruefung {};

// What the rules of accounts make of a booking. The booking is written once all rules were asked, so that rules which
// overrule one another leave a booking alone that already is as they want it.
class Ergaenzung {
public:
    explicit Ergaenzung(CBuchung& booking) : Split(booking.Split), m_booking(booking) {}

    // Neither the booking nor an earlier rule names an account for this role.
    bool IsEmpty(Kontorolle role) const { return GetRef(role).GetText().empty(); }
    CKonto* GetKonto(Kontorolle role) const { return GetRef(role).Get(m_booking); }
    // Sets the account of a role that is empty.
    void SetKonto(Kontorolle role, const CString& text);
    std::array<double, 2> Split;  // percentages, by side
    // The booking gets copies of these patterns, unless it has or gets others.
    void Offer(const ChildList<Cabhangige_Buchung>& patterns);

    void Write();

private:
    const EntryReference<CKonto>& GetRef(Kontorolle role) const {
        return m_konten[role] ? *m_konten[role] : m_booking.Konten[role].Ref;
    }

    CBuchung& m_booking;
    std::array<std::optional<EntryReference<CKonto>>, 4> m_konten;  // by role, where a rule has filled it
    const ChildList<Cabhangige_Buchung>* m_patterns = nullptr;
};

// The rules of accounts, by the role that the account has in the booking.
template <Kontorolle Role>
struct CttRegelanwenden : CToTop {
    Ergaenzung& Buchung;
};
template <Kontorolle Role>
struct CspRegelanwenden : CSpider {
    Ergaenzung& Buchung;
};
using CttRegelanwendenSoll = CttRegelanwenden<Soll>;
using CttRegelanwendenHaben = CttRegelanwenden<Haben>;
using CttRegelanwendenSollSplit = CttRegelanwenden<SollSplit>;
using CttRegelanwendenHabenSplit = CttRegelanwenden<HabenSplit>;
using CspRegelanwendenSoll = CspRegelanwenden<Soll>;
using CspRegelanwendenHaben = CspRegelanwenden<Haben>;
using CspRegelanwendenSollSplit = CspRegelanwenden<SollSplit>;
using CspRegelanwendenHabenSplit = CspRegelanwenden<HabenSplit>;

template <Kontorolle Side>
struct CttCheckRegelSplit : CToTop, Regelpruefung {};
template <Kontorolle Side>
struct CspCheckRegelSplit : CSpider, Regelpruefung {};
using CttCheckRegelSplitSoll = CttCheckRegelSplit<Soll>;
using CttCheckRegelSplitHaben = CttCheckRegelSplit<Haben>;
using CspCheckRegelSplitSoll = CspCheckRegelSplit<Soll>;
using CspCheckRegelSplitHaben = CspCheckRegelSplit<Haben>;

// Every booking that this message reaches applies its rules.
struct CRegelAnwenden : CSpider {
    Progress& Fortschritt;
};
// "Apply rules" to the bookings in and below an entry of a project. When the user cancels, the bookings that are done
// stay so.
void WendeRegelnAn(CTreeEntry& start);
