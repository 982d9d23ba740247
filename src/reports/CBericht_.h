// A report that the user defines: a heading, texts, and a table of accounts and amounts. Its preview shows it.
#pragma once

#include "reports/CBerichtelement.h"

class CBericht_Vorschau;
class CBerichtstext;
struct CSetup_Bericht;

class CBericht_ : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }
    void EnsureDefaults() override;

    CString Bezeichnung;
    ChildList<CBericht_Vorschau> BerichtVorschau;
    ChildList<CBerichtstext> Berichtstexte;
    ChildList<CBerichtelement> Berichteintraege;

private:
    bool BuildReport(CSetup_Bericht& request);
};
