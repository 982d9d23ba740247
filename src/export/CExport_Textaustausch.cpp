#include "export/CExport_Textaustausch.h"

#include "resources/menus.h"

// clang-format off
const EntryType CExport_Textaustausch::Type = Describe<CExport_Textaustausch>("Export_Textaustausch")
    .displayName("Export Textaustausch")
    .field("suchen_nach", &CExport_Textaustausch::suchen_nach)
    .field("ersetzen_mit", &CExport_Textaustausch::ersetzen_mit)
    .record(1, "suchen_nach, ersetzen_mit")
    .menu(Menu::Export_Textaustausch);
// clang-format on
