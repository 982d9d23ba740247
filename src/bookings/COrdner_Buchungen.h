// The folder that holds the project's booking groups and bookings.
#pragma once

#include "bookings/CBuchung.h"
#include "groups/CBuchungsgruppe.h"

class CExport;

class COrdner_Buchungen : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;
    // New bookings belong into groups; only old files hold bookings right in this folder.
    bool CanAcceptChild(const EntryType& type) const override;
    // A single closed booking or fixed group keeps the folder from being deleted.
    bool CanDelete() override;
    // The folder can't be moved, unless the switch ENTSPERREN is set.
    bool CanEdit() override;
    std::string GetShownFromAbove() const override { return GetBelegverzeichnisUm(*this); }
    void KeepShown(const std::string& fromAbove) override { BehalteBelege(*this, fromAbove); }

    ChildList<CBuchung> Buchungen;
    ChildList<CBuchungsgruppe> Buchungsgruppen;
    ChildList<CExport> Exporte;
};
