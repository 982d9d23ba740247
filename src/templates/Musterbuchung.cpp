#include "templates/Musterbuchung.h"

#include "bookings/Anfragen.h"
#include "bookings/COrdner_Buchungen.h"
#include "bookings/Hauptbuch.h"
#include "bookings/Nachrichten.h"
#include "groups/Cabhangige_Buchung.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "project/Zaehler.h"
#include "resources/strings/templates.h"
#include "tree/Changes.h"
#include "tree/Session.h"
#include "util/Dates.h"
#include "util/Numbers.h"

namespace {

// What a booking and a template have alike, in either direction.
template <class From, class To>
void CopyShared(const From& from, To& to) {
    FollowRenames();
    to.Belegnummer_ubernehmen = from.Belegnummer_ubernehmen;
    to.Betrag_als_Zahl = from.Betrag_als_Zahl;
    to.Formel = from.Formel;
    to.SBetrag = from.SBetrag;
    for (auto role : Kontorollen) {
        auto konto = from.GetKonto(role);
        to.Konten[role] = from.Konten[role];
        // Links the account that was meant, also where another bears the same number.
        if (konto)
            to.Konten[role].Ref.Link(*konto, konto->GetCaption().Trimmed());
        else
            to.Konten[role].Ref.SetText(from.Konten[role].Ref.GetText().Trimmed());
    }
    to.Split = from.Split;
    to.Kostenstelle = from.Kostenstelle;
    to.ist_offener_Posten = from.ist_offener_Posten;
}

// The copy gets an identity of its own once it joins the project.
std::unique_ptr<CTreeEntry> CopyOf(const Cabhangige_Buchung& dependent) {
    auto copy = dependent.CloneForPaste();
    copy->SetDocumentPointer(nullptr);
    copy->SetDataNote({});
    return copy;
}

double GetBetrag(const CMuster& muster) {
    auto konto = muster.Betrag_aus_Kontosaldo_bestimmen ? muster.GetKontensaldo() : nullptr;
    if (!konto) return muster.Betrag_als_Zahl;
    const int64_t cents = Hauptbuch::Get(*konto->GetDocument()).GetSalden(*konto).Bewegung.GetSaldo();
    return FromCents(muster.negativ ? -cents : cents);
}

CString DrawBelegnummer(const CMuster& muster, const CTreeEntry& parent) {
    switch (muster.Belegnummer_vergeben) {
        case CMuster::NaechsteNummer:
            return IntStr(Ask<CttNextBuchungsnummer>(parent).Belegnummer);
        case CMuster::LetzteNummer:
            return IntStr(Ask<CttCurrentBuchungsnummer>(parent).Belegnummer);
    }
    return {};
}

// Makes the booking with all below it, still outside the tree: the balances that it reads hold nothing of it. Each
// booking takes its date from above. Voucher numbers are drawn from the top down, booking numbers from the bottom up.
std::unique_ptr<CBuchung> CreateFromMuster(const CMuster& muster, const CTreeEntry& parent) {
    auto booking = std::make_unique<CBuchung>();
    CopyShared(muster, *booking);
    InvalidDate(booking->Datum);
    booking->ubernehmen = true;
    booking->Buchungstext = muster.Buchungstext;
    booking->Buchungstext_ubernehmen = muster.Buchungstext_ubernehmen;
    booking->Betrag_als_Zahl = GetBetrag(muster);
    booking->Belegnummer = DrawBelegnummer(muster, parent);
    if (!parent.IsA<CBuchung>()) booking->Klassifizierungen = muster.Klassifizierungen;
    for (auto& dependent : muster.AbhaengigeBuchungen)
        booking->AbhaengigeBuchungen.Attach(*booking, 0, CopyOf(dependent));
    auto& below = booking->Unterbuchungen;
    for (auto& sub : muster.Untermuster) below.Attach(*booking, below.GetCount(), CreateFromMuster(sub, parent));
    booking->ID = Ask<CGetnextID>(parent, {{}, Buchungszaehler}).ID;
    booking->Buchungsstapel = Ask<Ctt_current_Buchungsstapel>(parent).Buchungsstapel;
    return booking;
}

void Insert(CTreeEntry& parent, std::unique_ptr<CBuchung> made, int index) {
    auto& booking = static_cast<CBuchung&>(*InsertChild(parent, std::move(made), {.Index = index}));
    // The question about the voucher on display was asked once, for all of them.
    ForEach<CBuchung>(booking, [&](CBuchung& below) {
        auto complete = [&] {
            if (booking.HasBeleg()) below.UbernimmBeleg(booking.Dokument);
            below.ErkenneKlassifizierungen();
            below.OnCreated();
        };
        ChangeEntry(below, complete, ByCode);
    });
    booking.KommtAusMuster = true;
    // The bookings have met the filter before their values were complete.
    if (auto project = parent.GetRoot().As<CProjekt>()) project->ApplyFilter(booking);
    parent.GetDocument()->UpdateAllViews({.What = Hint::Mark, .Entry = &booking, .Activate = true});
}

bool Commit(const CTreeEntry& entry) { return entry.GetDocument() && entry.GetDocument()->CommitViews(); }

// The result is true, since the request is answered.
bool Refuse(StringId reason) { return UserInterface::Current().ShowMessage(LoadStr(reason)), true; }

COleDateTime GetDatumInGruppe(CBuchungsgruppe& group) {
    CspNeuestesDatum newest;
    group.Spider(newest);
    // That day stands for bookings without a date of their own.
    const COleDateTime date =
        IsSameDay(newest.Datum, CBuchung::GetMarkerDate()) ? g_Session.g_Buchungsdatum : newest.Datum;
    return TruncatedToDay(date.IsValid() ? date : GetCurrentTime());
}

bool InsertIntoGroup(CBuchungsgruppe& group, CMuster_einfugen& request) {
    if (!Commit(group)) return true;
    if (group.IstFixiert()) return Refuse(Str::GroupIsFixed);
    auto booking = CreateFromMuster(request.Muster, group);
    booking->BeendeUbernahme();
    const COleDateTime date = booking->Datum = GetDatumInGruppe(group);
    Insert(group, std::move(booking), 0);
    // These are set last: leaving a booking sets the date, and selecting one ends the mode.
    g_Session.g_Buchungsdatum = date;
    g_Session.g_bSubordinateBooking = request.Muster.folgende_Buchungen_sind_untergeordnete_Buchungen;
    return true;
}

bool InsertBelowBooking(CBuchung& booking, CMuster_einfugen& request) {
    if (!g_Session.g_bSubordinateBooking || booking.IstUntergeordnet()) return false;
    if (!Commit(booking)) return true;
    if (!booking.IsEditierbar()) return Refuse(Str::BookingIsAccepted);
    if (!booking.CanAcceptChild(CBuchung::Type)) return Refuse(Str::GroupIsFixed);
    auto made = CreateFromMuster(request.Muster, booking);
    Insert(booking, std::move(made), -1);
    g_Session.g_bSubordinateBooking = true;
    return true;
}

const auto g_booking = Extend<CBuchung>().onToTop(InsertBelowBooking);
const auto g_group = Extend<CBuchungsgruppe>().onToTop(InsertIntoGroup);
const auto g_folder = Extend<COrdner_Buchungen>().onToTop(
    [](COrdner_Buchungen&, CMuster_einfugen&) { return Refuse(Str::SelectGroupFirst); });

}  // namespace

void MusterEinfuegen(const CMuster& muster, CTreeEntry* selected) {
    // The user goes on typing the amount, and expects no question.
    const Unasked unasked;
    CMuster_einfugen request{{}, muster};
    if (!selected || !selected->ToTop(request)) Refuse(Str::SelectGroupFirst);
}

std::unique_ptr<CMuster> CreateMuster(const CBuchung& booking) {
    auto muster = std::make_unique<CMuster>();
    CopyShared(booking, *muster);
    muster->Bezeichnung = booking.GetBuchungstext();
    muster->Buchungstext = booking.Buchungstext_ubernehmen ? muster->Bezeichnung : booking.Buchungstext;
    muster->Datum_ubernehmen = booking.ubernehmen;
    muster->Klassifizierungen = booking.Klassifizierungen;
    auto append = [&](ChildArray& list, auto entry) { list.Attach(*muster, list.GetCount(), std::move(entry)); };
    for (auto& dependent : booking.AbhaengigeBuchungen) append(muster->AbhaengigeBuchungen, CopyOf(dependent));
    for (auto& below : booking.Unterbuchungen) append(muster->Untermuster, CreateMuster(below));
    return muster;
}
