// The rows of an import whose IDs belong to bookings that are there already: mostly those of an export, some of them
// edited. A booking takes over what was edited in its row, and nothing else, once the user has agreed.
#pragma once

#include <unordered_map>

#include "bookings/CBuchung.h"
#include "import/Zeilenwerte.h"

// With its ID, as the user is told which one is meant.
CString GetKurztext(const CBuchung& booking);

class Buchungsabgleich {
public:
    void Add(CBuchung& booking, const Zeilenwerte& values, const Importzeile& row, int line);
    // All rows are judged before the first booking changes: what it takes over may show in others. Answers how many
    // bookings have taken something.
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

    // Leaves only those edits that the booking can take over. False when the row means another one.
    bool Judge(Zeile& row, const Zeilenwerte& values, Importbericht& report);
    void Write(const Zeile& row);
    // Empty when the value is none that leads to an account.
    std::vector<CKonto*> FindKonten(const CBuchung& booking, const Zeilenwerte::Wert& value);

    // Those that are most like their booking come first: of several with one ID, the first is its row.
    std::multimap<std::pair<int64_t, size_t>, Zeile> m_rows;
    std::unordered_map<const CBuchung*, Stand> m_bookings;
    std::unordered_multimap<CString, CKonto*> m_accounts;  // by the number that an export writes, without zeros
};
