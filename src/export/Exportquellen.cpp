#include "export/Exportquellen.h"

#include <set>

#include "accounts/COrdner_Konten.h"
#include "bookings/Buchungsexport.h"
#include "bookings/COrdner_Buchungen.h"
#include "classification/COrdner_Klassifizierung.h"
#include "classification/COrdner_Kostenstelle.h"
#include "export/Exporttabelle.h"
#include "export/Standardfelder.h"
#include "groups/CBuchungsgruppe.h"
#include "platform/Resources.h"
#include "project/CProjekt.h"
#include "resources/strings/bookings.h"
#include "resources/strings/export.h"
#include "templates/CMuster.h"
#include "templates/COrdner_Muster.h"

CExport_Feld& CExport_AddExportfield::Add(const CString& name) {
    auto& field = static_cast<CExport_Feld&>(*Felder.emplace_back(std::make_unique<CExport_Feld>()));
    field.Feldname = name;
    return field;
}

namespace {

// The rows

template <class T>
struct CspExport : CSpider {
    CDoExport& Run;
};

template <class T>
void WriteRows(T& entry, CspExport<T>& walk) {
    if (walk.Run.Output.Passes(entry)) walk.Run.Output.WriteRow(entry);
}

template <>
void WriteRows(CBuchung& booking, CspExport<CBuchung>& walk) {
    auto& output = walk.Run.Output;
    const Exportmangel lack = WriteExportzeilen(
        booking, walk.Run.Extra1, [&](const CBuchung& row) { return output.Passes(row); },
        [&](const CBuchung& row) { output.WriteRow(row); });
    if (lack == Exportmangel::Betrag) ++walk.Run.Unlesbar;
    if (lack == Exportmangel::Konto) ++walk.Run.OhneKonto;
}

template <class T>
bool DoExport(CTreeEntry& owner, CDoExport& run) {
    // The walk itself sees only the groups from the owner down.
    if (!owner.IsEvaluatedWithAllAbove()) return true;
    run.Output.Prepare(T());
    CspExport<T> walk{{}, run};
    owner.Spider(walk);
    if (!walk.LeftOut.empty()) throw CException(walk.LeftOut.front());
    return true;
}

// The columns

// What a tax adviser needs.
constexpr StringId MainColumns[] = {Str::PropertyAmount,       Str::PropertySide, Str::PropertyCreditNumber,
                                    Str::PropertyDebitNumber,  Str::PropertyDate, Str::PropertyText,
                                    Str::PropertyVoucherNumber};

// Each name comes once: somebody who edits the file must not wonder which of two cells counts. Below the folder of all
// bookings, only the main columns are switched on, and the text is cut.
template <class Owner>
bool AddBuchungsspalten(Owner& owner, CExport_AddExportfield& columns) {
    constexpr bool forAdviser = std::is_same_v<Owner, COrdner_Buchungen>;
    std::set<CString> taken;
    for (auto id : MainColumns) {
        columns.Add(LoadStr(id)).Zeichenanzahl_begrenzen = forAdviser && id == Str::PropertyText;
        taken.insert(LoadStr(id));
    }
    for (auto& name : GetBuchungsfelder(owner, Richtung::Export))
        if (taken.insert(name).second) columns.Add(name).exportieren = !forAdviser;
    return true;
}

auto AddColumns(const char* names) {
    return [names](CTreeEntry&, CExport_AddExportfield& columns) {
        for (auto& name : SplitNames(names)) columns.Add(name);
        return true;
    };
}

void OfferSplitRows(CTreeEntry&, CGetExportExtraoption& options) {
    options.Captions[0] = LoadStr(Str::ExportSplitRows);
}

// clang-format off
const auto g_bookings = Extend<COrdner_Buchungen>()
    .onToTop(DoExport<CBuchung>).onToTop(AddBuchungsspalten<COrdner_Buchungen>).onToTop(OfferSplitRows);
const auto g_group = Extend<CBuchungsgruppe>()
    .onToTop(DoExport<CBuchung>).onToTop(AddBuchungsspalten<CBuchungsgruppe>).onToTop(OfferSplitRows);
const auto g_booking = Extend<CBuchung>().onSpider(WriteRows<CBuchung>);

const auto g_accounts = Extend<COrdner_Konten>().onToTop(DoExport<CKonto>).onToTop(AddColumns(Kontofelder));
const auto g_account = Extend<CKonto>().onSpider(WriteRows<CKonto>);

const auto g_classes = Extend<COrdner_Klassifizierung>().onToTop(DoExport<CKlassifizierung>)
    .onToTop(AddColumns(Klassenfelder));
const auto g_class = Extend<CKlassifizierung>().onSpider(WriteRows<CKlassifizierung>);

const auto g_centres = Extend<COrdner_Kostenstelle>().onToTop(DoExport<CKostenstelle>)
    .onToTop(AddColumns(Kostenstellenfelder));
const auto g_centre = Extend<CKostenstelle>().onSpider(WriteRows<CKostenstelle>);

const auto g_templates = Extend<COrdner_Muster>().onToTop(DoExport<CMuster>).onToTop(AddColumns(
    "Kostenstelle, Bezeichnung, Kommentar, Buchungstext übernehmen, Datum übernehmen, BuchungsklassifizierungpArray, "
    "Buchungstext, Belegnummer, Belegnummer übernehmen, Betrag_als_Zahl, Betrag aus Kontosaldo bestimmen, "
    "Kontensaldo, negativ, Formel, SBetrag, Soll, Haben, Soll Split, SollSplit, Haben Split, HabenSplit, "
    "ist offener Posten, Belegnummer vergeben, folgende Buchungen sind untergeordnete Buchungen"));
const auto g_template = Extend<CMuster>().onSpider(WriteRows<CMuster>);
// clang-format on

}  // namespace
