// "If used as a debit account" and its twin for the credit side: what a booking on the account gets where it leaves
// the other account, its splits or its re-postings empty.
#pragma once

#include "bookings/CBuchung.h"

class Ergaenzung;

class Kontoregel : public CTreeEntry {
public:
    CString GetCaption() const override;

    const Kontorolle Seite;              // on which the booking has the rule's account
    std::array<Kontoverweis, 4> Konten;  // by role; that of its own side stays empty
    std::array<double, 2> Split = {};    // percentages, by side
    ChildList<Cabhangige_Buchung> AbhaengigeBuchungen;

    CKonto* GetKonto(Kontorolle role) const { return Konten[role].Ref.Get(*this); }
    void ApplyToBuchung(Ergaenzung& booking) const;
    // The booking has the rule's two split accounts, or none where the rule has none, and the other account if the rule
    // names one. Percentages don't count.
    bool IsObservedBy(const CBuchung& booking) const;

protected:
    explicit Kontoregel(Kontorolle side) : Seite(side) {}
};

class CWenn_als_Sollkonto_verwendet : public Kontoregel {
public:
    CWenn_als_Sollkonto_verwendet() : Kontoregel(Soll) {}
    static const EntryType Type;
};

class CWenn_als_Habenkonto_verwendet : public Kontoregel {
public:
    CWenn_als_Habenkonto_verwendet() : Kontoregel(Haben) {}
    static const EntryType Type;
};
