// A re-posting: the share that a percentage makes up in its booking's amount goes on from one account to another.
#pragma once

#include "bookings/CBuchung.h"
#include "groups/Cabhangige_Buchung.h"

class CUmbuchung__prozentual_ : public Cabhangige_Buchung {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }

    CString Bezeichnung;
    double Prozentsatz = 0;
    std::array<Kontoverweis, 2> Konten;  // by side

    CKonto* GetKonto(Kontorolle side) const { return Konten[side].Ref.Get(*this); }
};
