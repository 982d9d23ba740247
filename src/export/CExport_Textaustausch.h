// Search and replace in the cells of one column of an export.
#pragma once

#include "tree/EntryType.h"

class CExport_Textaustausch : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return "\"" + suchen_nach + "\" -> \"" + ersetzen_mit + "\""; }

    CString suchen_nach, ersetzen_mit;
};
