// Which voucher is on display, and how the viewer and the list of vouchers follow the selection.
#pragma once

#include "tree/Spider.h"

class CBuchung;
class CFotoObjekt;
class CTreeDocument;

// Shows the file, with the markings of `object` if one is given; new bookings then take the file. A voucher that was
// still waiting to be shown is dropped. A hidden viewer shows nothing.
void ShowBelegDocument(const CString& path, CFotoObjekt* object = nullptr);
// Like ShowBelegDocument, but a little later, so that stepping through rows loads only the last one: the job
// "jbShowDocument". A picture starts at full width where the options say so.
void PostShowDocument(const CString& path, CFotoObjekt* object);
// "Do not show documents": new bookings take none.
void HideBelegDocument();
// The project closes. The voucher that was shown while it was in front goes with it.
void HideBelegOf(const CTreeDocument& project);
// The path of the voucher on display. Empty when there is none, or the viewer is hidden.
CString GetShownBeleg();
// Like GetShownBeleg, for a button that takes the voucher. A hidden viewer is shown first, and gives nothing yet.
CString TakeShownBeleg();
// Opens the file with the desktop's program for it. Throws when the file is missing or can't be opened.
void OpenBelegDocument(const CString& path);

// The booking was selected: its voucher is shown soon, and its folder listed.
void FollowBuchung(CBuchung& booking);
// The job "jbBuchungSelected" alone, for the selected booking after a change of its figures.
void PostBuchungSelected(CBuchung& booking);
// Called when the selection leaves the booking: a voucher that still waits to be shown is dropped.
void RemoveBuchungSelected();

// The nearest group has its voucher folder read and listed.
struct CttZeigeBelegverzeichnis : CToTop {};
// Sends CttZeigeBelegverzeichnis from the selected entry, soon.
void PostBelegfensterAktualisieren();
