// Says for one classification folder which of its classifications a booking belongs to. Both are named by text.
#pragma once

#include <algorithm>
#include <vector>

#include "tree/CTreeEntry.h"
#include "tree/TypeTable.h"

class CBuchungsklassifizierung {
public:
    static const ValueType Type;
    CString Klasse;  // the folder's name
    CString Wert;    // the classification's title; a single blank stands for "none yet"
    int ID = 0;
};

// Old records name a cost centre, which is a value of the class "Kostenstelle" now, unless there is one already.
void KostenstelleAlsKlassifizierung(CString& kostenstelle, std::vector<CBuchungsklassifizierung>& values);

// A classification bears a new title.
struct CspKlassifizierungBezeichnungGeaendert : CSpider {
    static constexpr bool Evaluates = false;
    CString Klasse;  // the name of its folder
    CString AlteID, AlterTitel, NeuerTitel;
    std::vector<CString> AndereTitel;  // of the folder's other classifications: their values stay
    bool IsTitelVergeben(const CString& title) const {
        return std::find(AndereTitel.begin(), AndereTitel.end(), title) != AndereTitel.end();
    }
};

// A classification folder bears a new name.
struct CspKlasseBezeichnungChanged : CSpider {
    static constexpr bool Evaluates = false;
    CString AlterName, NeuerName;
};

// How entries that hold such values answer both messages. An entry that the change does not concern is left alone.
void BenenneWerteUm(CTreeEntry& holder, std::vector<CBuchungsklassifizierung>& values,
                    const CspKlassifizierungBezeichnungGeaendert& change);
void BenenneWerteUm(CTreeEntry& holder, std::vector<CBuchungsklassifizierung>& values,
                    const CspKlasseBezeichnungChanged& change);
// Renames a field of an export or import that bears the folder's name.
void BenenneFeldUm(CTreeEntry& field, CString& name, const CspKlasseBezeichnungChanged& change);
