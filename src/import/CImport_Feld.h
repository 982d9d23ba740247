// A field of an import: which property of the new entry it fills, and from which column or by which rules.
#pragma once

#include "import/CImportfelderganzung.h"

// One more column, as a further line of its field's value.
class CZusatzspalte : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;
    CString GetWert(const Importzeile& row) const;

    CString Spaltenname_in_Textdatei;
    int Spalte_in_Textdatei = 0;
    CString Prefix;
};

class CImport_Feld : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Importname; }
    int GetImage() const override;

    CString Importname;
    CString Spaltenname_in_Textdatei;  // finds the column where columns were moved
    int Spalte_in_Textdatei = 0;       // from 1
    ChildList<CImportfelderganzung> Importfelderganzungen;
    ChildList<CZusatzspalte> Zusatzspalten;

    bool HasSpalte() const { return Spalte_in_Textdatei >= 1; }
    bool HasSource() const { return HasSpalte() || !Importfelderganzungen.IsEmpty(); }
    // The value in the field's column, else the first that a rule gives; then the extra columns, each on a line of its
    // own.
    CString GetWert(const Importzeile& row) const;
};
