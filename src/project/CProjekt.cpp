#include "project/CProjekt.h"

#include "platform/Clock.h"
#include "util/Dates.h"
#include "util/Options.h"

const EntryType CProjekt::Type =
    Describe<CProjekt>("Projekt")
        .field("Bezeichnung", &CProjekt::Bezeichnung)
        .field("Datumsbereich", &CProjekt::Datumsbereich)
        .field("min. Datum", &CProjekt::min__Datum)
        .missingIsNow()
        .field("max. Datum", &CProjekt::max__Datum)
        .missingIsNow()
        .field("Name kurz", &CProjekt::Name_kurz)
        .field("Name lang", &CProjekt::Name_lang)
        .field("erweiterter Mandantenname", &CProjekt::erweiterter_Mandantenname)
        .field("PLZ", &CProjekt::PLZ)
        .field("Ort", &CProjekt::Ort)
        .field("Straße", &CProjekt::Strase)
        .field("Art des Unternehmens", &CProjekt::Art_des_Unternehmens)
        .field("Nummer", &CProjekt::Nummer)
        .field("Finanzamtbezeichnung", &CProjekt::Finanzamtbezeichnung)
        .field("Steuernummer", &CProjekt::Steuernummer)
        .field("Umsatzsteuer-ID Land", &CProjekt::Umsatzsteuer_ID_Land)
        .field("Umsatzsteuer-ID Nummer", &CProjekt::Umsatzsteuer_ID_Nummer)
        .field("Währung", &CProjekt::Wahrung)
        .alwaysInXml()
        .field("Programmversion", &CProjekt::Programmversion)
        .field("Kommentar", &CProjekt::Kommentar)
        .field("nächste Belegnummer", &CProjekt::nachste_Belegnummer)
        .field("Buchungs ID", &CProjekt::Buchungs_ID)
        .field("Buchungsstapel ID", &CProjekt::Buchungsstapel_ID)
        .field("Beleg-Unterverzeichnis", &CProjekt::Beleg_Unterverzeichnis)
        .field("Filtern nach Kostenstelle", &CProjekt::Filtern_nach_Kostenstelle)
        .notInXml()
        .field("Kostenstelle", &CProjekt::Kostenstelle)
        .notInXml()
        .field("Kostenstelle ID", &CProjekt::Kostenstelle_ID)
        .notInXml()
        .field("Reservewert", &CProjekt::Reservewert)
        .notInXml()
        .notInProperties()
        .children("Ordner Buchungen", &CProjekt::Ordner_Buchungen)
        .children("Ordner Konten", &CProjekt::Ordner_Konten)
        .children("Ordner Bericht")
        .children("Ordner Klassifizierung", &CProjekt::Ordner_Klassifizierung)
        .children("Ordner Muster")
        .storedSorted()
        .children("Ordner Buchungsstapel")
        .children("Ordner Kostenstelle")
        .record(1, "Bezeichnung, Kommentar, nachste_Belegnummer, Ordner_Buchungen, Ordner_Konten, Ordner_Bericht")
        .record(2)
        .like(1)
        .add("Ordner_Muster")
        .record(3)
        .like(2)
        .insertBehind(
            "Bezeichnung",
            "Name_kurz, Name_lang, erweiterter_Mandantenname, PLZ, Ort, Strase, "
            "Art_des_Unternehmens, Reservewert, Nummer, Finanzamtbezeichnung, Steuernummer, Umsatzsteuer_ID_Land, "
            "Umsatzsteuer_ID_Nummer")
        .record(4)
        .like(3)
        .insertBehind("nachste_Belegnummer", "Beleg_Unterverzeichnis")
        .record(5)
        .like(4)
        .add("Ordner_Kostenstelle")
        .record(6)
        .like(5)
        .insertBehind("Bezeichnung", "Datumsbereich, min__Datum, max__Datum, Kostenstelle, Kostenstelle_ID")
        .record(7)
        .like(6)
        .insertBehind("nachste_Belegnummer", "Buchungs_ID")
        .record(8)
        .like(7)
        .insertBehind("max__Datum", "Filtern_nach_Kostenstelle")
        .record(9)
        .like(8)
        .insertBehind("Ordner_Bericht", "Ordner_Klassifizierung")
        .record(10)
        .like(9)
        .remove("Ordner_Kostenstelle")
        .record(11)
        .like(10)
        .remove("Filtern_nach_Kostenstelle")
        .remove("Kostenstelle")
        .remove("Kostenstelle_ID")
        .record(12)
        .like(11)
        .insertBehind("Umsatzsteuer_ID_Nummer", "Wahrung")
        .record(13)
        .like(12)
        .insertBehind("Wahrung", "Programmversion")
        .record(14)
        .like(13)
        .add("Ordner_Buchungsstapel")
        .record(15)
        .like(14)
        .insertBehind("Buchungs_ID", "Buchungsstapel_ID")
        .menu(478);

CProjekt::CProjekt() : min__Datum(GetCurrentTime()), max__Datum(min__Datum), Wahrung(g_Options.Wahrung) {}

bool CProjekt::IsInDatumsbereich(const COleDateTime& date) const {
    return !date.IsValid() || !Datumsbereich || IsDateInRange(date, min__Datum, max__Datum);
}

bool CProjekt::CheckEingabedatum(const COleDateTime& date) const {
    auto last = max__Datum.IsValid() ? max__Datum + 1 : max__Datum;
    return !date.IsValid() || !Datumsbereich || IsDateInRange(date, min__Datum, last);
}
