#include "rules/COrdner_Regel.h"

#include "resources/menus.h"
#include "resources/strings/account_rules.h"
#include "rules/Regeln.h"

// clang-format off
const EntryType COrdner_Regel::Type = Describe<COrdner_Regel>("Ordner_Regel")
    .displayName("Ordner Regel")
    .children("Wenn als Sollkonto verwendet", &COrdner_Regel::Sollregeln).newCommand(Cmd::RulesNewIfDebit)
    .children("Wenn als Habenkonto verwendet", &COrdner_Regel::Habenregeln).newCommand(Cmd::RulesNewIfCredit)
    .children("Wenn als Splitkonto verwendet", &COrdner_Regel::Splitregeln).newCommand(Cmd::RulesNewIfSplit)
    .record(1, "Wenn_als_Sollkonto_verwendet, Wenn_als_Habenkonto_verwendet")
    .record(2).like(1).add("Wenn_als_Splitkonto_verwendet")
    .menu(Menu::Ordner_Regel);
// clang-format on

CString COrdner_Regel::GetCaption() const { return LoadStr(Str::AccountRulesFolder); }

const ChildArray& COrdner_Regel::GetRegeln(Kontorolle role) const {
    if (role == Soll) return Sollregeln;
    if (role == Haben) return Habenregeln;
    return Splitregeln;
}

// An account passes a message that reaches it down into its folders, and lets it climb on to the account above.
namespace {

// Sends only to the rules for that role: every booking comes by here, with each of its accounts and all above them.
template <class Message>
void SendToRules(CKonto& konto, Kontorolle role, Message& message) {
    for (auto& folder : konto.Ordner_Regel)
        for (auto& rule : folder.GetRegeln(role).GetEntries()) rule->Spider(message);
}

template <Kontorolle Role>
void Apply(CKonto& konto, CttRegelanwenden<Role>& up) {
    CspRegelanwenden<Role> down{{}, up.Buchung};
    SendToRules(konto, Role, down);
}

template <Kontorolle Side>
void Check(CKonto& konto, CttCheckRegelSplit<Side>& up) {
    CspCheckRegelSplit<Side> down;
    down.Buchung = up.Buchung;
    SendToRules(konto, GetSplit(Side), down);
    if (!down.Ok) up.Text += down.Text, up.Ok = false;
}

// clang-format off
const auto g_account = Extend<CKonto>()
    .onToTop(Apply<Soll>)
    .onToTop(Apply<Haben>)
    .onToTop(Apply<SollSplit>)
    .onToTop(Apply<HabenSplit>)
    .onToTop(Check<Soll>)
    .onToTop(Check<Haben>);
// clang-format on

}  // namespace
