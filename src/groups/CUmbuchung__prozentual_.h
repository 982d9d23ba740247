// A re-posting: the share that a percentage makes up in its booking's amount goes on from one account to another.
#pragma once

#include "bookings/CBuchung.h"
#include "groups/Cabhangige_Buchung.h"

class CUmbuchung__prozentual_ : public Cabhangige_Buchung {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }
    void OnSelected() override;

    CString Bezeichnung;
    double Prozentsatz = 0;
    std::array<Kontoverweis, 2> Konten;  // by side

    CKonto* GetKonto(Kontorolle side) const { return Konten[side].Ref.Get(*this); }
    // The linked account's caption, else the text.
    CString GetKontoText(Kontorolle side) const { return Konten[side].Ref.GetCaption(); }
    CString GetKontonummer(Kontorolle side) const { return Konten[side].GetKontonummer(*this); }

    // The amount that is re-posted: 0 for a pattern, and where the booking's amount can't be read.
    double GetUmbuchungsbetrag() const;
    // The share in any gross amount. The share itself is rounded, while a split rounds the rest and takes what that
    // leaves.
    int64_t GetAnteilCents(double amount) const;
    // The date of the booking; not valid for a pattern.
    COleDateTime GetBuchungsdatum() const;
};

// Visits the booking's own re-postings in their order, not those of the bookings below it.
template <class F>
void ForEachUmbuchung(const CBuchung& booking, F visit) {
    for (auto& dependent : booking.AbhaengigeBuchungen)
        if (auto umbuchung = dependent.As<CUmbuchung__prozentual_>()) visit(*umbuchung);
}
