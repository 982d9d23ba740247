// What all reports of a project have around their contents.
#pragma once

#include "tree/CTreeEntry.h"

class CBericht;

// Answered by a reports folder. The texts may hold the project's placeholders.
struct CttKopfFusszeile : CToTop {
    CString Kopfzeile_links, Kopfzeile_rechts, Fusszeile_links, Fusszeile_rechts;
};

// The project adds a table of what it is filtered by, if it is.
struct CBereichsauswahlInDenBericht : CToTop {
    CBericht& Bericht;
};

// Borders and font size from the options; header and footer from the reports folder above the owner, else from the
// project's first one. The header can begin with the owner's caption.
void SetBerichtsrahmen(CBericht& bericht, const CTreeEntry& owner, bool withCaption = true);
// Says why the report is not complete. The text stands in the report, and is shown when its preview is selected.
void AddMeldung(CBericht& bericht, const CString& text);
void AddBereichsauswahl(CBericht& bericht, const CTreeEntry& owner);
// A heading from the books, which is shown as it is.
void AddUeberschriftPlain(CBericht& bericht, const CString& text);
// A text from the books as most tables show it: a double quote is an apostrophe.
CString WithApostrophes(CString text);
