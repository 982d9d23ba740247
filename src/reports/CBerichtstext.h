// A text in a report: its first line is a heading, and a formula between two "$" gives way to its amount. It may have a
// table of its own.
#pragma once

#include <functional>

#include "reports/CBerichtelement.h"

struct CspUmbenannt;

class CBerichtstext : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    CString Text;
    ChildList<CBerichtelement> Berichteintraege;

private:
    struct Formel;
    // Replaces each formula, which lies on one line between two "$".
    CString ReplaceFormulas(const CString& text, const std::function<CString(const Formel&)>& replace) const;
    CString FillPlaceholders(const CString& text) const;
    bool AddToReport(CBericht_erstellen& request);
    void BenenneKontenUm(CspUmbenannt& renamed);
};
