// A rule of a group: its bookings lie between two days, both included. A bound that is not valid leaves its side open.
#pragma once

#include "tree/EntryType.h"

struct CspCheckRegelBuchungsgruppe;

class CEingeschrankter_Datumsbereich : public CTreeEntry {
public:
    CEingeschrankter_Datumsbereich();
    static const EntryType Type;
    CString GetCaption() const override;
    void SetDatum(const COleDateTime& date) override;

    COleDateTime Min__Datum, Max__Datum;

private:
    void CheckBuchung(CspCheckRegelBuchungsgruppe& check) const;
};
