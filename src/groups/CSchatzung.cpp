#include "groups/CSchatzung.h"

#include "bookings/Hauptbuch.h"
#include "bookings/Nachrichten.h"
#include "project/CProjekt.h"
#include "resources/menus.h"
#include "resources/strings/operations.h"
#include "resources/strings/templates.h"
#include "resources/strings/wording.h"
#include "tree/CProgressWndSpider.h"
#include "tree/Changes.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Strings.h"

// clang-format off
const ValueType CSchatzung::Type = DescribeValue<CSchatzung>("Schatzung")
    .field("Startmonat", &CSchatzung::Startmonat)
    .field("Endemonat", &CSchatzung::Endemonat)
    .field("Info", &CSchatzung::Info);
// clang-format on

namespace {

constexpr int Months = 12;
constexpr double LeastFactor = 0.6, MostFactor = 1.4;
// In cents: estimates of up to 5.00 are not booked, except fixed values. It has room for what a factor can't hold
// exactly.
constexpr double Threshold = 500 + 1e-6;
constexpr const char* Gegenkonto = "9999";

// The first day of the month that comes so many months after the date, as far as the calendar goes.
COleDateTime AddMonths(const COleDateTime& date, int64_t months) {
    const auto month =
        std::clamp<int64_t>(date.GetYear() * 12 + date.GetMonth() - 1 + months, 100 * 12, 9999 * 12 + 11);
    return {static_cast<int>(month / 12), static_cast<int>(month % 12) + 1, 1};
}

// The message only collects the bookings, so that no estimate feeds another. Months count from the first estimated one.
struct CspKontoStandSchaetzen : CProgressWndSpider {
    COleDateTime Startmonat;
    const CKonto* Eroeffnungskonto;
    std::vector<std::unique_ptr<CTreeEntry>> Buchungen = {};
    std::vector<Hauptbuch::Posting> Vortrage = {};  // balances carried to the account: no movement of their month

    void Answer(CKonto& konto) {
        const bool hasMethod = konto.Trend || konto.Wert_des_letzten_Buchungsmonats ||
                               konto.Wert_vom_Vorjahr_ubernehmen || konto.Einen_festen_Wert_verwenden;
        if (konto.ID == Gegenkonto || &konto == Eroeffnungskonto || !konto.Schatzwert_erstellen || !hasMethod ||
            !konto.Konten.IsEmpty())
            return;
        if (!StepIt(FormatStr(LoadStr(Str::Estimating), konto.GetCaption()))) return;
        Vortrage = Hauptbuch::Get(*konto.GetDocument()).GetPostings(konto);
        std::erase_if(Vortrage, [&](auto& posting) {
            return !Eroeffnungskonto || posting.Gegenkonto != Eroeffnungskonto || !posting.Buchung->IstImFilter;
        });
        for (int month = 0; month < Months; ++month) EstimateMonth(konto, month);
    }

private:
    void EstimateMonth(CKonto& konto, int month) {
        auto addIfLarge = [&](double cents, const char* method) {
            if (std::abs(cents) > Threshold) Add(konto, month, cents / 100, method);
        };
        if (konto.Trend) {
            // An average of no months is no number.
            if (konto.Vergleichszeitraum__Monate_ == 0) return;
            addIfLarge(GetMovement(konto, month - int64_t{konto.Vergleichsmonat}) * GetFactor(konto), "");
        } else if (konto.Wert_des_letzten_Buchungsmonats) {
            addIfLarge(GetMovement(konto, -1), ", Wert des letzten Buchungsmonats");
        } else if (konto.Wert_vom_Vorjahr_ubernehmen) {
            addIfLarge(GetMovement(konto, month - 12), ", Wert des Vorjahrs");
        } else if (ToCents(konto.Fester_Wert) != 0) {
            Add(konto, month, konto.Fester_Wert, ", fester Wert");
        }
    }

    // The account's movement in these months, in cents.
    double GetMovement(const CKonto& konto, int64_t first, int64_t count = 1) const {
        const COleDateTime start = AddMonths(Startmonat, first), end = AddMonths(Startmonat, first + count);
        int64_t cents = Hauptbuch::Get(*konto.GetDocument()).GetSummen(konto, {start, end}).front().GetSaldo();
        for (auto& posting : Vortrage)
            if (posting.Datum >= start && posting.Datum < end)
                cents -= IsSollseite(posting.Rolle) ? posting.Cents : -posting.Cents;
        return static_cast<double>(cents);
    }

    // The last months against as many before the comparison month.
    double GetFactor(const CKonto& konto) const {
        const int64_t count = konto.Vergleichszeitraum__Monate_;
        const double then = GetMovement(konto, -count - konto.Vergleichsmonat, count);
        return then == 0 ? 1 : std::clamp(GetMovement(konto, -count, count) / then, LeastFactor, MostFactor);
    }

    void Add(CKonto& konto, int month, double amount, const char* method) {
        auto booking = std::make_unique<CBuchung>();
        booking->Buchungstext = "Schätzung " + konto.Bezeichnung + method;
        booking->Datum = AddMonths(Startmonat, month);
        booking->Betrag_als_Zahl = RoundBetrag(std::abs(amount));
        const Kontorolle side = amount > 0 ? Soll : Haben;
        booking->Konten[side].Link(konto);
        booking->SetKonto(GetGegenseite(side), Gegenkonto);
        Buchungen.push_back(std::move(booking));
    }
};

const auto g_account = Extend<CKonto>().onSpider([](CKonto& k, CspKontoStandSchaetzen& m) { m.Answer(k); });
const auto g_group = Extend<CBuchungsgruppe>().command(Cmd::GroupEstimate, Estimate);

}  // namespace

void Estimate(CBuchungsgruppe& group) {
    auto project = group.GetRoot().As<CProjekt>();
    if (!project) return;
    auto& user = UserInterface::Current();
    if (!group.Buchungen.IsEmpty() || !group.Buchungsgruppen.IsEmpty())
        return ShowErrorWindow(LoadStr(Str::EstimateNeedsEmptyGroup));
    if (group.IstFixiert()) return user.ShowMessage(LoadStr(Str::GroupIsFixed));
    if (!group.GetDocument()->FindByName<CKonto>(group, Gegenkonto))
        return user.ShowMessage(FormatStr(LoadStr(Str::EstimateNeedsAccount), Gegenkonto));
    const COleDateTime first = FirstDayOfNextMonth(project->max__Datum);
    const COleDateTime last(first.GetYear() + 1, first.GetMonth(), 1);
    if (!last.IsValid()) return user.ShowMessage(LoadStr(Str::DateRefused));

    CSchatzung shown{first, last,
                     LoadStr(Str::EstimatePurpose) + "\r\n\r\n" + LoadStr(Str::EstimateFirstMonth) + "\r\n\r\n" +
                         LoadStr(Str::EstimateDateRange) + "\r\n" + LoadStr(Str::EstimateQuestion)};
    if (!ShowDialog(shown)) return;

    CspNeuereBuchung later{{}, first};
    project->Spider(later);
    if (later.Gefunden) return ShowErrorWindow(LoadStr(Str::BookingsInEstimatePeriod));

    CspKontoStandSchaetzen estimate{{}, first, project->Eroeffnungskonto.Ref.Get(*project)};
    if (!SpiderWithProgress(*project, estimate, LoadStr(Str::EstimateTitle))) return;
    const BulkChange bulk(*group.GetDocument());
    InsertChildren(group, *group.GetType().GetListFor(CBuchung::Type), std::move(estimate.Buchungen), {.Index = -1});
}
