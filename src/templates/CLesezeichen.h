// A bookmark: it stands among the templates and leads to a booking group, an account, or both.
#pragma once

#include "accounts/Kontoverweis.h"
#include "groups/CBuchungsgruppe.h"

class CLesezeichen : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }
    int GetImage() const override;

    CString Bezeichnung;
    bool BuchungsgruppeAuswaehlen = false;
    EntryReference<CBuchungsgruppe> Buchungsgruppe;
    int BuchungsgruppeId = 0;  // only stored
    bool KontoAuswaehlen = false;
    Kontoverweis Konto;

    CBuchungsgruppe* GetBuchungsgruppe() const { return Buchungsgruppe.Get(*this); }
    CKonto* GetKonto() const { return Konto.Ref.Get(*this); }

    // Selects the group, then the account, as far as they are asked for and found. Not while a form refuses its input.
    void Anspringen() const;
};
