// The rows of an import whose IDs belong to bookings that are there already: mostly those of an export, some of them
// edited. A booking takes over what was edited in its row, and nothing else, once the user has agreed.
#pragma once

#include <unordered_map>

#include "bookings/CBuchung.h"
#include "import/Zeilenwerte.h"

class Buchungsabgleich {
public:
    void Add(CBuchung& booking, const Zeilenwerte& values, const Importzeile& row, int line);
    // All rows are judged before the first booking changes: what it takes over may show in others. Answers how many
    // bookings have taken something.
    int Run(Zeilenwerte& values, Importbericht& report);

private:
    using Werte = std::vector<const Zeilenwerte::Wert*>;
    using Schritt = std::function<void(CBuchung& booking)>;
    struct Zeile {
        CBuchung* Buchung;
        Importzeile Felder;
        int Nummer;
        Werte Geandert;
    };
    struct Aenderung {
        CBuchung* Buchung;
        std::vector<Schritt> Schritte;
        CString Text;  // for the user
    };
    using Aenderungen = std::map<int, Aenderung>;  // by line
    struct Stand {
        int Zeilen = 0;
        bool HatEigene = false;
    };

    Aenderung Judge(Zeile& row, const Zeilenwerte& values, Importbericht& report);
    static bool IsWanted(const Aenderungen& changes);
    static void Write(CBuchung& booking, const std::vector<Schritt>& steps);
    Schritt GetSchritt(const CBuchung& booking, const Zeilenwerte::Wert& value);
    std::vector<CKonto*> FindKonten(const CBuchung& booking, const CString& number);

    // Those that are most like their booking come first: of several with one ID, the first is its row.
    std::multimap<std::pair<int64_t, size_t>, Zeile> m_rows;
    std::unordered_map<const CBuchung*, Stand> m_bookings;
    std::unordered_multimap<CString, CKonto*> m_accounts;  // by the number that an export writes, without zeros
};
