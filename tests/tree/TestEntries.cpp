#include "tree/TestEntries.h"

const EntryType CTesteintrag::Type = Describe<CTesteintrag>("Testeintrag")
                                         .field("Bezeichnung", &CTesteintrag::Bezeichnung)
                                         .field("Aktiv", &CTesteintrag::Aktiv)
                                         .field("Anzahl", &CTesteintrag::Anzahl)
                                         .field("Betrag", &CTesteintrag::Betrag)
                                         .field("Datum", &CTesteintrag::Datum)
                                         .children("Testeintrag", &CTesteintrag::Eintrage)
                                         .record(1, "Bezeichnung, Aktiv, Anzahl, Betrag, Datum, Testeintrag")
                                         .named();

const EntryType CTestprojekt::Type = Describe<CTestprojekt>("Testprojekt")
                                         .field("Bezeichnung", &CTestprojekt::Bezeichnung)
                                         .children("Testeintrag", &CTestprojekt::Eintrage)
                                         .record(1, "Bezeichnung, Testeintrag");
