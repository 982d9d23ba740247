// An account of the chart of accounts, with its sub-accounts. Its balances come from the ledger (bookings/Hauptbuch.h).
#pragma once

#include "tree/EntryType.h"

class CBericht_Vorschau;
class COrdner_Regel;

class CKonto : public CTreeEntry {
public:
    static const EntryType Type;
    // Without a number, an account is named after the range of those below it.
    CString GetCaption() const override;
    CString GetToolTip() const override;
    int GetImage() const override;
    bool CanEdit() override { return true; }
    bool IsOffered() const override { return !ID.IsEmpty(); }
    void EnsureDefaults() override;
    void TakeFreeNumbers() override;
    void OnSelected() override;
    void OnChanged(const CTreeEntry& before) override;

    CString ID;  // the account number
    CString Externe_ID, Bezeichnung, Kommentar;
    bool In_Grafik_anzeigen = false, negativ = false;
    bool Schatzwert_erstellen = true, Wert_vom_Vorjahr_ubernehmen = false, Wert_des_letzten_Buchungsmonats = false;
    bool Einen_festen_Wert_verwenden = false, Trend = true;
    double Fester_Wert = 0;
    int Vergleichsmonat = 12, Vergleichszeitraum__Monate_ = 6;

    ChildList<CKonto> Konten;
    ChildList<COrdner_Regel> Ordner_Regel;
    ChildList<CBericht_Vorschau> Vorschauen;

    // The account's number, else the first or last one below it in the order of numbers, whatever order they stand in.
    CString GetErsteKontonummer() const { return FindKontonummer(false); }
    CString GetLetzteKontonummer() const { return FindKontonummer(true); }
    // What accounts are put in order by, as a text.
    CString GetSortStr() const;
    CString GetExterneIdOderId() const { return Externe_ID.empty() ? ID : Externe_ID; }
    // Whether the account has this number, or lies below the one that has it.
    bool IsGleichOderUntergeordnet(const CString& number) const;

    // How often bookings in the filter name the account.
    int GetBuchungsanzahl() const;

private:
    CString FindKontonummer(bool last) const;

    friend class Hauptbuch;
    int m_hauptbuchIndex = -1;  // the account's place in Hauptbuch::Data::Accounts
};

// Visits the accounts in the order that the tree shows, whether or not it has sorted them yet; each before those below
// it.
void ForEachInOrder(const ChildList<CKonto>& accounts, const std::function<void(CKonto&, int level)>& visit,
                    int level = 1);
