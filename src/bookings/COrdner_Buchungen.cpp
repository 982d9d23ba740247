#include "bookings/COrdner_Buchungen.h"

#include "bookings/Nachrichten.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "resources/strings/bookings.h"
#include "util/CommandLine.h"

// clang-format off
const EntryType COrdner_Buchungen::Type = Describe<COrdner_Buchungen>("Ordner_Buchungen")
    .displayName("Ordner Buchungen")
    .children("Buchungsgruppe", &COrdner_Buchungen::Buchungsgruppen)
    .children("Buchung", &COrdner_Buchungen::Buchungen)
        .sortedBy([](const CBuchung& b) { return b.GetSortKey(); }, true)
    .children("Export", &COrdner_Buchungen::Exporte)
    .record(1, "Buchung")
    .record(2, "Buchung, Buchungsgruppe")
    .record(3, "Buchungsgruppe, Buchung, Export")
    .menu(Menu::Ordner_Buchungen).image(Img::Ordner_Buchungen::Plain);
// clang-format on

bool COrdner_Buchungen::CanAcceptChild(const EntryType& type) const {
    return !type.IsKindOf(CBuchung::Type) && CTreeEntry::CanAcceptChild(type);
}

bool COrdner_Buchungen::CanDelete() { return IstLoeschbar(*this) && CTreeEntry::CanDelete(); }

bool COrdner_Buchungen::CanEdit() { return HasCommandLineSwitch("ENTSPERREN"); }

CString COrdner_Buchungen::GetCaption() const { return LoadStr(Str::BookingsFolder); }
