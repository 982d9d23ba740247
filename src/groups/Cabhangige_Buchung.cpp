#include "groups/Cabhangige_Buchung.h"

// clang-format off
const EntryType Cabhangige_Buchung::Type = Describe<Cabhangige_Buchung>("abhangige_Buchung")
    .displayName("abhängige Buchung")
    .record(1).noNoteInRecord();
// clang-format on
