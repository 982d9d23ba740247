// The reports of the accounts: the journal of each, the three lists of their folder, and printing all journals.
#include "accounts/COrdner_Konten.h"
#include "accounts/Kontojournal.h"
#include "bookings/Hauptbuch.h"
#include "output/Berichtsrahmen.h"
#include "output/CBericht.h"
#include "output/CBericht_Vorschau.h"
#include "output/Printing.h"
#include "resources/menus.h"
#include "resources/strings/previews.h"
#include "resources/strings/wording.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Strings.h"

namespace {

// The first columns hold texts, the others numbers.
CB_Tabelle& AddTable(CBericht& bericht, int textColumns, std::initializer_list<StringId> heads) {
    auto& table = bericht.AddEintrag(std::make_unique<CB_Tabelle>(static_cast<int>(heads.size())));
    for (int column = 0; StringId head : heads) {
        table.SetColumn(column, {}, LoadStr(head), column < textColumns ? CB_Tabelle::Left : CB_Tabelle::Right);
        ++column;
    }
    return table;
}

CString Amount(int64_t cents) { return BetragStrOrEmpty(FromCents(cents)); }

void AddLeftOut(CBericht& bericht, int count) {
    if (count > 0) bericht.AddText(UnlesbareStr(count));
}

void FillJournal(CBericht& bericht, const CKonto& konto) {
    SetBerichtsrahmen(bericht, konto);
    const CString external = konto.Externe_ID.empty() ? CString() : CString("/" + konto.Externe_ID);
    const CString number = konto.ID + external;
    AddUeberschriftPlain(bericht, number + (number.empty() ? "" : ": ") + konto.Bezeichnung);
    AddBereichsauswahl(bericht, konto);
    auto folder = konto.FindParent<COrdner_Konten>();
    const CKontoReport journal(konto);
    if (konto.GetDocument()) AddVorsaldo(bericht, konto);
    bericht.AddEintrag(MakeJournalTabelle(journal, folder && folder->Status_in_Berichten_ausgeben));
    AddLeftOut(bericht, journal.Unlesbare);
}

void FillBalanceList(CBericht& bericht, const COrdner_Konten& folder, const Hauptbuch& buch) {
    bericht.AddUeberschrift(LoadStr(Str::BalanceListHeading));
    AddBereichsauswahl(bericht, folder);
    auto& table = AddTable(bericht, 2,
                           {Str::BalanceListNumber, Str::BalanceListName, Str::BalanceListOld, Str::BalanceListDebit,
                            Str::BalanceListCredit, Str::BalanceListNew, Str::BalanceListMovement});
    const bool onlyMoved =
        g_Options.Konto_nicht_in_Bericht_Saldenliste_auffuhren__wenn_keine_Bewegung_im_Betrachtungszeitraum_;
    // Without the group above it, an account would seem to belong to another one.
    const std::function<bool(const CKonto&)> isListed = [&](const CKonto& konto) {
        const auto salden = buch.GetSalden(konto);
        return salden.Bewegung != Hauptbuch::Summe() || (!onlyMoved && salden.Alt != Hauptbuch::Summe()) ||
               std::ranges::any_of(konto.Konten, isListed);
    };
    int unmoved = 0;
    ForEachInOrder(folder.Konten, [&](const CKonto& konto, int level) {
        if (!isListed(konto)) return void(unmoved += buch.GetEigeneSalden(konto).GetNeu() != 0);
        const auto salden = buch.GetSalden(konto);
        const auto& moved = salden.Bewegung;
        table.AddRow({konto.ID, CString(2 * (level - 1), ' ') + konto.Bezeichnung, Amount(salden.Alt.GetSaldo()),
                      Amount(moved.Soll), Amount(moved.Haben), Amount(salden.GetNeu()), Amount(moved.GetSaldo())});
        if (!konto.Konten.IsEmpty()) table.ShadeRow();
        if (std::ranges::any_of(konto.Konten, isListed)) table.KeepWithNext();
    });
    if (unmoved > 0) bericht.AddText(FormatStr(LoadStr(Str::BalanceListUnmoved), IntStr(unmoved)));
    AddLeftOut(bericht, buch.CountUnlesbare(true));
}

void FillUsedAccounts(CBericht& bericht, const COrdner_Konten& folder, const Hauptbuch& buch) {
    bericht.AddUeberschrift(LoadStr(Str::UsedAccounts));
    AddBereichsauswahl(bericht, folder);
    auto& table = AddTable(bericht, 3,
                           {Str::UsedAccountsNumber, Str::UsedAccountsExternalId, Str::UsedAccountsName,
                            Str::UsedAccountsBookings, Str::UsedAccountsDebit, Str::UsedAccountsCredit,
                            Str::UsedAccountsOld, Str::UsedAccountsNew, Str::UsedAccountsMovement});
    table.SetAlignment(4, CB_Tabelle::RightApart);  // the first amount, beside the number of bookings
    ForEachInOrder(folder.Konten, [&](const CKonto& konto, int) {
        const int count = buch.GetBuchungsanzahl(konto);
        if (count == 0) return;
        const auto salden = buch.GetSalden(konto);
        const auto& moved = salden.Bewegung;
        table.AddRow({konto.ID, WithApostrophes(konto.Externe_ID), WithApostrophes(konto.Bezeichnung), IntStr(count),
                      Amount(moved.Soll), Amount(moved.Haben), Amount(salden.Alt.GetSaldo()), Amount(salden.GetNeu()),
                      Amount(moved.GetSaldo())});
    });
    AddLeftOut(bericht, buch.CountUnlesbare(true));
}

void FillChart(CBericht& bericht, const COrdner_Konten& folder, const Hauptbuch&) {
    bericht.AddUeberschrift(LoadStr(Str::ChartHeading));
    auto& table = AddTable(bericht, 2, {Str::ChartNumber, Str::ChartName});
    ForEachInOrder(folder.Konten, [&](const CKonto& konto, int) {
        table.AddRow({konto.ID, WithApostrophes(konto.Bezeichnung)});
        if (konto.Konten.IsEmpty()) return;
        table.ShadeRow();
        table.KeepWithNext();
    });
}

bool SetupList(COrdner_Konten& folder, CSetup_Bericht& request) {
    auto fill = request.Titel == Str::BalanceList       ? FillBalanceList
                : request.Titel == Str::UsedAccounts    ? FillUsedAccounts
                : request.Titel == Str::ChartOfAccounts ? FillChart
                                                        : nullptr;
    if (!fill || !folder.GetDocument()) return false;
    SetBerichtsrahmen(request.Bericht, folder);
    fill(request.Bericht, folder, Hauptbuch::Get(*folder.GetDocument()));
    return true;
}

bool SetupKontoJournal(CKonto& konto, CSetup_Bericht& request) {
    FillJournal(request.Bericht, konto);
    return true;
}

void KontenBerichteDrucken(COrdner_Konten& folder) {
    auto document = folder.GetDocument();
    if (!document || !document->ValidateViews()) return;
    auto& buch = Hauptbuch::Get(*document);
    std::vector<ReportSource> journals;
    ForEachInOrder(folder.Konten, [&](CKonto& konto, int) {
        if (g_Options.kein_Ausdruck_von_Kontoauszugen_von_Konten_mit_untergeordneten_Konten && !konto.Konten.IsEmpty())
            return;
        if (buch.GetJournal(konto).empty()) return;
        journals.push_back([account = WeakEntry<CKonto>(&konto)]() -> std::shared_ptr<CBericht> {
            if (!account) return nullptr;
            auto bericht = std::make_shared<CBericht>();
            FillJournal(*bericht, *account.get());
            return bericht;
        });
    });
    PrintReports(LoadStr(Str::AllStatements), journals);
}

const auto g_account =
    Extend<CKonto>().onToTop(SetupKontoJournal).onToTop(CBericht_Vorschau::OfferBerichtOf<&CKonto::Vorschauen, CKonto>);
const auto g_folder =
    Extend<COrdner_Konten>().onToTop(SetupList).command(Cmd::AccountsPrintStatements, KontenBerichteDrucken);

}  // namespace

void CKonto::EnsureDefaults() { CBericht_Vorschau::Ensure(*this, Vorschauen, {Str::ReportPreview}); }

void COrdner_Konten::EnsureDefaults() {
    CBericht_Vorschau::Ensure(*this, Vorschauen, {Str::ChartOfAccounts, Str::UsedAccounts, Str::BalanceList});
}
