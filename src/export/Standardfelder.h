// The properties that a new export writes and a new import reads, in their order.
#pragma once

#include "tree/CTreeEntry.h"

inline constexpr char Kontofelder[] =
    "ID, Externe ID, Bezeichnung, Kommentar, In Grafik anzeigen, negativ, SortStr, Schätzwert erstellen, "
    "Wert vom Vorjahr übernehmen, Wert des letzten Buchungsmonats, Einen festen Wert verwenden, Fester Wert, Trend, "
    "Vergleichsmonat, Vergleichszeitraum (Monate)";
inline constexpr char Klassenfelder[] = "ID, Bezeichnung, Kommentar in Berichten anzeigen, Kommentar";
inline constexpr char Kostenstellenfelder[] = "ID, Bezeichnung, Kommentar";

enum class Richtung { Export, Import };
// The fields of a booking, with one for each classification folder of the owner's project. An import gets none that can
// only be read.
std::vector<CString> GetBuchungsfelder(const CTreeEntry& owner, Richtung direction);
