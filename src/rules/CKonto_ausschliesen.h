// A rule of a group: its bookings must not use an account.
#pragma once

#include "accounts/Kontoverweis.h"

struct CspCheckRegelBuchungsgruppe;

class CKonto_ausschliesen : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    Kontoverweis Konto;
    bool untergeordnete_Konten_ebenfalls_ausschliessen = true;

    CString GetKontoId() const { return Konto.GetKontonummer(*this); }

private:
    void CheckBuchung(CspCheckRegelBuchungsgruppe& check) const;
};
