// The layout of a print form. Only files bring one, in whichever list; it is kept and edited, and never printed.
#pragma once

#include "tree/CTreeEntry.h"

class CFormularlayout : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }

    CString Bezeichnung;
    double Schriftgrose = 12, Schriftgrose_Uberschrift = 14, Schriftgrose_Tabelle = 12;
    ChildList<CTreeEntry> Berichtelement;
};
