#include "classification/Klassenubersicht.h"

#include "util/Strings.h"

namespace {

const auto g_folder =
    Extend<COrdner_Klassifizierung>().onSpider([](COrdner_Klassifizierung& folder, CspUbersicht_Klassifizierung& m) {
        return m.Ordner.empty() || m.Ordner == folder.Bezeichnung;
    });

const auto g_class = Extend<CKlassifizierung>().onSpider([](CKlassifizierung& k, CspUbersicht_Klassifizierung& m) {
    if (ContainsNoCase(k.Bezeichnung, m.Suchtext) || ContainsNoCase(k.ID, m.Suchtext) ||
        ContainsNoCase(k.Kommentar, m.Suchtext))
        m.Klassifizierungen.push_back(&k);
});

}  // namespace
