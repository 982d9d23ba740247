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

// The present amounts of the formulas that read balances, in and below an entry. Balances follow the project's filter:
// while it goes by classes, or for a booking outside its date range, nobody has seen the amount that the booking is to
// keep, and there is none here.
using Saldenbetraege = std::unordered_map<const CBuchung*, double>;
Saldenbetraege GetSaldenbetraege(CTreeEntry& start);
// A booking that gets locked keeps its amount, as a plain number, and so do those that it adds up.
void HalteFest(CBuchung& booking, const Saldenbetraege& amounts);
// The same for a booking that gets locked alone and reads a sum above it, which the bookings beside it may still
// change.
void LoeseVonSumme(CBuchung& booking);

// Review and acceptance, with the present moment as their stamp. Locked bookings are marked too; those that nobody has
// filled in yet are left out.
struct CspBuchungUeberprueft : CSpider {};
struct CspBuchungAnnehmen : CSpider {
    std::optional<Saldenbetraege> Salden;  // from before the first booking was accepted
};
struct CspBuchungAnnehmenAufheben : CSpider {};

// All dates move into the current year, for a project that serves as an example.
struct CspDokuSetzeDatum : CSpider {};

// The latest date that bookings have of their own. A booking without a date answers 1 January 1999.
struct CspNeuestesDatum : CSpider {
    COleDateTime Datum = COleDateTime::Invalid();
};
// Whether any booking has this date or a later one.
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
// Counts the locked bookings and the fixed groups, which must stay where they are.
struct CspGesperrte : CSpider {
    static constexpr bool Evaluates = false;
    int Buchungen = 0, Gruppen = 0;
};
// Whether nobody has filled in the booking yet, like the last one that F2 began: nothing is lost with it.
bool IstUnausgefullt(const CBuchung& booking);
// The class that a value names, as the forms read it.
const CKlassifizierung* FindGenannteKlassifizierung(const CBuchung& booking, const CBuchungsklassifizierung& value);
// A value that names no class of its folder.
bool IstUnbekannt(const CBuchung& booking, const CBuchungsklassifizierung& value);

// Whether the entry lies in a fixed group or below one, where no booking comes or goes.
bool LiegtInFixierterGruppe(const CTreeEntry& entry);
// Why a booking or a group must stay where it is, with all below it: a line for the user, or nothing. The switch
// ENTSPERREN lifts it.
CString GetLoeschhindernis(CTreeEntry& entry);
inline bool IstLoeschbar(CTreeEntry& entry) { return GetLoeschhindernis(entry).empty(); }
