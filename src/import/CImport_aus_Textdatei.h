// An import: a delimited text file, how it is read, and the fields that fill an entry from each of its rows. What kind
// of entry that is, the group or folder above it knows (import/Importziel.h); the run is in import/Import.h.
#pragma once

#include <map>

#include "import/CImport_Feld.h"
#include "tree/FileLock.h"
#include "tree/Permissions.h"

class CImport_aus_Textdatei : public CTreeEntry {
public:
    CImport_aus_Textdatei();
    static const EntryType Type;
    CString GetCaption() const override;

    CString Dateiname;
    CString Trennzeichen;  // by its name
    bool Textdatei_enthalt_eine_Kopfzeile = false;
    bool immer_beim_Offnen_des_Projektes_importieren = false;
    bool Programm_vor_Import_starten = false;
    CString Programm;
    bool Warten_nach_Programmausfuhrung = true;
    bool Datei_nach_Import_loschen = false;
    bool Oben_einfugen = false;
    ChildList<CImport_Feld> Felder;
    // The files to delete, as they were read. They stay until their bookings are saved, which are nowhere else.
    std::map<std::filesystem::path, FileVersion> Gelesen;

    static std::vector<CString> GetTrennzeichenNamen();
    // What a run does outside the project.
    OutsideAction GetOutsideAction() const;
    // Adds a field for each standard property of the entries that are imported.
    void AddStandardImportFelder();
    void OnInserted() override;
};
