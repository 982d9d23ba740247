// A template: all that a recurring booking needs except its date. It posts nothing itself; templates/Musterbuchung.h
// makes bookings of it.
#pragma once

#include "bookings/CBuchung.h"

class CMuster : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }
    void CheckEntry() override;

    // The values of Belegnummer_vergeben; any other gives no number either.
    enum Nummernvergabe { KeineNummer, NaechsteNummer, LetzteNummer };

    CString Bezeichnung, Kommentar;
    CString Buchungstext;
    CString Belegnummer;  // only a note: it does not reach the booking
    bool Buchungstext_ubernehmen = false, Datum_ubernehmen = false, Belegnummer_ubernehmen = false;
    double Betrag_als_Zahl = 0;
    bool Betrag_aus_Kontosaldo_bestimmen = false;
    Kontoverweis Kontensaldo;
    bool negativ = false;
    bool Formel = false;
    CString SBetrag;
    std::array<Kontoverweis, 4> Konten;  // by Kontorolle
    std::array<double, 2> Split = {};    // percentages, by side
    bool ist_offener_Posten = false;
    int Belegnummer_vergeben = KeineNummer;
    bool folgende_Buchungen_sind_untergeordnete_Buchungen = false;
    std::vector<CBuchungsklassifizierung> Klassifizierungen;
    CString Kostenstelle;  // of old records
    int KostenstelleId = 0;
    ChildList<Cabhangige_Buchung> AbhaengigeBuchungen;
    ChildList<CMuster> Untermuster;

    CKonto* GetKonto(Kontorolle role) const { return Konten[role].Ref.Get(*this); }
    CKonto* GetKontensaldo() const { return Kontensaldo.Ref.Get(*this); }
    // What the formula gives now; 0 when it has no value. A booking made from the template works the formula out
    // itself.
    double GetFormelBetrag() const;
};
