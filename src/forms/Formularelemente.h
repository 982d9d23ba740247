// What a print form layout is made of: texts, lines, pictures, settings, and groups of them with conditions. Places and
// distances are centimetres. The elements are kept and edited; nothing draws them.
#pragma once

#include "tree/CTreeEntry.h"

// What has a name and a place on the page.
class Zeichenelement : public CTreeEntry {
public:
    CString GetCaption() const override { return Bezeichnung; }

    CString Bezeichnung;
    double x = 0, y = 0;
};

class CFormular_Text : public Zeichenelement {
public:
    static const EntryType Type;

    CString Text, Schriftname;
    int Schriftgrose = 0;  // in points
    int Ausrichtung = 0;   // left, right, centred
    bool fett = false, kursiv = false;
};

// From one point to the other, or the rectangle between them.
class CFormular_Linie : public Zeichenelement {
public:
    static const EntryType Type;

    double x2 = 0, y2 = 0;
    int Strichstarke = 0;
    bool Rechteck = false;
};

// Its file is only named, and never opened.
class CFormular_Bitmap : public Zeichenelement {
public:
    static const EntryType Type;

    CString Dateiname;
    double Hohe = 0, Breite = 0;
    bool nicht_isometrisch = false;  // only then does the width count
};

// The base of settings and groups. An entry of just this type comes from a file, and is kept out of sight.
class CRahmenelement : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return {}; }
    bool IsShownInTree() const override { return &GetType() != &Type; }
};

class CLayouteinstellungen : public CRahmenelement {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    double Start_Y = 5, Abstand_unten = 3, Abstand_links = 2, Abstand_rechts = 2;
    double Spalteneinzug_links = 0.5, Spalteneinzug_rechts = 0.1;
    double Zeilenabstand = 0.2;
};

// Such a condition is never evaluated.
class CFormularbedingung : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    enum { Gleich, Ungleich };
    CString Text1, Text2;
    int Relation = Gleich;  // a file may bring any number
};

class CFormular_Zeichenelementgruppe : public CRahmenelement {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }

    CString Bezeichnung;
    ChildList<CFormularbedingung> Formularbedingung;
    ChildList<CTreeEntry> Berichtelement;
};
