// What the windows set and entries read.
#pragma once

#include "platform/COleDateTime.h"
#include "platform/CString.h"
#include "tree/WeakEntry.h"

class CTreeDocument;

struct Session {
    WeakEntry<> SelectedEntry;
    CTreeDocument* ActiveDocument = nullptr;
    // The date that new bookings start with: a whole day. Today until somebody sets it.
    COleDateTime g_Buchungsdatum;
    // "New booking" makes subordinate ones.
    bool g_bSubordinateBooking = false;
    // Entries keep the record version they were read with (switch NOUPDATE).
    bool g_bNoUpdate = false;
    // A text import is running.
    bool g_bImport = false;
    // The voucher that the viewer showed last, with its path: new bookings take it.
    CString g_strLastBeleg;
    // Ends of the account group that is being marked.
    WeakEntry<> AccountGroupBegin, AccountGroupEnd;

    Session();
};

extern Session g_Session;
