// The folder of bookmarks and templates, in the project or in a booking group.
#pragma once

#include "templates/CLesezeichen.h"
#include "templates/CMuster.h"

class CExport;

class COrdner_Muster : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    ChildList<CLesezeichen> Lesezeichen;
    ChildList<CMuster> Muster;
    ChildList<CExport> Exporte;
};

// The folder that serves an entry: the first one of the nearest group that has any, else the project's first.
struct CGetMusterOrdner : CToTop {
    COrdner_Muster* Ordner = nullptr;
};

// The folder that gets one of these requests makes a template or a bookmark, and selects it.
struct CBuchung_als_Muster : CSpider {
    const CBuchung& Buchung;
};
struct CKonto_als_Lesezeichen : CSpider {
    const CKonto& Konto;
};
struct CBuchungsgruppe_als_Lesezeichen : CSpider {
    const CBuchungsgruppe& Buchungsgruppe;
};
