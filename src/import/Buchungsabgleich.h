// The rows of an import whose IDs belong to bookings that are there already: mostly those of an export, some of them
// edited. A booking takes over what was edited in its row, and nothing else, once the user has agreed.
#pragma once

#include <unordered_map>

#include "bookings/CBuchung.h"
#include "import/Zeilenwerte.h"

// Names a booking for the user: its ID, date and text.
CString GetKurztext(const CBuchung& booking);

class Buchungsabgleich {
public:
    void Add(CBuchung& booking, const Zeilenwerte& values, const Importzeile& row, int line);
    // All rows are judged before the first booking changes: what a booking takes over may show in others. Returns how
    // many bookings have taken something.
    int Run(Zeilenwerte& values, Importbericht& report);

private:
    struct Zeile {
        CBuchung* Buchung;
        Importzeile Felder;
        int Nummer;
        std::vector<const Zeilenwerte::Wert*> Geandert;
    };
    struct Stand {
        int Zeilen = 0;
        bool HatEigene = false;
    };

    // Leaves only those edits that the booking can take over. False when the row means another booking.
    bool Judge(Zeile& row, const Zeilenwerte& values, Importbericht& report);
    void Write(const Zeile& row);
    // The accounts that the value may mean; empty when it is none that leads to an account.
    std::vector<CKonto*> FindKonten(const CBuchung& booking, const Zeilenwerte::Wert& value);

    // The rows that are most like their booking come first: of several with one ID, the first is that of the booking.
    std::multimap<std::pair<int64_t, size_t>, Zeile> m_rows;
    std::unordered_map<const CBuchung*, Stand> m_bookings;
    std::unordered_multimap<CString, CKonto*> m_accounts;  // by the number that an export writes, without zeros
};
