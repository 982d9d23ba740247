// Which voucher is on display, and how the viewer and the list of vouchers follow the selection.
#pragma once

#include "tree/Spider.h"

class CBuchung;
class CFotoObjekt;
class CTreeDocument;

// Shows the file, with the markings of that entry if one is given; new bookings then take it. What was still waiting to
// be shown is dropped. A hidden viewer shows nothing.
void ShowBelegDocument(const CString& path, CFotoObjekt* object = nullptr);
// The same a little later, so that stepping through rows loads only the last one: the job "jbShowDocument". A picture
// starts at full width where the options say so.
void PostShowDocument(const CString& path, CFotoObjekt* object);
// "Do not show documents": new bookings take none.
void HideBelegDocument();
// The project closes. The voucher that was shown while it was in front goes with it.
void HideBelegOf(const CTreeDocument& project);
// Empty when there is none, or the viewer is hidden.
CString GetShownBeleg();
// The same for a button that takes it. A hidden viewer comes first, and gives nothing yet.
CString TakeShownBeleg();
// With the program that the desktop has for it. Throws when the file is missing or can't be opened.
void OpenBelegDocument(const CString& path);

// The booking was selected: its voucher is shown soon, and its folder listed.
void FollowBuchung(CBuchung& booking);
// The job "jbBuchungSelected" alone, for the selected booking after a change of its figures.
void PostBuchungSelected(CBuchung& booking);
// The selection leaves the booking: its voucher no longer comes.
void RemoveBuchungSelected();

// The nearest group has its voucher folder read and listed.
struct CttZeigeBelegverzeichnis : CToTop {};
// Sends that from the selected entry, soon.
void PostBelegfensterAktualisieren();
