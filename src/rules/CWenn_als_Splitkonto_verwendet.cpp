#include "rules/CWenn_als_Splitkonto_verwendet.h"

#include "resources/menus.h"
#include "resources/strings/account_rules.h"
#include "rules/Regeln.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

using Splitregel = CWenn_als_Splitkonto_verwendet;

// Unlike the other rules, this one overwrites the percentage, so the last one on the way decides.
template <Kontorolle Role>
void Apply(Splitregel& rule, CspRegelanwenden<Role>& message) {
    message.Buchung.Split[GetSeite(Role)] = rule.Prozentsatz;
}

template <Kontorolle Side>
void Check(Splitregel& rule, CspCheckRegelSplit<Side>& message) {
    if (message.Buchung->Split[Side] == rule.Prozentsatz) return;
    // A new rule demands nothing yet.
    if (rule.IsNewEntry() && rule.Prozentsatz == 0) return;
    const CString text = LoadStr(Side == Soll ? Str::DebitSplitMustBe : Str::CreditSplitMustBe);
    message.Beanstande(FormatStr(text, DoubleStr({}, 2, rule.Prozentsatz) + "%", FormatStyle::Printf));
}

}  // namespace

// clang-format off
const EntryType Splitregel::Type = Describe<Splitregel>("Wenn_als_Splitkonto_verwendet")
    .displayName("Wenn als Splitkonto verwendet")
    .field("Prozentsatz", &Splitregel::Prozentsatz).exactInXml()
    .record(1, "Prozentsatz")
    .onSpider(Apply<SollSplit>)
    .onSpider(Apply<HabenSplit>)
    .onSpider(Check<Soll>)
    .onSpider(Check<Haben>)
    .menu(Menu::Wenn_als_Splitkonto_verwendet);
// clang-format on

CString Splitregel::GetCaption() const { return LoadStr(Str::IfSplitAccount); }
