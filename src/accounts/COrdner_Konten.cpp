#include "accounts/COrdner_Konten.h"

#include "accounts/Kontonummern.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "resources/strings/accounts.h"

// clang-format off
const EntryType COrdner_Konten::Type = Describe<COrdner_Konten>("Ordner_Konten")
    .displayName("Ordner Konten")
    .field("Status in Berichten ausgeben", &COrdner_Konten::Status_in_Berichten_ausgeben)
    .children("Konto", &COrdner_Konten::Konten).sortedBy([](const CKonto& k) { return k.GetSortStr(); })
    .children("Export", &COrdner_Konten::Exporte)
    .children("Import aus Textdatei", &COrdner_Konten::Importe)
    .children("Bericht Vorschau", &COrdner_Konten::Vorschauen).notStored()
    .record(1, "Konto:plain")
    .record(2, "Konto")
    .record(3, "Konto, Export")
    .record(4, "Konto, Export, Import_aus_Textdatei")
    .record(5, "Status_in_Berichten_ausgeben, Konto, Export, Import_aus_Textdatei")
    .menu(Menu::Ordner_Konten).image(Img::Ordner_Konten::Plain);
// clang-format on

CString COrdner_Konten::GetCaption() const { return LoadStr(Str::AccountsFolder); }

void COrdner_Konten::TakeFreeNumbers() { Kontonummern::TakeFree(*this); }
