// The folder in which old projects have their cost centres. No list of the tree takes it.
#pragma once

#include "classification/CKostenstelle.h"

class CExport;
class CImport_aus_Textdatei;

class COrdner_Kostenstelle : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;
    // This folder has no "Paste".
    bool OnCommand(int command) override;
    bool OnUpdateCommandUI(CCmdUI& command) override;

    ChildList<CKostenstelle> Kostenstellen;
    ChildList<CExport> Exporte;
    ChildList<CImport_aus_Textdatei> Importe;
};
