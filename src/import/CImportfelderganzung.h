// The rules that give an import field its value where it has no column of its own.
#pragma once

#include "import/Importdatei.h"
#include "tree/EntryType.h"

// Only files bring one that is of none of the kinds below. It is kept, and does nothing.
class CImportfelderganzung : public CTreeEntry {
public:
    static const EntryType Type;
    bool IsShownInTree() const override { return false; }
    // Empty: it has no value, and the next rule is asked.
    virtual CString GetImportValue(const Importzeile&) const { return {}; }
    // What should be a number in its column, and is none.
    virtual CString GetUnreadable(const Importzeile&) const { return {}; }
};

// What all kinds have: a name, and the column that they look at (below 1: none).
class Spaltenregel : public CImportfelderganzung {
public:
    bool IsShownInTree() const override { return true; }
    // A rule without a name is called after its column.
    CString GetCaption() const override { return Bezeichnung.empty() ? Spaltenname_in_Textdatei : Bezeichnung; }
    // A field that has a column asks no rule, so a new rule takes the column over.
    void OnCreated() override;

    CString Bezeichnung, Spaltenname_in_Textdatei;
    int Spalte_in_Textdatei = 0;
};

// By the sign of an amount: a fixed text, or the amount without its sign.
class CVorzeichen : public Spaltenregel {
public:
    static const EntryType Type;
    CString GetImportValue(const Importzeile& row) const override;
    CString GetUnreadable(const Importzeile& row) const override;

    struct Fall {
        bool fester_Wert = false;
        CString Wert;
        bool Betrag = true;
    };
    Fall Groesser, Kleiner;  // 0 belongs to the first
};

// By whether the column contains a text.
class CSuchtext : public Spaltenregel {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung.empty() ? Suchtext_ : Bezeichnung; }
    CString GetImportValue(const Importzeile& row) const override;

    CString Suchtext_;
    bool gesuchten_Text_ubernehmen = true, anderen_Text_ubernehmen = false;
    CString Wert, Alternativtext;
};

// By the first number in the column that lies in a range, as that of an invoice in a payer's text.
class CNummernkreis : public Spaltenregel {
public:
    static const EntryType Type;
    CString GetImportValue(const Importzeile& row) const override;

    int min_Nummer = 0, max_Nummer = 0;
    bool Nummer_ubernehmen = true, Text_ubernehmen = false;
    CString Wert, Alternativtext;
};
