// The rules of an account. They concern the bookings on it and on the accounts below it.
#pragma once

#include "rules/CWenn_als_Splitkonto_verwendet.h"
#include "rules/Kontoregel.h"

class COrdner_Regel : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    ChildList<CWenn_als_Sollkonto_verwendet> Sollregeln;
    ChildList<CWenn_als_Habenkonto_verwendet> Habenregeln;
    ChildList<CWenn_als_Splitkonto_verwendet> Splitregeln;

    // The rules for an account that a booking uses in this role.
    const ChildArray& GetRegeln(Kontorolle role) const;
};
