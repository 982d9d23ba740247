// The list of classes that can be searched.
#pragma once

#include "classification/COrdner_Klassifizierung.h"

// Collects the classes of every level whose name, number or comment contains the text. An empty text finds all.
struct CspUbersicht_Klassifizierung : CSpider {
    CString Ordner;  // only in folders of this name; empty: in all
    CString Suchtext;
    std::vector<CKlassifizierung*> Klassifizierungen;
};
