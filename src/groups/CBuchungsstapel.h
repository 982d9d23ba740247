// One run of bookings. They carry its ID, and are locked while another batch is the current one.
#pragma once

#include "tree/EntryType.h"

class CEingeschrankter_Datumsbereich;
class CKonto_ausschliesen;
class CSoll__Habenkonto_ubernehmen;

class CBuchungsstapel : public CTreeEntry {
public:
    CBuchungsstapel();
    static const EntryType Type;
    CString GetCaption() const override;
    int GetImage() const override;

    CString Bezeichnung;
    COleDateTime Datum;
    bool geschlossen = false;  // only a mark: it locks nothing
    COleDateTime geschlossen_am;
    int ID = 0;  // stays 0 where a file has none: that is the batch of its bookings
    // These rules are kept and shown, but no booking asks them.
    ChildList<CEingeschrankter_Datumsbereich> Datumsbereiche;
    ChildList<CSoll__Habenkonto_ubernehmen> Ubernahmen;
    ChildList<CKonto_ausschliesen> Ausschlusse;

    // Whether batches may be deleted and marked as closed.
    static bool IsVerwaltungErlaubt();
    bool CanDelete() override { return IsVerwaltungErlaubt(); }
    bool OnUpdateCommandUI(CCmdUI& command) override;
    void OnInserted() override;
    void SetDatum(const COleDateTime& date) override;
};
