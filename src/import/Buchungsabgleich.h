// The rows of an import that mean bookings which are there already: mostly those of an export, some of them edited.
// A booking takes over what was edited in its row, and nothing else.
#pragma once

#include <unordered_map>

#include "bookings/CBuchung.h"
#include "import/Zeilenwerte.h"

class Buchungsabgleich {
public:
    void Add(CBuchung& booking, const Importzeile& row, int line);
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
    };
    struct Stand {
        int Zeilen = 0;
        bool HatEigene = false;
    };

    std::vector<Schritt> Judge(const Zeile& row, const Zeilenwerte& values, Importbericht& report);
    static void Write(CBuchung& booking, const std::vector<Schritt>& steps);
    Schritt GetSchritt(const CBuchung& booking, const Zeilenwerte::Wert& value);
    std::vector<CKonto*> FindKonten(const CBuchung& booking, const CString& number);

    std::vector<Zeile> m_rows;
    std::unordered_map<const CBuchung*, Stand> m_bookings;
    std::unordered_multimap<CString, CKonto*> m_accounts;  // by the number that an export writes, without zeros
};
