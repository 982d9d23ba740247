// The folder that holds the project's booking groups and bookings.
#pragma once

#include "bookings/CBuchung.h"
#include "groups/CBuchungsgruppe.h"

class CExport;

class COrdner_Buchungen : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;
    // New bookings belong into groups; old files hold some here.
    bool CanAcceptChild(const EntryType& type) const override;
    // One closed booking or fixed group keeps it.
    bool CanDelete() override;
    // It stays where it is.
    bool CanEdit() override;
    std::string GetShownFromAbove() const override { return GetBelegverzeichnisUm(*this); }
    void KeepShown(const std::string& fromAbove) override { BehalteBelege(*this, fromAbove); }

    ChildList<CBuchung> Buchungen;
    ChildList<CBuchungsgruppe> Buchungsgruppen;
    ChildList<CExport> Exporte;
};
