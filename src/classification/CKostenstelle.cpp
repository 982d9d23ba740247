#include "classification/CKostenstelle.h"

#include "resources/menus.h"

// clang-format off
const EntryType CKostenstelle::Type = Describe<CKostenstelle>("Kostenstelle")
    .field("ID", &CKostenstelle::ID)
    .field("Bezeichnung", &CKostenstelle::Bezeichnung)
    .field("Kommentar", &CKostenstelle::Kommentar)
    .children("Kostenstelle", &CKostenstelle::Kostenstellen).sortedBy([](const CKostenstelle& k) { return k.ID; })
    .record(1, "ID, Bezeichnung, Kommentar")
    .record(2).like(1).add("Kostenstelle")
    .menu(Menu::Kostenstelle).named();
// clang-format on
