// An account in a report: its movement in what the project is filtered by, on request account by account below it.
#pragma once

#include "accounts/Kontoverweis.h"
#include "reports/CBerichtelement.h"

class CKontoauswertung : public CBerichtelement {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Konto.Ref.GetText(); }
    void OnSelected() override;

    Kontoverweis Konto;
    // In a sum, an evaluation that is not shown has no rows, but counts all the same. Elsewhere only the accounts below
    // the evaluated one have no rows.
    bool nicht_ausgeben = false;
    bool negativ = false;
    bool untergeordnete_Konten_ausgeben = false;
    bool Konten_ohne_Buchung_ausgeben = true, Konten_mit_Saldo_Null_ausgeben = true;
    bool keine_Summenkonten = false;  // every level has its rows, each account with its own bookings alone
    bool Faktor_verwenden = false;
    double Faktor = 1;

    // Null when the text names none.
    CKonto* GetKonto() const { return Konto.Ref.Get(*this); }

private:
    void AddBlock(CBericht_erstellen& request) const;
    void AddToSumme(CspKontoSumme& sum) const;
    // The row of an account that is listed, unless the options leave it out.
    void AddKontozeile(CB_Tabelle& table, const CKonto& konto, bool weighted) const;
    // In cents, with the accounts below.
    double GetSaldo(const CKonto& konto) const;
    double Turn(int64_t cents) const { return static_cast<double>(negativ ? -cents : cents); }
    double Weigh(double cents) const;
    // "1,5*"
    CString GetFaktorText(int decimals) const;
};
