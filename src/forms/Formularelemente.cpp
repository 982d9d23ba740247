#include "forms/Formularelemente.h"

#include "platform/Resources.h"
#include "resources/menus.h"
#include "resources/strings/print_forms.h"
#include "tree/EntryType.h"

using Gruppe = CFormular_Zeichenelementgruppe;

// clang-format off
const EntryType CFormular_Text::Type = Describe<CFormular_Text>("Formular_Text")
    .displayName("Formular Text")
    .field("Bezeichnung", &CFormular_Text::Bezeichnung)
    .field("Text", &CFormular_Text::Text)
    .field("x", &CFormular_Text::x)
    .field("y", &CFormular_Text::y)
    .field("Schriftname", &CFormular_Text::Schriftname)
    .field("Schriftgröße", &CFormular_Text::Schriftgrose)
    .field("Ausrichtung", &CFormular_Text::Ausrichtung)
    .field("fett", &CFormular_Text::fett)
    .field("kursiv", &CFormular_Text::kursiv)
    .record(1, "Bezeichnung, Text, x, y, Schriftname, Schriftgrose, fett, kursiv")
    .record(2).like(1).insertBehind("Schriftgrose", "Ausrichtung")
    .menu(Menu::Formular_Text);

const EntryType CFormular_Linie::Type = Describe<CFormular_Linie>("Formular_Linie")
    .displayName("Formular Linie")
    .field("Bezeichnung", &CFormular_Linie::Bezeichnung)
    .field("x", &CFormular_Linie::x)
    .field("y", &CFormular_Linie::y)
    .field("x2", &CFormular_Linie::x2)
    .field("y2", &CFormular_Linie::y2)
    .field("Strichstärke", &CFormular_Linie::Strichstarke)
    .field("Rechteck", &CFormular_Linie::Rechteck)
    .record(1, "Bezeichnung, x, y, x2, y2, Strichstarke")
    .record(2).like(1).add("Rechteck")
    .menu(Menu::Formular_Linie);

const EntryType CFormular_Bitmap::Type = Describe<CFormular_Bitmap>("Formular_Bitmap")
    .displayName("Formular Bitmap")
    .field("Bezeichnung", &CFormular_Bitmap::Bezeichnung)
    .field("Dateiname", &CFormular_Bitmap::Dateiname)
    .field("x", &CFormular_Bitmap::x)
    .field("y", &CFormular_Bitmap::y)
    .field("Höhe", &CFormular_Bitmap::Hohe)
    .field("nicht isometrisch", &CFormular_Bitmap::nicht_isometrisch)
    .field("Breite", &CFormular_Bitmap::Breite).onlyWith("nicht isometrisch")
    .record(1, "Bezeichnung, Dateiname, x, y, Hohe, Breite")
    .record(2).like(1).insertBehind("Hohe", "nicht_isometrisch")
    .menu(Menu::Formular_Bitmap);

const EntryType CRahmenelement::Type = Describe<CRahmenelement>("Rahmenelement")
    .record(1)
    .noTexts().neverPasted();

const EntryType CLayouteinstellungen::Type = Describe<CLayouteinstellungen, CRahmenelement>("Layouteinstellungen")
    .field("Start Y", &CLayouteinstellungen::Start_Y)
    .field("Abstand unten", &CLayouteinstellungen::Abstand_unten)
    .field("Abstand links", &CLayouteinstellungen::Abstand_links)
    .field("Abstand rechts", &CLayouteinstellungen::Abstand_rechts)
    .field("Spalteneinzug links", &CLayouteinstellungen::Spalteneinzug_links)
    .field("Spalteneinzug rechts", &CLayouteinstellungen::Spalteneinzug_rechts)
    .field("Zeilenabstand", &CLayouteinstellungen::Zeilenabstand)
    .record(1, "base, note again, Start_Y, Abstand_unten, Abstand_links, Abstand_rechts, Spalteneinzug_links, "
        "Spalteneinzug_rechts, Zeilenabstand")
    .menu(Menu::Layouteinstellungen);

const EntryType CFormularbedingung::Type = Describe<CFormularbedingung>("Formularbedingung")
    .field("Text1", &CFormularbedingung::Text1)
    .field("Relation", &CFormularbedingung::Relation)
    .field("Text2", &CFormularbedingung::Text2)
    .record(1, "Text1, Relation, Text2")
    .menu(Menu::Formularbedingung);

const EntryType Gruppe::Type = Describe<Gruppe, CRahmenelement>("Formular_Zeichenelementgruppe")
    .displayName("Formular Zeichenelementgruppe")
    .field("Bezeichnung", &Gruppe::Bezeichnung)
    .children("Formularbedingung", &Gruppe::Formularbedingung).newCommand(Cmd::ElementGroupNewCondition)
    .children("Berichtelement", &Gruppe::Berichtelement)
        .takes<CFormular_Text>(Cmd::ElementGroupNewText)
        .takes<CFormular_Linie>(Cmd::ElementGroupNewLine)
        .takes<CFormular_Bitmap>(Cmd::ElementGroupNewBitmap)
        .takes<Gruppe>(Cmd::ElementGroupNewGroup)
        .takes<CLayouteinstellungen>(Cmd::ElementGroupNewSettings)
        .takes<CRahmenelement>()
    .record(1, "base, note again, Bezeichnung, Formularbedingung, Berichtelement")
    .menu(Menu::Formular_Zeichenelementgruppe).pastedInto();
// clang-format on

CString CLayouteinstellungen::GetCaption() const { return LoadStr(Str::LayoutSettingsTitle); }

CString CFormularbedingung::GetCaption() const {
    return Text1 + (Relation == Gleich ? " = " : Relation == Ungleich ? " <> " : " ") + Text2;
}
