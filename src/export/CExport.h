// An export definition: a text file with a line for each entry of the folder or group that it lies in, and a cell for
// each of its columns.
#pragma once

#include "export/CExport_Feld.h"
#include "tree/Permissions.h"

class CExport : public CTreeEntry {
public:
    CExport();
    static const EntryType Type;
    CString GetCaption() const override { return "Export: " + Dateiname; }

    CString Dateiname;
    CString Trennzeichen;  // its name, in the language in force
    bool Kopfzeile_erstellen = false;
    bool bei_jedem_Speichern_des_Projektes_exportieren = false;
    bool Textfelder_mit_Anfuhrungsstrichen = false;
    bool Programm_nach_Export_starten = false;
    CString Programm;
    bool Warten_nach_Programmausfuhrung = true;
    bool Extra1 = false, Extra2 = false, Extra3 = false;  // see CGetExportExtraoption
    ChildList<CExport_Feld> Felder;

    // A name that is neither the semicolon's nor the comma's means a tab.
    char GetSeparator() const;
    // The file with its full path, and the program if one is started.
    OutsideAction GetAction() const;
    // Permits the export as it is now: saving runs it without a question.
    void Permit() const;
    // Writes the file and starts the program; tells the user what went wrong, and for the menu also what it did
    // (Exportlauf.cpp).
    void RunExport(bool fromMenu = false);

    void OnCopyCreated(bool) override { m_copy = true; }
    // An export without columns gets those of its folder.
    void OnInserted() override;
    void OnCreated() override;

private:
    bool m_copy = false;
};
