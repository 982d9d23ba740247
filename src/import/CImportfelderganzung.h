// The rules that give an import field its value where it has no column of its own.
#pragma once

#include "import/Importdatei.h"
#include "tree/EntryType.h"

// A rule that is of none of the kinds below comes from a file. It is kept, and does nothing.
class CImportfelderganzung : public CTreeEntry {
public:
    static const EntryType Type;
    bool IsShownInTree() const override { return false; }
    // Empty: the rule has no value, and the next one is asked.
    virtual CString GetImportValue(const Importzeile&) const { return {}; }
    // The text in the rule's column that should be a number, and is none.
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

// Gives a value by the sign of an amount: a fixed text, or the amount without its sign.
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

// Gives a value by whether the column contains a text.
class CSuchtext : public Spaltenregel {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung.empty() ? Suchtext_ : Bezeichnung; }
    CString GetImportValue(const Importzeile& row) const override;

    CString Suchtext_;
    bool gesuchten_Text_ubernehmen = true, anderen_Text_ubernehmen = false;
    CString Wert, Alternativtext;
};

// Gives a value by the first number in the column that lies in a range, such as an invoice number in a payer's text.
class CNummernkreis : public Spaltenregel {
public:
    static const EntryType Type;
    CString GetImportValue(const Importzeile& row) const override;

    int min_Nummer = 0, max_Nummer = 0;
    bool Nummer_ubernehmen = true, Text_ubernehmen = false;
    CString Wert, Alternativtext;
};
