// The chart of accounts.
#pragma once

#include "accounts/CKonto.h"

class CBericht_Vorschau;
class CExport;
class CImport_aus_Textdatei;

class COrdner_Konten : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;
    bool CanEdit() override { return false; }  // the folder is never dragged
    void EnsureDefaults() override;
    void TakeFreeNumbers() override;

    bool Status_in_Berichten_ausgeben = false;
    ChildList<CKonto> Konten;
    ChildList<CExport> Exporte;
    ChildList<CImport_aus_Textdatei> Importe;
    ChildList<CBericht_Vorschau> Vorschauen;
};
