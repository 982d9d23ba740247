// A condition below a column of an export: only entries whose value in that column meets it get a row.
#pragma once

#include "tree/EntryType.h"

class CBedingung : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Beziehung + " " + Wert; }

    CString Beziehung = "=", Wert;

    static std::vector<CString> GetBeziehungen();
    // Compares as texts, byte by byte; for more or less, amounts and dates by their value. Empty for a relation that is
    // none of GetBeziehungen: it lets everything pass.
    using Test = std::function<bool(const CString& value)>;
    Test MakeTest() const;
};
