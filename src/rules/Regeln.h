// The road of a booking to its rules. A rule never searches for bookings: the booking sends messages up from itself and
// from its accounts, and every group and account on the way passes one down into its rule folders.
#pragma once

#include "bookings/CBuchung.h"

// Rules complete the booking. The sender has asked its lock.
struct Regelanwendung {
    CBuchung* Buchung = nullptr;
};

// Rules compare the booking with what they demand.
struct Regelpruefung {
    const CBuchung* Buchung = nullptr;
    CString Text;  // a line for each rule that is broken
    bool Ok = true;

    void Beanstande(const CString& line) { Text += line + "\n", Ok = false; }
};

// The rules of groups.
struct CttRegelanwendenBuchungsgruppe : CToTop, Regelanwendung {};
struct CspRegelBuchungsgruppeAnwenden : CSpider, Regelanwendung {};
struct CttCheckRegelBuchungsgruppe : CToTop, Regelpruefung {};
struct CspCheckRegelBuchungsgruppe : CSpider, Regelpruefung {};
