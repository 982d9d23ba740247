#include "classification/CKlassifizierungsverweis.h"

#include "platform/Resources.h"
#include "resources/menus.h"
#include "resources/strings/classification.h"

// clang-format off
const EntryType CKlassifizierungsverweis::Type = Describe<CKlassifizierungsverweis>("Klassifizierungsverweis")
    .field("filtern", &CKlassifizierungsverweis::filtern)
    .field("Ordner Klassifizierung", &CKlassifizierungsverweis::Ordner).onlyWith("filtern")
    .field("Ordner KlassifizierungId", &CKlassifizierungsverweis::OrdnerId).recordOnly()
    .field("Klassifizierung", &CKlassifizierungsverweis::Klassifizierung).onlyWith("filtern")
    .field("KlassifizierungId", &CKlassifizierungsverweis::KlassifizierungId).recordOnly()
    .record(1, "filtern, Ordner_Klassifizierung, Ordner_KlassifizierungId, Klassifizierung, KlassifizierungId")
    .menu(Menu::Klassifizierungsverweis).inAnyList();
// clang-format on

CString CKlassifizierungsverweis::GetCaption() const { return LoadStr(Str::ClassificationReference); }
