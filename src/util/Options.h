// The user's options, kept in the settings under "COptions". One line in Options.cpp per option.
//
// The values below are only for settings without the option, as in tests. Every start of the program first adds the
// shipped value of each option that is missing (layout_defaults/ProgramSettings.cpp).
#pragma once

#include <variant>

#include "util/CDirectory.h"

struct COptions {
    int Sprache = 0;
    bool Layout_beim_Beenden_speichern = true;
    CString Wahrung;
    bool Informationsfenster_automatisch_aktualisieren = true;
    bool Doppelklick_auf_Muster_erstellt_Buchung = true;
    bool Belege_mit_Buchung_ausblenden = false;
    bool Konto_nur_bis_Datum_der_markierten_Buchung = false;
    CString meine_E_Mail;
    bool Einzelbuchungen_der_Splitbuchungen_im_Kontobericht_anzeigen = false;
    bool feste_Buchstabenbreite_bei_Buchungen_im_Projektbaum = false;
    bool Regeln_automatisch_anwenden = false;
    int Schriftgrose_Berichtvorschau = 0;
    int Zeichenanzahl_Betrag_im_Projektbaum = 12;
    int Schriftgrose_Projektbaum = 0;
    CDirectory Belegverzeichnis;
    CDirectory Verzeichnis_Projekte;
    CString Mogliche_Dateierweiterungen_der_Belege = ".tif .jpg .pdf";
    bool ist_Datei_vom_Dokument_vorhanden = false;
    bool Haben___Sollkonten_vorhanden = true;
    int Exportoption = 0;
    bool Import_erstellt_neue_Buchungsgruppe = true;
    int Meldung_nach_Import = 0;
    double linker_Rand_cm = 2;
    double linker_Rand_fur_die_Bereichsangabe = 2;
    int Schriftgrose_Tabellenbereich = 10;
    int Anzahl_Zeichen_des_Buchungstextes_beim_Ausdrucken = 45;
    bool kein_Ausdruck_von_Kontoauszugen_von_Konten_mit_untergeordneten_Konten = false;
    bool Konto_nicht_in_Bericht_Saldenliste_auffuhren__wenn_keine_Bewegung_im_Betrachtungszeitraum_ = false;
    bool Monatssaldo = false;
    bool Gesamtsaldo = true;
    bool verkleinerte_dargestellte_Belege_optimieren = true;
    double Verzogerungszeit = 0.3;
    bool Mit_Vergroserung__Belegbreite_auf_Fensterbreite__starten = true;
    bool Microsoft_Webviewer_verwenden = false;
    bool Belegfenster_sofort_sortiert_anzeigen = true;
    bool Absteigend_sortieren = true;
    bool nicht_vorhandene_Verzeichnisse_fur_Belege_anlegen = false;

    void Load();
    void Save() const;
    void ResetToDefaults() { *this = COptions(); }
    bool operator==(const COptions&) const = default;
    // The options to keep beside a report or a list that is made from the books: it is out of date once they differ.
    COptions ForContents() const;

    using Member = std::variant<int COptions::*, bool COptions::*, CString COptions::*, CDirectory COptions::*,
                                double COptions::*>;
    // An unknown name is a logic_error.
    static Member Find(const CString& name);
};

extern COptions g_Options;
