// Messages and notices for the information panes. The frame installs them; tests record what comes.
#pragma once

#include "platform/CString.h"

class CTreeDocument;
class CTreeEntry;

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
    // Overviews fetch their rows again soon.
    virtual void Refresh() = 0;

    // Without an installed one nothing is shown, and no checks run.
    static Panes& Current();
    static void Install(Panes* panes);
};
