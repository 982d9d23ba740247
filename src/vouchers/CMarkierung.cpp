#include "vouchers/CMarkierung.h"

#include "resources/menus.h"
#include "tree/Changes.h"

// clang-format off
const EntryType CMarkierung::Type = Describe<CMarkierung>("Markierung")
    .field("Bezeichnung", &CMarkierung::Bezeichnung)
    .field("x", &CMarkierung::x).notInTexts()
    .field("y", &CMarkierung::y).notInTexts()
    .field("x2", &CMarkierung::x2).notInTexts()
    .field("y2", &CMarkierung::y2).notInTexts()
    .record(1, "Bezeichnung, x, y, x2, y2")
    .menu(Menu::Markierung);
// clang-format on

void CMarkierung::SetRect(int fromX, int fromY, int toX, int toY) {
    ChangeEntry(*this, [&] { x = fromX, y = fromY, x2 = toX, y2 = toY; });
}
