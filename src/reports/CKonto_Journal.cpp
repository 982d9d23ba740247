#include "reports/CKonto_Journal.h"

#include "resources/menus.h"
#include "resources/strings/journal_reports.h"
#include "resources/strings/previews.h"

using Journal = CKonto_Journal;

// clang-format off
const EntryType Journal::Type = Describe<Journal>("Konto_Journal")
    .displayName("Konto-Journal")
    .field("Bezeichnung", &Journal::Bezeichnung)
    .field("nur für Konto", &Journal::nur_fur_Konto)
    .fieldAt("Konto", [](Journal& j) -> auto& { return j.Konto.Ref; }).onlyWith("nur für Konto")
    .fieldAt("KontoId", [](Journal& j) -> auto& { return j.Konto.Id; }).recordOnly()
    .field("Anfangs-/Endbestand anzeigen", &Journal::Anfangs__Endbestand_anzeigen).onlyWith("nur für Konto")
    .field("Soll und Haben nicht anzeigen", &Journal::Soll_und_Haben_nicht_anzeigen).onlyWith("nur für Konto")
    .field("Negativ", &Journal::Negativ).onlyWith("Soll und Haben nicht anzeigen")
    .field("Kostenstelle ausgeben", &Journal::Kostenstelle_ausgeben)
    .field("maximale Zeichenanzahl Kostenstelle", &Journal::maximale_Zeichenanzahl_Kostenstelle).notInTexts()
    .field("Status ausgeben", &Journal::Status_ausgeben)
    .children("Bericht Vorschau", &Journal::Vorschauen).notStored()
    .property("Konto", &Journal::GetKontoText, [](Journal& j, const CString& text) { j.Konto = {}, j.Konto.Ref.SetText(text); })
    .record(1, "Bezeichnung, nur_fur_Konto, Konto, KontoId")
    .record(2).like(1).add("Kostenstelle_ausgeben")
    .record(3).like(2).add("maximale_Zeichenanzahl_Kostenstelle")
    .record(4).like(3).add("Status_ausgeben")
    .record(5).like(4).insertBehind("KontoId", "Anfangs__Endbestand_anzeigen")
    .record(6).like(5).insertBehind("Anfangs__Endbestand_anzeigen", "Soll_und_Haben_nicht_anzeigen, Negativ")
    .onToTop([](Journal& journal, CSetup_Bericht& request) { return journal.BuildBericht(request.Bericht), true; })
    .onToTop(CBericht_Vorschau::OfferBerichtOf<&Journal::Vorschauen, Journal>)
    .menu(Menu::Konto_Journal);
// clang-format on

CString Journal::GetCaption() const {
    if (!Bezeichnung.empty()) return Bezeichnung;
    return nur_fur_Konto && !Konto.Ref.GetText().empty() ? GetKontoText() : LoadStr(Str::AccountJournalCaption);
}

CString Journal::GetKontoText() const {
    auto konto = GetKonto();
    return konto ? konto->GetCaption() : Konto.Ref.GetText();
}

void Journal::EnsureDefaults() { CBericht_Vorschau::Ensure(*this, Vorschauen, {Str::ReportPreview}); }
