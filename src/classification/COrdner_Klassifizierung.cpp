#include "classification/COrdner_Klassifizierung.h"

#include "util/Strings.h"

const EntryType COrdner_Klassifizierung::Type =
    Describe<COrdner_Klassifizierung>("Ordner_Klassifizierung")
        .displayName("Ordner Klassifizierung")
        .field("Bezeichnung", &COrdner_Klassifizierung::Bezeichnung)
        .field("Filtern", &COrdner_Klassifizierung::Filtern)
        .field("Auswahl", &COrdner_Klassifizierung::Auswahl)
        .children("Klassifizierung", &COrdner_Klassifizierung::Klassifizierungen)
        .sortedBy([](const CKlassifizierung& k) { return k.ID; })
        .children("Export")
        .children("Import aus Textdatei")
        .record(1, "Bezeichnung, Klassifizierung:plain")
        .record(2, "Bezeichnung, Filtern, int=0, Auswahl, Klassifizierung:plain")
        .record(3)
        .like(2)
        .add("Export, Import_aus_Textdatei")
        .record(4)
        .like(3)
        .replace("Klassifizierung:plain", "Klassifizierung")
        .record(5)
        .like(4)
        .remove("int=0")
        .menu(1698)
        .named();

CString COrdner_Klassifizierung::GetCaption() const { return FormatStr(LoadStr(1710), Bezeichnung); }

CKlassifizierung* COrdner_Klassifizierung::GetAuswahl() {
    CKlassifizierung* found = nullptr;
    ForEach<CKlassifizierung>(*this, [&](CKlassifizierung& k) {
        if (!found && k.GetTitle() == Auswahl) found = &k;
        return !found;
    });
    return found;
}

std::vector<CString> COrdner_Klassifizierung::GetTitles() {
    std::vector<CString> titles;
    ForEach<CKlassifizierung>(*this, [&](CKlassifizierung& entry) { titles.push_back(entry.GetTitle()); });
    return titles;
}
