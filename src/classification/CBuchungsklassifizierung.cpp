#include "classification/CBuchungsklassifizierung.h"

#include "bookings/CBuchung.h"
#include "tree/Changes.h"

// clang-format off
const ValueType CBuchungsklassifizierung::Type = DescribeValue<CBuchungsklassifizierung>("Buchungsklassifizierung")
    .field("Klasse", &CBuchungsklassifizierung::Klasse)
    .field("Wert", &CBuchungsklassifizierung::Wert)
    .field("ID", &CBuchungsklassifizierung::ID)
    .record(1, "Klasse, Wert, ID");
// clang-format on

void KostenstelleAlsKlassifizierung(CString& kostenstelle, std::vector<CBuchungsklassifizierung>& values) {
    auto isCostCentre = [](auto& value) { return value.Klasse == "Kostenstelle"; };
    if (!kostenstelle.Trim().empty() && std::ranges::none_of(values, isCostCentre))
        values.push_back({"Kostenstelle", kostenstelle});
}

// A new name is no change of the booking: what it counts for stays, and so does its edit lock.
void BenenneWerteUm(CTreeEntry& holder, std::vector<CBuchungsklassifizierung>& values,
                    const CspKlassifizierungBezeichnungGeaendert& change) {
    auto find = [&](auto names) {
        return std::find_if(values.begin(), values.end(), [&](auto& value) {
            return value.Klasse == change.Klasse && !value.Wert.Trimmed().empty() && names(value.Wert) &&
                   !change.IsTitelVergeben(value.Wert);
        });
    };
    auto value = find([&](const CString& text) { return text == change.AlterTitel; });
    // The number alone names the classification too, whatever follows it.
    if (value == values.end() && !change.AlteID.empty())
        value = find([&](const CString& text) { return (text + " ").starts_with(change.AlteID + " "); });
    if (value == values.end()) return;
    ChangeEntry(
        holder, [&] { value->Wert = change.NeuerTitel; }, ByCode);
}

void BenenneWerteUm(CTreeEntry& holder, std::vector<CBuchungsklassifizierung>& values,
                    const CspKlasseBezeichnungChanged& change) {
    auto isMeant = [&](auto& value) { return value.Klasse == change.AlterName; };
    if (std::none_of(values.begin(), values.end(), isMeant)) return;
    ChangeEntry(
        holder,
        [&] {
            for (auto& value : values)
                if (isMeant(value)) value.Klasse = change.NeuerName;
        },
        ByCode);
}

void BenenneFeldUm(CTreeEntry& field, CString& name, const CspKlasseBezeichnungChanged& change) {
    // "Date" names a booking's own property, whatever a folder is called.
    const auto isOwn = [](const CString& text) { return CBuchung::Type.HasProperty(text); };
    if (name != change.AlterName || isOwn(name) || isOwn(change.NeuerName)) return;
    ChangeEntry(
        field, [&] { name = change.NeuerName; }, ByCode);
}

// clang-format off
static const auto g_booking = Extend<CBuchung>()
    .onSpider([](CBuchung& b, CspKlassifizierungBezeichnungGeaendert& m) { BenenneWerteUm(b, b.Klassifizierungen, m); })
    .onSpider([](CBuchung& b, CspKlasseBezeichnungChanged& m) { BenenneWerteUm(b, b.Klassifizierungen, m); });
// clang-format on
