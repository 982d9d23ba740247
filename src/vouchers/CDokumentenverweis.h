// A further voucher of a booking, or one of a group, under a name and with a comment.
#pragma once

#include "tree/EntryType.h"
#include "vouchers/CFotoObjekt.h"

class CDokumentenverweis : public CFotoObjekt {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung.empty() ? Dokument : Bezeichnung; }
    int GetImage() const override;
    void OnSelected() override;
    void CheckEntry() override;
    bool CanAcceptChild(const EntryType& type) const override;
    // The reference of a locked booking keeps its file, and takes no markings.
    bool IsOfLockedBooking() const;

    CString Bezeichnung, Kommentar;
};
