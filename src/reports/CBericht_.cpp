#include "reports/CBericht_.h"

#include "accounts/Kontojournal.h"
#include "bookings/Hauptbuch.h"
#include "output/Berichtsrahmen.h"
#include "output/CBericht.h"
#include "output/CBericht_Vorschau.h"
#include "reports/CKonto_Summe.h"
#include "reports/CKontoauswertung.h"
#include "resources/menus.h"
#include "resources/strings/evaluations.h"
#include "resources/strings/previews.h"
#include "util/Strings.h"

namespace {

bool IsSubtracted(const CKontoauswertung& a) { return a.negativ != (a.Faktor_verwenden && a.Faktor < 0); }

// The accounts that a sum counts twice, as its elements name them: each lies below another account of that sum, whose
// figures include it already. Where one of the two is added and the other subtracted, that is on purpose.
std::set<std::pair<CString, CString>> FindDoppelte(CBericht_& report) {
    std::set<std::pair<CString, CString>> found;
    ForEach<CKonto_Summe>(report, [&](CKonto_Summe& sum) {
        std::vector<const CKontoauswertung*> counted;
        ForEach<CKontoauswertung>(sum, [&](const CKontoauswertung& a) {
            if (a.GetKonto()) counted.push_back(&a);
        });
        for (auto below : counted)
            for (auto above : counted)
                if (below->GetKonto() != above->GetKonto() && below->GetKonto()->IsBelow(*above->GetKonto()) &&
                    IsSubtracted(*below) == IsSubtracted(*above))
                    found.emplace(below->GetCaption(), above->GetCaption());
    });
    return found;
}

}  // namespace

// clang-format off
const EntryType CBericht_::Type = Describe<CBericht_>("Bericht_")
    .displayName("Bericht ")
    .field("Bezeichnung", &CBericht_::Bezeichnung)
    .children("Bericht Vorschau", &CBericht_::BerichtVorschau).notStored()
    .children("Berichtstext", &CBericht_::Berichtstexte)
    .children("Berichteintrag", &CBericht_::Berichteintraege).oldTags(CBerichtelement::OldTags)
        .takes<CKontoauswertung>().takes<CKonto_Summe>()
    .record(1, "Bezeichnung, Berichteintrag, Berichteintrag:rest")
    .record(2).like(1).add("Berichtstext")
    .record(3, "Bezeichnung, Berichtstext, Berichteintrag")
    .record(4).like(3)
    .onToTop(CBericht_Vorschau::OfferBerichtOf<&CBericht_::BerichtVorschau, CBericht_>)
    .onToTop(&CBericht_::BuildReport)
    .menu(Menu::Bericht_);
// clang-format on

void CBericht_::EnsureDefaults() { CBericht_Vorschau::Ensure(*this, BerichtVorschau, {Str::ReportPreview}); }

bool CBericht_::BuildReport(CSetup_Bericht& request) {
    auto& bericht = request.Bericht;
    SetBerichtsrahmen(bericht, *this, false);
    AddUeberschriftPlain(bericht, Bezeichnung);
    AddBereichsauswahl(bericht, *this);
    CBericht_erstellen contents{{}, bericht};
    CBerichtelement::AddTabelle(*this, Berichteintraege, contents);
    ForEach<CKontoauswertung>(*this, [&](const CKontoauswertung& auswertung) {
        if (!auswertung.GetKonto()) contents.FehlendeKonten.insert(auswertung.GetCaption().Trimmed());
    });
    // Missing accounts count as 0, which must not pass for their balance. An empty text has not meant any account.
    for (auto& konto : contents.FehlendeKonten)
        if (!konto.empty()) bericht.AddText(FormatStr(LoadStr(Str::ReportAccountMissing), konto));
    for (auto& [below, above] : FindDoppelte(*this))
        bericht.AddText(FormatStr(LoadStr(Str::ReportCountsTwice), {below, above}));
    if (auto document = GetDocument())
        if (const int count = Hauptbuch::Get(*document).CountUnlesbare(contents.AltGelesen))
            bericht.AddText(UnlesbareStr(count));
    return true;
}
