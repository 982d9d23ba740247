// An element writes rows into the table of a report or of one of its texts: an evaluation, a sum, a comparison. A list
// of elements holds all three; only files bring a comparison.
#pragma once

#include <set>

#include "tree/EntryType.h"

class CB_Tabelle;
class CBericht;
class CKonto_Summe;
class CKontoauswertung;

// Texts write themselves into the report, elements their block of rows into the table.
struct CBericht_erstellen : CSpider {
    CBericht& Bericht;
    CB_Tabelle* Tabelle = nullptr;
    bool AltGelesen = false;                // a formula has read a balance carried in
    std::set<CString> FehlendeKonten = {};  // names in formulas that are no accounts
};

// Asks the elements of a sum, or one side of a comparison, for their rows and amounts.
struct CspKontoSumme : CSpider {
    CB_Tabelle& Tabelle;
    double Saldo = 0;  // debit less credit, in cents; what a factor gives is not rounded
};

class CBerichtelement : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override = 0;

    enum Spalte { SpalteKonto, SpalteBezeichnung, SpalteEuro, SpalteEuroSumme };
    // The tags under which older XML files hold the elements.
    static constexpr const char* OldTags = "Kontoauswertung, Konto_Summe";

    // Sends the request to the owner's children with a new table, which follows whatever else they add to the report.
    // Without elements there is no table.
    static void AddTabelle(CTreeEntry& owner, const ChildList<CBerichtelement>& elements, CBericht_erstellen& request);
    static CString CentsStr(double cents);

protected:
    // Says in the report what a walk has left out.
    static void AddLeftOut(CBericht& bericht, const CSpider& walk);
    // The first row of a block, and its last one with an empty one behind it.
    static void AddKopfzeile(CB_Tabelle& table, const CString& name);
    static void AddSummenzeile(CB_Tabelle& table, const CString& name, double cents);
};
