// Messages and notices for the information panes. The frame installs them; tests record what comes.
#pragma once

#include "platform/CString.h"

class CFotoObjekt;
class COleDateTime;
class CTreeDocument;
class CTreeEntry;

// The pane that shows vouchers. Everybody goes through vouchers/Beleganzeige.h.
class VoucherViewer {
public:
    // Following: the selection has changed. A file that is on display then stays as the user has it, and another one
    // may start at full width.
    enum Showing { Asked, Following };

    virtual ~VoucherViewer() = default;
    virtual void ShowDocument(const CString& path, CFotoObjekt* object, Showing how) = 0;
    // The object whose markings are shown, and which gets those that the user draws.
    virtual void SetDocumentObject(CFotoObjekt* object) = 0;
    virtual void ShowPlaceholder() = 0;
    // The document itself, never a preview of it; empty for the placeholder.
    virtual CString GetShownFile() const = 0;
};

class Panes {
public:
    virtual ~Panes() = default;

    // The messages. An empty code or a null entry means any.
    virtual void AddMeldung(const CString& code, const CString& text, CTreeEntry* entry) = 0;
    virtual void RemoveMeldung(const CString& code, CTreeEntry* entry) = 0;
    // Checks run only while the messages are shown.
    virtual bool AreMeldungenShown() const = 0;

    // The error window: time and description.
    virtual void ShowError(const CString& text) = 0;
    // The filter's description in the caption bar. Empty: all bookings count, and the bar names the program.
    virtual void SetFilterText(const CString& text) = 0;
    // Shows the overview of bookings with what it finds for this text.
    virtual void SearchBookings(const CString& /*text*/) {}
    // Never null while the viewer is shown.
    virtual VoucherViewer* GetViewer() const { return nullptr; }
    virtual bool IsViewerShown() const { return false; }
    // Shows the viewer, with the voucher of the selected entry.
    virtual void ShowViewer() {}
    // Whether the viewer is neither behind another pane's tab nor folded away.
    virtual bool IsViewerInSight() const { return false; }
    // The list of vouchers shows this folder. A folder that it shows already is read again only when that is asked for.
    virtual void FillBelegList(const CString& /*folder*/, bool /*readAgain*/) {}
    // Whether the panes take each entry that is selected: with the option, and for a moment after a refresh.
    virtual bool FollowSelection() const;
    virtual void TakeSelection() {}  // now, whatever the option says
    // The pane (Pane::…) shows this account or booking from now on.
    virtual void ShowEntry(int /*pane*/, CTreeEntry& /*entry*/) {}
    // Brings the bookings on this account to the front: up to that moment or, where it is not valid, up to now.
    virtual void ShowBookingsUntil(CTreeEntry& /*account*/, const COleDateTime& /*limit*/) {}
    // Overviews fetch their rows again soon.
    virtual void Refresh() = 0;

    // Without installed panes nothing is shown, and no checks run.
    static Panes& Current();
    static void Install(Panes* panes);
};
