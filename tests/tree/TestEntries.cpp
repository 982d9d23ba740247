#include "tree/TestEntries.h"

#include "resources/strings/dates.h"

// clang-format off
const EntryType CTesteintrag::Type = Describe<CTesteintrag>("Testeintrag")
    .field("Bezeichnung", &CTesteintrag::Bezeichnung)
    .field("Aktiv", &CTesteintrag::Aktiv)
    .field("Anzahl", &CTesteintrag::Anzahl)
    .field("Betrag", &CTesteintrag::Betrag)
    .field("Datum", &CTesteintrag::Datum)
    .children("Testeintrag", &CTesteintrag::Eintrage)
    .record(1, "Bezeichnung, Aktiv, Anzahl, Betrag, Datum, Testeintrag").named();

const EntryType CTestprojekt::Type = Describe<CTestprojekt>("Testprojekt")
    .field("Bezeichnung", &CTestprojekt::Bezeichnung)
    .children("Testeintrag", &CTestprojekt::Eintrage)
    .record(1, "Bezeichnung, Testeintrag");

const ValueType CTestwert::Type = DescribeValue<CTestwert>("Testwert")
    .field("Klasse", &CTestwert::Klasse)
    .field("Wert", &CTestwert::Wert)
    .field("ID", &CTestwert::ID)
    .record(1, "Klasse, Wert, ID");
// clang-format on

// This kind is described before its base, as may happen when the two stand in different files.
// clang-format off
const EntryType CTestbild::Type = Describe<CTestbild, CTestanhang>("Testbild")
    .field("Breite", &CTestbild::Breite)
    .record(1, "base, note again, Breite");

const EntryType CTestanhang::Type = Describe<CTestanhang>("Testanhang")
    .field("Datei", &CTestanhang::Datei)
    .property("Endung", [](const CTestanhang& a) { return a.Datei.Right(3); })
    .record(1, "Datei")
    .menu(1817);

const EntryType CTestmappe::Type = Describe<CTestmappe>("Testmappe")
    .children("Inhalt", &CTestmappe::Inhalt).takes<CTestanhang>().takes<CTestmappe>(13003)
    .record(1, "Inhalt");

const EntryType CTestbuchung::Type = Describe<CTestbuchung>("Testbuchung")
    .displayName("Test-Buchung")
    .field("Datum", &CTestbuchung::Datum).invalidInXml("$$, 01.01.1999")
    .group("Daten")
    .field("Text", &CTestbuchung::Text)
    .field("Soll", &CTestbuchung::Soll)
    .group("Prüfung")
    .field("gesperrt", &CTestbuchung::gesperrt).notInTexts()
    .field("überprüft", &CTestbuchung::uberpruft)
    .field("überprüft am", &CTestbuchung::uberpruft_am).missingIsNow().onlyWith("überprüft")
    .group("")
    .children("Anhang", &CTestbuchung::Anhange).takes<CTestbild>(13011)
    .field("Prozent", &CTestbuchung::Prozent).decimals(3)
    .line("Länge", [](const CTestbuchung& b) { return double(b.Text.GetLength()); })
    .field("Testwert", &CTestbuchung::Werte)
    .children("Testbuchung", &CTestbuchung::Unterbuchungen).sortedBy([](const CTestbuchung& b) { return b.Datum; })
    .property("Sortierung", [](const CTestbuchung& b) { return "#" + b.Text; }).alias("Text", Str::Saturday)
    .record(1, "Datum, Text, Soll, int=1, Testbuchung:plain")
    .record(2, "Datum, Text, Soll, gesperrt, uberpruft, uberpruft_am, Prozent, Testwert, Testbuchung, Anhang")
    .menu(1155);

const EntryType CTestbuchhaltung::Type = Describe<CTestbuchhaltung>("Testbuchhaltung")
    .field("Name", &CTestbuchhaltung::Name)
    .children("Testeintrag", &CTestbuchhaltung::Eintrage)
    .children("Testbuchung", &CTestbuchhaltung::Buchungen)
    .record(1, "Name, Testeintrag, Testbuchung");
// clang-format on
