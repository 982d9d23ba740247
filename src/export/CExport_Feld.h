// A column of an export: the property that fills it, and what is done to its text.
#pragma once

#include "export/CBedingung.h"
#include "export/CExport_Textaustausch.h"

class CExport_Feld : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Feldname; }
    int GetImage() const override;
    // Switches the column on or off.
    bool OnDoubleClick() override;

    CString Feldname;
    CString Exportname;       // in the header; empty: the name of the field
    bool exportieren = true;  // if not, the conditions of the column hold all the same
    bool Zeichenanzahl_begrenzen = false;
    int Anzahl_Zeichen = 30;
    bool Exportinhalt_vorgeben = false;
    CString Exporttext;
    ChildList<CBedingung> Bedingungen;
    ChildList<CExport_Textaustausch> Textaustausche;

    const CString& GetHeading() const { return Exportname.empty() ? Feldname : Exportname; }
    // What the column makes of a value: on one line, cut or replaced by the fixed text, then edited by its rules.
    CString MakeCell(CString value) const;
    // The same in a file without quotes, where no text may hold the separator.
    CString MakeUnquotedCell(const CString& value, char separator) const;
};
