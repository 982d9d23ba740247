#include "reports/COrdner_Bericht.h"

#include "output/Berichtsrahmen.h"
#include "platform/CArchive.h"
#include "platform/Clock.h"
#include "resources/menus.h"
#include "resources/strings/reports.h"
#include "util/Dates.h"
#include "util/Strings.h"

// clang-format off
const EntryType COrdner_Bericht::Type = Describe<COrdner_Bericht>("Ordner_Bericht")
    .displayName("Ordner Bericht")
    .field("Bezeichnung", &COrdner_Bericht::Bezeichnung)
    .field("Kopfzeile links", &COrdner_Bericht::Kopfzeile_links)
    .field("Kopfzeile rechts", &COrdner_Bericht::Kopfzeile_rechts)
    .field("Fußzeile links", &COrdner_Bericht::Fuszeile_links)
    .field("Fußzeile rechts", &COrdner_Bericht::Fuszeile_rechts)
    .children("Bericht ", &COrdner_Bericht::Berichte)
    .children("Konto-Journal", &COrdner_Bericht::KontoJournale)
    .children("Bericht offene Posten", &COrdner_Bericht::BerichteOffenePosten)
    .oldItem("Daten",
        [](const COrdner_Bericht&, CArchive& archive) { archive << GetCurrentTime() << GetCurrentTime(); },
        [](COrdner_Bericht&, CArchive& archive) { COleDateTime dropped; archive >> dropped >> dropped; })
    .record(1)
    .record(2, "Daten, Bericht_")
    .record(3).like(2).add("Konto_Journal")
    .record(4).like(3).remove("Daten")
    .record(5, "Kopfzeile_links, Kopfzeile_rechts, Fuszeile_links, Fuszeile_rechts, Bericht_, Konto_Journal, Bericht_offene_Posten")
    .record(6, "Bezeichnung, Kopfzeile_links, Kopfzeile_rechts, Fuszeile_links, Fuszeile_rechts, Bericht_, Konto_Journal, "
        "Bericht_offene_Posten")
    .onToTop([](COrdner_Bericht& folder, CttKopfFusszeile& texts) {
        texts = {{}, folder.Kopfzeile_links, folder.Kopfzeile_rechts, folder.Fuszeile_links, folder.Fuszeile_rechts};
        return true;
    })
    .menu(Menu::Ordner_Bericht);
// clang-format on

CString COrdner_Bericht::GetCaption() const {
    return FormatStr(LoadStr(Str::ReportFolderCaption), Bezeichnung, FormatStyle::Printf);
}
