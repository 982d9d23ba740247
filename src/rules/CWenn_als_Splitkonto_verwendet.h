// "If used as a split account": the percentage of every split that goes to the account.
#pragma once

#include "tree/EntryType.h"

class CWenn_als_Splitkonto_verwendet : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    double Prozentsatz = 0;
};
