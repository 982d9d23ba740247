#include "bookings/Nachrichten.h"

#include "bookings/Hauptbuch.h"
#include "classification/COrdner_Klassifizierung.h"
#include "expr/Betragsformel.h"
#include "groups/CBuchungsgruppe.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "platform/Clock.h"
#include "project/CProjekt.h"
#include "resources/strings/bookings.h"
#include "resources/strings/templates.h"
#include "tree/Changes.h"
#include "tree/Deletion.h"
#include "util/CommandLine.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

// Sets or clears the flag, with the present moment as its stamp.
void Stempeln(CBuchung& b, bool CBuchung::*flag, COleDateTime CBuchung::*stamp, bool on) {
    ChangeEntry(b, [&] { b.*flag = on, b.*stamp = GetCurrentTime(); }, {.Ask = Asked::Nobody});
}

// An accepted booking stops being new, because the lock does not hold for new ones.
void Accept(CBuchung& b, CspBuchungAnnehmen& m) {
    if (IstUnausgefullt(b)) return;
    if (!m.Salden) m.Salden = GetSaldenbetraege(b.GetRoot());
    if (!b.IstGesperrt()) HalteFest(b, *m.Salden), LoeseVonSumme(b);
    b.IstNeu = false;
    b.SetNewEntry(false);
    Stempeln(b, &CBuchung::angenommen, &CBuchung::angenommen_am, true);
}

void MoveIntoCurrentYear(COleDateTime& date) { date = {GetCurrentTime().GetYear(), date.GetMonth(), date.GetDay()}; }

void MoveDates(CBuchung& b, CspDokuSetzeDatum&) {
    MoveIntoCurrentYear(b.Datum);
    for (auto stamp : {&b.uberpruft_am, &b.angenommen_am, &b.erfasst_am}) {
        MoveIntoCurrentYear(*stamp);
        if (*stamp > GetCurrentTime()) *stamp = b.Datum;
    }
}

// Each booking that is made from a template asks its whole group for the date, so the message goes on only where there
// are more bookings.
bool TellOwnDate(CBuchung& b, CspNeuestesDatum& m) {
    static const COleDateTime marker = CBuchung::GetMarkerDate();
    const COleDateTime& own = b.Datum.IsValid() ? b.Datum : marker;
    if (b.Datum.GetStatus() != COleDateTime::null && !(own <= m.Datum)) m.Datum = own;
    return !b.Unterbuchungen.IsEmpty();
}

void CountIfFaulty(CBuchung& b, CspBuchungenDesStapels& m) {
    if (b.Buchungsstapel == m.Buchungsstapel && b.IsFehlerhaft() && m.Anzahl++ == 0) m.Erste = &b;
}

bool AnswerForBooking(CBuchung& b, CttLoeschfrage& m) {
    if (m.Entry == &b) m.Unausgefullt = IstUnausgefullt(b), m.Hindernis = GetLoeschhindernis(b);
    // The re-postings and references of a booking are locked with it.
    if (m.Hindernis.empty() && !m.Entry->CanChange()) m.Hindernis = b.GetSperrgrund();
    return true;
}

bool AnswerForGroup(CBuchungsgruppe& g, CttLoeschfrage& m) {
    if (m.Entry != &g) return false;
    m.Hindernis = GetLoeschhindernis(g);
    return true;
}

std::vector<CBuchung*> GetBookings(CTreeEntry& start) {
    std::vector<CBuchung*> bookings;
    if (auto booking = start.As<CBuchung>()) bookings.push_back(booking);
    ForEach<CBuchung>(start, [&](CBuchung& booking) { bookings.push_back(&booking); });
    return bookings;
}

// Bookings that move to another project keep the amounts of formulas that would read the balances of that project.
bool KeepAmounts(CTreeEntry& entry, CttProjektwechsel& m) {
    if (m.Entry != &entry) return false;
    const Saldenbetraege shown = GetSaldenbetraege(entry);
    if (shown.empty()) return false;
    const auto from = GetBookings(entry), to = GetBookings(*m.Copy);
    Saldenbetraege amounts;
    for (size_t i = 0; i < std::min(from.size(), to.size()); ++i)
        if (const auto found = shown.find(from[i]); found != shown.end()) amounts.emplace(to[i], found->second);
    for (CBuchung* booking : to) HalteFest(*booking, amounts);
    return false;
}

using B = CBuchung;

// clang-format off
const auto g_booking = Extend<CBuchung>()
    .onSpider([](B& b, CspBuchungUeberprueft&) {
        if (!IstUnausgefullt(b)) Stempeln(b, &B::uberpruft, &B::uberpruft_am, true);
    })
    .onSpider(Accept)
    .onSpider([](B& b, CspBuchungAnnehmenAufheben&) { Stempeln(b, &B::angenommen, &B::angenommen_am, false); })
    .onSpider(MoveDates)
    .onSpider(TellOwnDate)
    .onSpider(CountIfFaulty)
    .onSpider([](B& b, CspNeuereBuchung& m) { m.Gefunden |= b.GetDatum() >= m.Datum; })
    .onSpider([](B& b, CspGesperrte& m) { m.Buchungen += !b.IsEditierbar(); })
    .onToTop(AnswerForBooking)
    .onToTop(KeepAmounts)
    .onSpider([](B& b, CspLoeschfolgen& m) { m.Unterhalb += &b != &m.Eintrag; });

const auto g_account = Extend<CKonto>().onSpider([](CKonto& k, CspLoeschfolgen& m) {
    // All bookings are asked, also those in groups that are not evaluated, which the ledger leaves out.
    if (std::exchange(m.Gefragt, true)) return;
    auto goes = [&](const CKonto* konto) { return konto && konto->IsBelow(m.Eintrag); };
    ForEach<B>(k.GetRoot(), [&](const B& b) {
        bool named = std::ranges::any_of(Kontorollen, [&](auto role) { return goes(b.GetKonto(role)); });
        ForEachUmbuchung(b, [&](const CUmbuchung__prozentual_& u) {
            named |= goes(u.GetKonto(Soll)) || goes(u.GetKonto(Haben));
        });
        if (b.HatFormel() && k.GetDocument())
            for (auto& konto : PrufeFormel(b.SBetrag).Konten)
                named |= goes(k.GetDocument()->FindByName<CKonto>(b, konto));
        if (named) m.Darauf.insert(&b);
    });
});

const auto g_class = Extend<CKlassifizierung>().onSpider([](CKlassifizierung& k, CspLoeschfolgen& m) {
    if (std::exchange(m.Gefragt, true)) return;
    ForEach<B>(k.GetRoot(), [&](const B& b) {
        const auto goes = [&](const CBuchungsklassifizierung& value) {
            auto named = FindGenannteKlassifizierung(b, value);
            return named && named->IsBelow(m.Eintrag);
        };
        if (std::ranges::any_of(b.Klassifizierungen, goes)) m.Darauf.insert(&b);
    });
});

const auto g_group = Extend<CBuchungsgruppe>()
    .onSpider([](CBuchungsgruppe& g, CspGesperrte& m) { m.Gruppen += g.fixiert; })
    .onToTop(AnswerForGroup)
    .onToTop(KeepAmounts);

const auto g_project = Extend<CProjekt>()
    .onSpider([](CProjekt& p, CspDokuSetzeDatum&) {
        for (auto date : {&p.min__Datum, &p.max__Datum}) MoveIntoCurrentYear(*date);
    });
// clang-format on

}  // namespace

static bool LiestSalden(const CBuchung& b) {
    return b.HatFormel() && b.GetDocument() && Hauptbuch::Get(*b.GetDocument()).LiestSalden(b);
}

Saldenbetraege GetSaldenbetraege(CTreeEntry& start) {
    Saldenbetraege amounts;
    // While the filter goes by classes, balances are only those of the classes that it shows.
    auto project = start.GetRoot().As<CProjekt>();
    if (project && std::ranges::any_of(project->Ordner_Klassifizierung, &COrdner_Klassifizierung::Filtern)) return {};
    for (const CBuchung* b : GetBookings(start)) {
        if (project && !project->IsInDatumsbereich(b->GetDatum())) continue;
        // A booking without an amount keeps its formula: 0 would pass for right.
        if (auto amount = LiestSalden(*b) ? b->TryGetBetrag() : std::nullopt) amounts.emplace(b, *amount);
    }
    return amounts;
}

static void SetzeBetrag(CBuchung& booking, double amount) {
    ChangeEntry(
        booking, [&] { booking.Formel = false, booking.Betrag_als_Zahl = amount; }, ByCode);
}

void HalteFest(CBuchung& booking, const Saldenbetraege& amounts) {
    // A sum goes on adding up its parts, which are locked with it.
    const bool sums = booking.SummiertUnterbuchungen();
    if (sums)
        ForEach<CBuchung>(booking, [&](CBuchung& below) {
            const bool seesToItsOwn = below.SummiertUnterbuchungen();
            HalteFest(below, amounts);
            return !seesToItsOwn;
        });
    auto found = amounts.find(&booking);
    if (found != amounts.end() && (!sums || LiestSalden(booking))) SetzeBetrag(booking, found->second);
}

void LoeseVonSumme(CBuchung& booking) {
    if (!booking.LiestObereBuchung()) return;
    for (auto above = booking.FindParent<CBuchung>(); above; above = above->FindParent<CBuchung>())
        if (const auto amount = booking.TryGetBetrag(); amount && above->SummiertUnterbuchungen())
            return SetzeBetrag(booking, *amount);
}

bool LiegtInFixierterGruppe(const CTreeEntry& entry) {
    auto group = entry.FindParent<CBuchungsgruppe>();
    return group && group->IstFixiert();
}

CString GetLoeschhindernis(CTreeEntry& entry) {
    if (HasCommandLineSwitch("ENTSPERREN")) return {};
    if (LiegtInFixierterGruppe(entry)) return LoadStr(Str::LockedGroup);
    if (auto booking = entry.As<CBuchung>(); booking && !booking->IsEditierbar()) return booking->GetSperrgrund();
    CspGesperrte locked;
    entry.Spider(locked);
    if (locked.Gruppen) return LoadStr(Str::GroupIsFixed);
    return locked.Buchungen ? FormatStr(LoadStr(Str::LockedBookingsBelow), IntStr(locked.Buchungen)) : CString();
}
