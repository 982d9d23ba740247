#include "util/Options.h"

#include <stdexcept>

#include "platform/Settings.h"
#include "util/Numbers.h"

COptions g_Options;

namespace {

constexpr const char* Section = "COptions";

struct Option {
    const char* Name;
    COptions::Member Field;
};

#define OPTION(name) \
    { #name, &COptions::name }
const Option Options[] = {
    OPTION(Sprache),
    OPTION(Layout_beim_Beenden_speichern),
    OPTION(Wahrung),
    OPTION(Informationsfenster_automatisch_aktualisieren),
    OPTION(Doppelklick_auf_Muster_erstellt_Buchung),
    OPTION(Belege_mit_Buchung_ausblenden),
    OPTION(Konto_nur_bis_Datum_der_markierten_Buchung),
    OPTION(meine_E_Mail),
    OPTION(Einzelbuchungen_der_Splitbuchungen_im_Kontobericht_anzeigen),
    OPTION(feste_Buchstabenbreite_bei_Buchungen_im_Projektbaum),
    OPTION(Regeln_automatisch_anwenden),
    OPTION(Schriftgrose_Berichtvorschau),
    OPTION(Zeichenanzahl_Betrag_im_Projektbaum),
    OPTION(Schriftgrose_Projektbaum),
    OPTION(Belegverzeichnis),
    OPTION(Verzeichnis_Projekte),
    OPTION(Mogliche_Dateierweiterungen_der_Belege),
    OPTION(ist_Datei_vom_Dokument_vorhanden),
    OPTION(Haben___Sollkonten_vorhanden),
    OPTION(Exportoption),
    OPTION(Import_erstellt_neue_Buchungsgruppe),
    OPTION(Meldung_nach_Import),
    OPTION(linker_Rand_cm),
    OPTION(linker_Rand_fur_die_Bereichsangabe),
    OPTION(Schriftgrose_Tabellenbereich),
    OPTION(Anzahl_Zeichen_des_Buchungstextes_beim_Ausdrucken),
    OPTION(kein_Ausdruck_von_Kontoauszugen_von_Konten_mit_untergeordneten_Konten),
    OPTION(Konto_nicht_in_Bericht_Saldenliste_auffuhren__wenn_keine_Bewegung_im_Betrachtungszeitraum_),
    OPTION(Monatssaldo),
    OPTION(Gesamtsaldo),
    OPTION(verkleinerte_dargestellte_Belege_optimieren),
    OPTION(Verzogerungszeit),
    OPTION(Mit_Vergroserung__Belegbreite_auf_Fensterbreite__starten),
    OPTION(Microsoft_Webviewer_verwenden),
    OPTION(Belegfenster_sofort_sortiert_anzeigen),
    OPTION(Absteigend_sortieren),
    OPTION(nicht_vorhandene_Verzeichnisse_fur_Belege_anlegen),
};
#undef OPTION

// How each kind of value stands in the settings.
Settings::Value ToStored(int value) { return value; }
Settings::Value ToStored(bool value) { return CString(value ? "Y" : "N"); }
Settings::Value ToStored(const CString& value) { return value; }
Settings::Value ToStored(double value) { return DoubleStr(".", 10, value); }

void FromStored(const CString& name, int& value) { value = Settings::User().GetInt(Section, name, value); }
void FromStored(const CString& name, bool& value) {
    value = Settings::User().GetText(Section, name, value ? "Y" : "N") != "N";
}
void FromStored(const CString& name, CString& value) { value = Settings::User().GetText(Section, name, value); }
void FromStored(const CString& name, double& value) {
    const CString text = Settings::User().GetText(Section, name);
    if (text.find_first_of("0123456789") != text.npos) value = StrToDouble(text);
}

}  // namespace

void COptions::Load() {
    ResetToDefaults();
    for (const Option& option : Options)
        std::visit([&](auto field) { FromStored(option.Name, this->*field); }, option.Field);
}

void COptions::Save() const {
    for (const Option& option : Options)
        std::visit([&](auto field) { Settings::User().Set(Section, option.Name, ToStored(this->*field)); },
                   option.Field);
}

// All options count, but for two that the program switches on its way and that change no contents.
COptions COptions::ForContents() const {
    COptions options = *this;
    options.Informationsfenster_automatisch_aktualisieren = true;
    options.Schriftgrose_Berichtvorschau = 0;
    return options;
}

COptions::Member COptions::Find(const CString& name) {
    for (const Option& option : Options)
        if (name == option.Name) return option.Field;
    throw std::logic_error("There is no option " + name);
}
