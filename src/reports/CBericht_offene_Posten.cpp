#include "reports/CBericht_offene_Posten.h"

#include "accounts/Kontojournal.h"
#include "output/Berichtsrahmen.h"
#include "output/CBericht.h"
#include "reports/Buchungstabelle.h"
#include "resources/menus.h"
#include "resources/strings/journal_reports.h"
#include "resources/strings/previews.h"
#include "resources/strings/wording.h"
#include "tree/Changes.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Strings.h"

using Posten = CBericht_offene_Posten;

namespace {

bool ShowsColumn(const Posten& report) {
    return std::ranges::any_of(report.OPklassifizierungpArray, &COPklassifizierung::ausgeben);
}

void FollowFolder(Posten& report, CspKlasseBezeichnungChanged& change) {
    for (auto& column : report.OPklassifizierungpArray)
        if (column.Klassifizierung == change.AlterName)
            ChangeEntry(
                report, [&] { column.Klassifizierung = change.NeuerName; }, ByCode);
}

}  // namespace

// clang-format off
const ValueType COPklassifizierung::Type = DescribeValue<COPklassifizierung>("OPklassifizierung")
    .field("Klassifizierung", &COPklassifizierung::Klassifizierung)
    .field("ausgeben", &COPklassifizierung::ausgeben)
    .field("maximale Zeichenanzahl", &COPklassifizierung::maximale_Zeichenanzahl)
    .record(1, "Klassifizierung, ausgeben, maximale_Zeichenanzahl");

const EntryType Posten::Type = Describe<Posten>("Bericht_offene_Posten")
    .displayName("Bericht offene Posten")
    .field("Kostenstelle ausgeben", &Posten::Kostenstelle_ausgeben)
    .field("maximale Zeichenanzahl Kostenstelle", &Posten::maximale_Zeichenanzahl_Kostenstelle).notInTexts()
    .field("OPklassifizierung", &Posten::OPklassifizierungpArray).storedOnlyIf(ShowsColumn)
    .children("Bericht Vorschau", &Posten::Vorschauen).notStored()
    .record(1)
    .record(2, "Kostenstelle_ausgeben, maximale_Zeichenanzahl_Kostenstelle")
    .record(3).like(2).add("OPklassifizierung")
    .onToTop([](Posten& report, CSetup_Bericht& request) { return report.BuildBericht(request.Bericht), true; })
    .onSpider(FollowFolder)
    .onToTop(CBericht_Vorschau::OfferBerichtOf<&Posten::Vorschauen, Posten>)
    .menu(Menu::Bericht_offene_Posten).pastedInto();  // where nothing is taken
// clang-format on

CString Posten::GetCaption() const { return LoadStr(Str::OpenItemsReportCaption); }

void Posten::EnsureDefaults() { CBericht_Vorschau::Ensure(*this, Vorschauen, {Str::ReportPreview}); }

void Posten::BuildBericht(CBericht& bericht) const {
    SetBerichtsrahmen(bericht, *this, false);
    bericht.AddUeberschrift(GetCaption());
    AddBereichsauswahl(bericht, *this);
    if (!GetDocument()) return;

    std::vector<Buchungstabelle::Klasse> klassen;
    for (auto& [name, shown, length] : OPklassifizierungpArray)
        if (shown) klassen.push_back({name, TruncateStr(name, length), length, CB_Tabelle::NumbersRight});
    Buchungstabelle table(bericht,
                          {{"Datum", Str::OpenItemsReportDate, CB_Tabelle::Left},
                           {"Nr", Str::OpenItemsReportNumber, CB_Tabelle::NumbersRight},
                           {"Text", Str::OpenItemsReportText, CB_Tabelle::Left},
                           {"Soll", Str::OpenItemsReportDebit},
                           {"Sollkonto", Str::OpenItemsReportDebitAccount, CB_Tabelle::RightApart},
                           {"Habenkonto", Str::OpenItemsReportCreditAccount, CB_Tabelle::RightApart}},
                          std::move(klassen));
    const auto items = Hauptbuch::Get(*GetDocument()).GetOffenePosten();
    for (auto& [booking, amount] : items) {
        table.AddRow({DateStr(booking->GetDatum()), booking->GetBelegnummer(),
                      CutBuchungstext(booking->GetBuchungstextAufgeloest()), CentsStr(amount),
                      booking->GetKontonummer(Soll), booking->GetKontonummer(Haben)});
        table.AddKlassen(*booking);
    }
    auto [sum, unlesbare] = Hauptbuch::AddUp(items);
    table.AddSumRow({"", "", LoadStr(Str::Total), CentsStr(sum)});
    // The open items from before the date range: in January, last year's.
    if (const auto before = Hauptbuch::Get(*GetDocument()).GetOffenePosten(true); !before.empty()) {
        const auto [left, unreadable] = Hauptbuch::AddUp(before);
        unlesbare += unreadable;
        bericht.AddText(FormatStr(LoadStr(before.size() == 1 ? Str::OpenItemBefore : Str::OpenItemsBefore),
                                  {IntStr(static_cast<int>(before.size())), CentsStr(left)}));
    }
    if (unlesbare) bericht.AddText(UnlesbareStr(unlesbare));
}
