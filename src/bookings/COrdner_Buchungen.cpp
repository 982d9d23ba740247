#include "bookings/COrdner_Buchungen.h"

#include "util/Strings.h"

const EntryType COrdner_Buchungen::Type = Describe<COrdner_Buchungen>("Ordner_Buchungen")
                                              .displayName("Ordner Buchungen")
                                              .children("Buchungsgruppe", &COrdner_Buchungen::Buchungsgruppen)
                                              .children("Buchung", &COrdner_Buchungen::Buchungen)
                                              .sortedBy([](const CBuchung& b) { return b.GetSortKey(); }, true)
                                              .children("Export")
                                              .record(1, "Buchung")
                                              .record(2, "Buchung, Buchungsgruppe")
                                              .record(3, "Buchungsgruppe, Buchung, Export")
                                              .menu(1119);

CString COrdner_Buchungen::GetCaption() const { return LoadStr(1132); }
