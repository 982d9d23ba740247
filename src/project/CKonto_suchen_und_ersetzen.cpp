#include "project/CKonto_suchen_und_ersetzen.h"

#include "groups/CUmbuchung__prozentual_.h"
#include "platform/UserInterface.h"
#include "resources/strings/operations.h"
#include "templates/CMuster.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Numbers.h"
#include "util/Strings.h"

// clang-format off
const ValueType CKonto_suchen_und_ersetzen::Type =
    DescribeValue<CKonto_suchen_und_ersetzen>("Konto_suchen_und_ersetzen")
    .field("Suchtext", &CKonto_suchen_und_ersetzen::Suchtext)
    .field("Ersatztext", &CKonto_suchen_und_ersetzen::Ersatztext)
    .field("Nur unterhalb", &CKonto_suchen_und_ersetzen::Nur_unterhalb);
// clang-format on

namespace {

struct Kontosuche : CSpider {
    CString Kontonummer;

    bool Finds(const CTreeEntry& owner, const Kontoverweis& named) const {
        auto konto = named.Ref.Get(owner);
        return konto && konto->ID == Kontonummer;
    }
    bool FindsAny(const CTreeEntry& owner, std::span<const Kontoverweis> accounts) const {
        return std::ranges::any_of(accounts, [&](auto& named) { return Finds(owner, named); });
    }
};

// A closed booking that names the account, itself or in a re-posting, clears the flag.
struct CKontonummerAustauschMoeglich : Kontosuche {
    bool Moeglich = true;

    void Check(const CBuchung* booking, const CTreeEntry& owner, std::span<const Kontoverweis> accounts) {
        if (booking && booking->IstGesperrt() && FindsAny(owner, accounts)) Moeglich = false;
    }
};

// Bookings that only the filter or their group locks are changed too.
struct CTauscheKonto : Kontosuche {
    CKonto& Ersatz;
    int Anzahl = 0;

    void Exchange(CTreeEntry& owner, std::span<Kontoverweis> accounts) {
        auto write = [&] {
            for (auto& named : accounts)
                if (Finds(owner, named)) named.Link(Ersatz), ++Anzahl;
        };
        if (FindsAny(owner, accounts)) ChangeEntry(owner, write, {.Ask = Asked::Nobody});
    }
};

using Umbuchung = CUmbuchung__prozentual_;

// clang-format off
const auto g_booking = Extend<CBuchung>()
    .onSpider([](CBuchung& b, CKontonummerAustauschMoeglich& m) { m.Check(&b, b, b.Konten); })
    .onSpider([](CBuchung& b, CTauscheKonto& m) { m.Exchange(b, b.Konten); });

const auto g_reposting = Extend<Umbuchung>()
    .onSpider([](Umbuchung& u, CKontonummerAustauschMoeglich& m) { m.Check(u.GetBuchung(), u, u.Konten); })
    .onSpider([](Umbuchung& u, CTauscheKonto& m) {
        if (u.GetBuchung() || u.FindParent<CMuster>()) m.Exchange(u, u.Konten);
    });

// A template keeps its split accounts, and the one that gives its amount.
const auto g_template = Extend<CMuster>()
    .onSpider([](CMuster& t, CTauscheKonto& m) { m.Exchange(t, std::span(t.Konten).first(SollSplit)); });
// clang-format on

}  // namespace

void ReplaceAccount(CTreeEntry& selected) {
    auto& document = *selected.GetDocument();
    CKonto_suchen_und_ersetzen choice;
    choice.Ausgewahlt = &selected;
    if (!document.CommitViews() || !ShowDialog(choice)) return;

    auto& user = UserInterface::Current();
    const Kontosuche search{{}, choice.Suchtext.Trimmed()};
    auto replacement = document.FindByName<CKonto>(selected, choice.Ersatztext);
    if (!replacement || search.Kontonummer.empty()) return user.ShowMessage(LoadStr(Str::InvalidEntry));

    auto& scope = choice.Nur_unterhalb ? selected : selected.GetRoot();
    CKontonummerAustauschMoeglich check{search};
    scope.Spider(check);
    if (!check.Moeglich) return user.ShowMessage(LoadStr(Str::AccountInAcceptedBookings));

    CTauscheKonto exchange{search, *replacement};
    {
        const BulkChange bulk(document);
        scope.Spider(exchange);
    }
    user.ShowMessage(FormatStr(LoadStr(Str::AccountsReplaced), IntStr(exchange.Anzahl), FormatStyle::Printf));
}
