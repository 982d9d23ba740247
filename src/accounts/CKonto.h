// An account of the chart of accounts, with its sub-accounts. Its balances come from the ledger (bookings/Hauptbuch.h).
#pragma once

#include "tree/EntryType.h"

class CKonto : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;
    CString GetToolTip() const override;
    int GetImage() const override;
    bool CanEdit() override { return true; }
    bool IsOffered() const override { return !ID.IsEmpty(); }

    CString ID;  // the account number
    CString Externe_ID, Bezeichnung, Kommentar;
    bool In_Grafik_anzeigen = false, negativ = false;
    bool Schatzwert_erstellen = true, Wert_vom_Vorjahr_ubernehmen = false, Wert_des_letzten_Buchungsmonats = false;
    bool Einen_festen_Wert_verwenden = false, Trend = true;
    double Fester_Wert = 0;
    int Vergleichsmonat = 12, Vergleichszeitraum__Monate_ = 6;

    ChildList<CKonto> Konten;

private:
    friend class Hauptbuch;
    int m_hauptbuchIndex = -1;  // where the ledger keeps it
};
