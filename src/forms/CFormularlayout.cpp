#include "forms/CFormularlayout.h"

#include "forms/Formularelemente.h"
#include "resources/menus.h"
#include "tree/EntryType.h"

// clang-format off
const EntryType CFormularlayout::Type = Describe<CFormularlayout>("Formularlayout")
    .field("Bezeichnung", &CFormularlayout::Bezeichnung)
    .group("Schriftgrößen")
    .field("Schriftgröße", &CFormularlayout::Schriftgrose)
    .field("Schriftgröße Überschrift", &CFormularlayout::Schriftgrose_Uberschrift)
    .field("Schriftgröße Tabelle", &CFormularlayout::Schriftgrose_Tabelle)
    .children("Berichtelement", &CFormularlayout::Berichtelement)
        .takes<CFormular_Text>(Cmd::FormLayoutNewText)
        .takes<CFormular_Linie>(Cmd::FormLayoutNewLine)
        .takes<CFormular_Bitmap>(Cmd::FormLayoutNewBitmap)
        .takes<CFormular_Zeichenelementgruppe>(Cmd::FormLayoutNewGroup)
        .takes<CLayouteinstellungen>(Cmd::FormLayoutNewSettings)
        .takes<CRahmenelement>()
    .record(1, "Bezeichnung, Berichtelement")
    .record(2, "Bezeichnung, number=0, Berichtelement")
    .record(3, "Bezeichnung, Schriftgrose, Schriftgrose_Uberschrift, Schriftgrose_Tabelle, "
        "number=0, number=0, number=0, number=0, number=0, number=0, number=0, Berichtelement")
    // Version 4 begins with an entry that nothing uses, "ParentBericht": mostly none, or the layout itself.
    .record(4, "entry=, Bezeichnung, Schriftgrose, Schriftgrose_Uberschrift, Schriftgrose_Tabelle, Berichtelement")
    .menu(Menu::Formularlayout).named().inAnyList();
// clang-format on
