// The root of a project: the client's master data, the counters, and the filter that decides which bookings count.
#pragma once

#include "accounts/COrdner_Konten.h"
#include "bookings/COrdner_Buchungen.h"
#include "classification/COrdner_Klassifizierung.h"

class CProjekt : public CTreeEntry {
public:
    CProjekt();
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }

    CString Bezeichnung = "Pesk";
    bool Datumsbereich = false;
    COleDateTime min__Datum, max__Datum;
    CString Name_kurz, Name_lang, erweiterter_Mandantenname, PLZ, Ort, Strase, Art_des_Unternehmens;
    CString Nummer, Finanzamtbezeichnung, Steuernummer, Umsatzsteuer_ID_Land, Umsatzsteuer_ID_Nummer;
    CString Wahrung, Programmversion, Kommentar;
    int nachste_Belegnummer = 1;  // the last one handed out
    int Buchungs_ID = 0, Buchungsstapel_ID = 0;
    CString Beleg_Unterverzeichnis;
    bool Filtern_nach_Kostenstelle = false;
    int Kostenstelle_ID = 0;
    CString Kostenstelle;
    int Reservewert = 0;

    ChildList<COrdner_Buchungen> Ordner_Buchungen;
    ChildList<COrdner_Konten> Ordner_Konten;
    ChildList<COrdner_Klassifizierung> Ordner_Klassifizierung;

    // The filter: in the period, before it, or not at all.
    bool IsInDatumsbereich(const COleDateTime& date) const;
    // Also one day behind the range.
    bool CheckEingabedatum(const COleDateTime& date) const;
    bool IsBuchungImFilter(const CBuchung& booking);
    bool IsBuchungVorDatumsbereich(const CBuchung& booking);
    // Applies it to every booking in one walk; does nothing when nothing that it depends on has changed.
    void UpdateFilter();
};
