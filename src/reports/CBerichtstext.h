// A text in a report: its first line is a heading, and what stands between two "$" is a formula. It may have a table of
// its own.
#pragma once

#include "reports/CBerichtelement.h"

struct CspUmbenannt;

class CBerichtstext : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    CString Text;
    ChildList<CBerichtelement> Berichteintraege;

private:
    bool AddToReport(CBericht_erstellen& request);
    void BenenneKontenUm(CspUmbenannt& renamed);
};
