// What is asked of bookings, or done to them, from above: each message goes through an entry and all bookings below it.
#pragma once

#include <optional>
#include <unordered_map>

#include "platform/COleDateTime.h"
#include "tree/Spider.h"
#include "tree/WeakEntry.h"

class CBuchung;
class CBuchungsklassifizierung;
class CKlassifizierung;

// What formulas that read balances give now, in and below an entry. Balances are those of the project's filter: while
// it goes by classes, or outside its date range, nobody has seen the amount that a booking is to keep, and it has none
// here.
using Saldenbetraege = std::unordered_map<const CBuchung*, double>;
Saldenbetraege GetSaldenbetraege(CTreeEntry& start);
// A booking that gets locked keeps its amount, as a plain number, and so do those that it adds up.
void HalteFest(CBuchung& booking, const Saldenbetraege& amounts);
// So does one that gets locked alone and reads a sum above it, which those beside it may still change.
void LoeseVonSumme(CBuchung& booking);

// Review and acceptance, with the present moment as their stamp. The edit lock does not hold them up, and what
// nobody has filled in yet is passed by.
struct CspBuchungUeberprueft : CSpider {};
struct CspBuchungAnnehmen : CSpider {
    std::optional<Saldenbetraege> Salden;  // from before the first booking was accepted
};
struct CspBuchungAnnehmenAufheben : CSpider {};

// All dates move into the current year, for a project that serves as an example.
struct CspDokuSetzeDatum : CSpider {};

// The latest date that bookings have of their own. One without a date answers 1 January 1999.
struct CspNeuestesDatum : CSpider {
    COleDateTime Datum = COleDateTime::Invalid();
};
// Whether any booking holds on this date or later.
struct CspNeuereBuchung : CSpider {
    COleDateTime Datum;
    bool Gefunden = false;
};
// The faulty bookings of a batch, inside and outside the filter.
struct CspBuchungenDesStapels : CSpider {
    int Buchungsstapel = 0;
    int Anzahl = 0;
    WeakEntry<> Erste;
};
// What must stay where it is.
struct CspGesperrte : CSpider {
    static constexpr bool Evaluates = false;
    int Buchungen = 0, Gruppen = 0;
};
// Nobody has filled it in yet, as when it is the last one that F2 began: there is nothing in it to lose.
bool IstUnausgefullt(const CBuchung& booking);
// The class that a value names, as the forms read it.
const CKlassifizierung* FindeKlassifizierung(const CBuchung& booking, const CBuchungsklassifizierung& value);
// A value that names no class of its folder.
bool IstUnbekannt(const CBuchung& booking, const CBuchungsklassifizierung& value);

// In such a group, or in one below it, no booking comes or goes.
bool LiegtInFixierterGruppe(const CTreeEntry& entry);
// Why a booking or a group must stay where it is, with all below it: a line for the user, or nothing. The switch
// ENTSPERREN lifts it.
CString GetLoeschhindernis(CTreeEntry& entry);
inline bool IstLoeschbar(CTreeEntry& entry) { return GetLoeschhindernis(entry).empty(); }
