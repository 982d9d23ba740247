// An account as bookings, re-postings and rules name it.
#pragma once

#include "accounts/CKonto.h"
#include "tree/EntryReference.h"

struct Kontoverweis {
    EntryReference<CKonto> Ref;
    int Id = 0;  // identity, as a rule or template set it; nothing finds an account by it

    // Refers to this very account, though another one may answer to its title.
    void Link(CKonto& konto) { Ref.Link(konto, konto.GetTitle().Trimmed()), Id = konto.GetId(); }
    // The number of the account that the text names, else the text's first word.
    CString GetKontonummer(const CTreeEntry& owner) const;
    bool IstLeer() const { return Ref.GetText().Trimmed().empty(); }
    // Where both texts name an account, the accounts are compared, else the texts.
    bool IsGleich(const CTreeEntry& owner, const Kontoverweis& other) const;
    // Whether "konto" is the account that is named, or lies below it.
    bool Umfasst(const CTreeEntry& owner, const CKonto& konto) const;
};

// The formula with the new names of its accounts.
CString GetUmbenannteFormel(const CTreeEntry& owner, const CString& formula, const CspUmbenannt& renamed);
// The accounts that a formula names follow a rename, also in a locked owner.
void BenenneFormelkontenUm(CTreeEntry& owner, CString& formula, const CspUmbenannt& renamed);
