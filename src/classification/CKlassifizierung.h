// One class of a classification folder; classes nest. Bookings, the filter and lists know it by its title.
#pragma once

#include "tree/EntryType.h"

class CKlassifizierung : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;
    CMenu BuildContextMenu() override;
    void OnChanged(const CTreeEntry& before) override;
    CString GetScopeOf(const EntryType& child) const override {
        return GetParent() ? GetParent()->GetScopeOf(child) : CString();
    }

    CString ID, Bezeichnung;
    bool Kommentar_in_Berichten_anzeigen = false;
    CString Kommentar;
    ChildList<CKlassifizierung> Klassifizierungen;
};
