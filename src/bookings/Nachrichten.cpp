#include "bookings/Nachrichten.h"

#include "bookings/Hauptbuch.h"
#include "groups/CBuchungsgruppe.h"
#include "platform/Clock.h"
#include "project/CProjekt.h"
#include "tree/Changes.h"
#include "tree/Deletion.h"
#include "util/CommandLine.h"
#include "util/Dates.h"

namespace {

// With the present moment as its stamp.
void Stempeln(CBuchung& b, bool CBuchung::*flag, COleDateTime CBuchung::*stamp, bool on) {
    ChangeEntry(b, [&] { b.*flag = on, b.*stamp = GetCurrentTime(); }, {.Ask = Asked::Nobody});
}

// While it is new, the lock would not hold for it.
void Accept(CBuchung& b, CspBuchungAnnehmen&) {
    if (IstUnausgefullt(b)) return;
    b.IstNeu = false;
    b.SetNewEntry(false);
    Stempeln(b, &CBuchung::angenommen, &CBuchung::angenommen_am, true);
}

void TakeDateFromAbove(CBuchung& b, CspSetzeDatumInvalid&) {
    auto write = [&] { InvalidDate(b.Datum), b.ubernehmen = true; };
    if (b.IsEditierbar()) ChangeEntry(b, write, {.AfterChange = false});
}

void MoveIntoCurrentYear(COleDateTime& date) { date = {GetCurrentTime().GetYear(), date.GetMonth(), date.GetDay()}; }

void MoveDates(CBuchung& b, CspDokuSetzeDatum&) {
    MoveIntoCurrentYear(b.Datum);
    for (auto stamp : {&b.uberpruft_am, &b.angenommen_am, &b.erfasst_am}) {
        MoveIntoCurrentYear(*stamp);
        if (*stamp > GetCurrentTime()) *stamp = b.Datum;
    }
}

// Every booking from a template asks its whole group: the message goes on only where there are more bookings.
bool TellOwnDate(CBuchung& b, CspNeuestesDatum& m) {
    static const COleDateTime marker = CBuchung::GetMarkerDate();
    const COleDateTime& own = b.Datum.IsValid() ? b.Datum : marker;
    if (b.Datum.GetStatus() != COleDateTime::null && !(own <= m.Datum)) m.Datum = own;
    return !b.Unterbuchungen.IsEmpty();
}

void CountIfFaulty(CBuchung& b, CspBuchungenDesStapels& m) {
    if (b.Buchungsstapel == m.Buchungsstapel && b.IsFehlerhaft() && m.Anzahl++ == 0) m.Erste = &b;
}

using B = CBuchung;

// clang-format off
const auto g_booking = Extend<CBuchung>()
    .onSpider([](B& b, CspBuchungUeberprueft&) {
        if (!IstUnausgefullt(b)) Stempeln(b, &B::uberpruft, &B::uberpruft_am, true);
    })
    .onSpider(Accept)
    .onSpider([](B& b, CspBuchungAnnehmenAufheben&) { Stempeln(b, &B::angenommen, &B::angenommen_am, false); })
    .onSpider(TakeDateFromAbove)
    .onSpider(MoveDates)
    .onSpider(TellOwnDate)
    .onSpider(CountIfFaulty)
    .onSpider([](B& b, CspNeuereBuchung& m) { m.Gefunden |= b.GetDatum() >= m.Datum; })
    .onSpider([](B& b, CspLoeschbar& m) { m.Loeschbar &= b.IsEditierbar(); })
    .onToTop([](B& b, CttUnausgefullt& m) {
        m.Unausgefullt = m.Entry == &b && IstUnausgefullt(b);
        return true;
    })
    .onSpider([](B& b, CspLoeschfolgen& m) { m.Unterhalb += &b != &m.Eintrag; });

const auto g_account = Extend<CKonto>().onSpider([](CKonto& k, CspLoeschfolgen& m) {
    if (!k.GetDocument()) return;
    for (auto& posting : Hauptbuch::Get(*k.GetDocument()).GetPostings(k)) m.Darauf.insert(posting.Buchung);
});

const auto g_group = Extend<CBuchungsgruppe>()
    .onSpider([](CBuchungsgruppe& g, CspLoeschbar& m) { m.Loeschbar &= !g.fixiert; });

const auto g_project = Extend<CProjekt>()
    .onSpider([](CProjekt& p, CspDokuSetzeDatum&) {
        for (auto date : {&p.min__Datum, &p.max__Datum}) MoveIntoCurrentYear(*date);
    });
// clang-format on

}  // namespace

bool IstLoeschbar(CTreeEntry& entry) {
    if (HasCommandLineSwitch("ENTSPERREN")) return true;
    CspLoeschbar question;
    entry.Spider(question);
    return question.Loeschbar;
}
