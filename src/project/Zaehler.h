// The counters of a project, which number its bookings, batches and vouchers.
#pragma once

#include "tree/Spider.h"

class CProjekt;

// The names of the counters.
inline constexpr char Buchungszaehler[] = "Buchungs ID", Stapelzaehler[] = "Buchungsstapel ID";

// The next free number of that counter.
struct CGetnextID : CToTop {
    CString Name;
    int ID = 0;
};
// An entry came with a number of its own: no number up to this one is given out again.
struct CttIDVergeben : CToTop {
    CString Name;
    int ID = 0;
};
// The booking with this number is going; the last one given out is free again.
struct CResetBuchungsID : CToTop {
    int ID = 0;
};

// The voucher number: the next one, or again the last one.
struct CttNextBuchungsnummer : CToTop {
    int Belegnummer = 0;
};
struct CttCurrentBuchungsnummer : CToTop {
    int Belegnummer = 0;
};

// Bookings from files may lack a number or a batch, and a booking that nobody has filled in belongs to the current
// batch. No number that is taken is given out again.
void NumberBookings(CProjekt& project);
