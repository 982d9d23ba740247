// The bookings on an account, newest first, below the old balance and the sum.
#pragma once

#include "accounts/Kontobuchungen.h"
#include "panes/EntryPane.h"

class CBuchungen_auf_Konto : public EntryPane {
public:
    CBuchungen_auf_Konto();

    void ShowEntry(CTreeEntry& account) override { ShowKontoBuchungen(account, COleDateTime::Null()); }
    // Lists the bookings up to `limit` if it is valid and the options say so, else up to now.
    void ShowKontoBuchungen(CTreeEntry& account, const COleDateTime& limit);

private:
    Contents GetContents(CTreeEntry& account) override;

    COleDateTime m_limit;
    Kontobuchungen m_bookings;
};
