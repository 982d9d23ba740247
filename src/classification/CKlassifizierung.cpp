#include "classification/CKlassifizierung.h"

#include "classification/COrdner_Klassifizierung.h"
#include "platform/Resources.h"
#include "resources/menus.h"
#include "util/Strings.h"

// clang-format off
const EntryType CKlassifizierung::Type = Describe<CKlassifizierung>("Klassifizierung")
    .field("ID", &CKlassifizierung::ID)
    .field("Bezeichnung", &CKlassifizierung::Bezeichnung)
    .field("Kommentar in Berichten anzeigen", &CKlassifizierung::Kommentar_in_Berichten_anzeigen)
    .field("Kommentar", &CKlassifizierung::Kommentar)
    .children("Klassifizierung", &CKlassifizierung::Klassifizierungen)
        .sortedBy([](const CKlassifizierung& k) { return k.ID; })
    .record(1, "ID, Bezeichnung, Kommentar, Klassifizierung")
    .record(2).like(1)
    .record(3).like(2).insertBehind("Bezeichnung", "Kommentar_in_Berichten_anzeigen")
    .menu(Menu::Klassifizierung).named();
// clang-format on

CString CKlassifizierung::GetCaption() const { return AppendSpaceIfNotEmpty(ID) + Bezeichnung; }

// The menu of the resource, without "insert child".
CMenu CKlassifizierung::BuildContextMenu() { return LoadMenuResource(Type.Menu); }

void CKlassifizierung::OnChanged(const CTreeEntry& before) {
    auto& old = static_cast<const CKlassifizierung&>(before);
    auto folder = FindParent<COrdner_Klassifizierung>();
    if (folder && GetTitle() != old.GetTitle()) folder->OnTitelGeaendert(*this, old);
}
