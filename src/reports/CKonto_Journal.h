// A report that lists bookings by date: those of one account with all below it, or of the whole project.
#pragma once

#include "accounts/Kontoverweis.h"
#include "output/CBericht_Vorschau.h"

class CKonto_Journal : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;
    void EnsureDefaults() override;

    CString Bezeichnung;
    bool nur_fur_Konto = false;
    // These four count only with nur_fur_Konto, and Negativ only without debit and credit.
    Kontoverweis Konto;
    bool Anfangs__Endbestand_anzeigen = false, Soll_und_Haben_nicht_anzeigen = false, Negativ = false;
    // A column for each classification folder.
    bool Kostenstelle_ausgeben = false;
    int maximale_Zeichenanzahl_Kostenstelle = 10;
    bool Status_ausgeben = false;
    ChildList<CBericht_Vorschau> Vorschauen;

    CKonto* GetKonto() const { return Konto.Ref.Get(*this); }
    // The account's caption, else the text.
    CString GetKontoText() const;

    // CKonto_Journal_Bericht.cpp
    void BuildBericht(CBericht& bericht) const;
};
