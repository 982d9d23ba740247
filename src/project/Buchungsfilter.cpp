#include "project/Buchungsfilter.h"

#include "classification/COrdner_Klassifizierung.h"
#include "project/CProjekt.h"
#include "util/Dates.h"

Buchungsfilter::Buchungsfilter(const CProjekt& project)
    : m_hasRange(project.Datumsbereich),
      m_needsCostCentre(project.Filtern_nach_Kostenstelle && project.Kostenstelle_ID != 0) {
    if (m_hasRange && project.min__Datum.IsValid()) m_from = project.min__Datum;
    if (m_hasRange && project.max__Datum.IsValid()) m_to = project.max__Datum;
    for (auto& folder : project.Ordner_Klassifizierung) {
        if (!folder.Filtern) continue;
        auto& klasse = m_klassen.emplace_back(Klasse{folder.Bezeichnung, {}});
        auto selected = folder.GetAuswahl();
        if (!selected) continue;
        klasse.Zugelassen.insert(selected->GetTitle());
        ForEach<CKlassifizierung>(*selected, [&](CKlassifizierung& k) { klasse.Zugelassen.insert(k.GetTitle()); });
    }
}

// A folder without a selected class lets nothing pass. One value outside the class is enough to keep a booking out.
bool Buchungsfilter::Klasse::Passes(const CBuchung& booking) const {
    if (Zugelassen.empty()) return false;
    bool found = false;
    for (auto& value : booking.Klassifizierungen) {
        if (value.Klasse != Name) continue;
        if (value.Wert.empty() || !Zugelassen.contains(value.Wert)) return false;
        found = true;
    }
    return found;
}

bool Buchungsfilter::PassesWithoutDate(const CBuchung& booking) const {
    // Old files don't say which cost centre: any will do.
    if (m_needsCostCentre && booking.KostenstelleId == 0) return false;
    return std::all_of(m_klassen.begin(), m_klassen.end(), [&](auto& klasse) { return klasse.Passes(booking); });
}

bool Buchungsfilter::IsImFilter(const CBuchung& booking) const {
    const COleDateTime date = booking.GetDatum();
    return date.IsValid() && IsDateInRange(date, m_from, m_to) && PassesWithoutDate(booking);
}

bool Buchungsfilter::IsVorDatumsbereich(const CBuchung& booking) const {
    if (m_hasRange) {
        const COleDateTime date = booking.GetDatum();
        if (!date.IsValid()) return true;
        if (IsNewerOrEqual(date, m_from)) return false;
    }
    return PassesWithoutDate(booking);
}

bool Buchungsfilter::Apply(CBuchung& booking) const {
    const bool inFilter = IsImFilter(booking), before = IsVorDatumsbereich(booking);
    const bool changed = inFilter != booking.IstImFilter || before != booking.IstVorDatumsbereich;
    booking.IstImFilter = booking.IstAenderbar = inFilter;
    booking.IstVorDatumsbereich = before;
    return changed;
}
