#include "accounts/CKonto.h"

#include "accounts/Kontonummern.h"
#include "bookings/Hauptbuch.h"
#include "platform/CArchive.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "resources/pictures.h"
#include "resources/strings/accounts.h"
#include "tree/Panes.h"
#include "tree/Session.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Strings.h"

namespace {

// Sums that old versions kept beside the account: they are computed anew.
constexpr size_t OldSumSize = 56;

using Salden = Hauptbuch::Salden;
using Summe = Hauptbuch::Summe;

// The sums that other programs get with a copied account.
double GetSumme(const CKonto& konto, Summe Salden::*which, int64_t Summe::*side) {
    auto document = konto.GetDocument();
    return document ? FromCents(Hauptbuch::Get(*document).GetSalden(konto).*which.*side) : 0;
}

CString GetSortText(const CString& number) { return RepeatStr("0", 8 - number.GetLength()) + number; }

}  // namespace

// clang-format off
const EntryType CKonto::Type = Describe<CKonto>("Konto")
    .field("ID", &CKonto::ID)
    .field("Externe ID", &CKonto::Externe_ID)
    .field("Bezeichnung", &CKonto::Bezeichnung)
    .group("Daten")
    .field("Kommentar", &CKonto::Kommentar)
    .group("")
    .line("CacheUpToDate", [](const CKonto&) { return true; })
    .line("CacheSollAlt", [](const CKonto& k) { return GetSumme(k, &Salden::Alt, &Summe::Soll); })
    .line("CacheSoll", [](const CKonto& k) { return GetSumme(k, &Salden::Bewegung, &Summe::Soll); })
    .line("CacheHabenAlt", [](const CKonto& k) { return GetSumme(k, &Salden::Alt, &Summe::Haben); })
    .line("CacheHaben", [](const CKonto& k) { return GetSumme(k, &Salden::Bewegung, &Summe::Haben); })
    .group("Grafik")
    .field("In Grafik anzeigen", &CKonto::In_Grafik_anzeigen)
    .field("negativ", &CKonto::negativ)
    .group("Schätzen")
    .field("Schätzwert erstellen", &CKonto::Schatzwert_erstellen)
    .field("Wert vom Vorjahr übernehmen", &CKonto::Wert_vom_Vorjahr_ubernehmen).onlyWith("Schätzwert erstellen")
    .field("Wert des letzten Buchungsmonats", &CKonto::Wert_des_letzten_Buchungsmonats)
        .onlyWith("Schätzwert erstellen")
    .field("Einen festen Wert verwenden", &CKonto::Einen_festen_Wert_verwenden).onlyWith("Schätzwert erstellen")
    .field("Fester Wert", &CKonto::Fester_Wert).amount().onlyWith("Einen festen Wert verwenden")
    .field("Trend", &CKonto::Trend).onlyWith("Schätzwert erstellen")
    .field("Vergleichsmonat", &CKonto::Vergleichsmonat).notInTexts()
    .field("Vergleichszeitraum (Monate)", &CKonto::Vergleichszeitraum__Monate_).notInTexts()
    .group("")
    .line("tempSaldo", [](const CKonto&) { return 0.0; })
    .property("SortStr", [](const CKonto& k) { return k.GetSortStr(); })
    .children("Konto", &CKonto::Konten).sortedBy([](const CKonto& k) { return k.GetSortStr(); })
    .children("Ordner Regel", &CKonto::Ordner_Regel).newCommand(Cmd::AccountNewRuleFolder)
    .children("Bericht Vorschau", &CKonto::Vorschauen).notStored()
    .oldItem(
        "sums", [](const CKonto&, CArchive& archive) { archive.WriteCount(0); },
        [](CKonto&, CArchive& archive) { archive.ReadBytes(archive.ReadCount(OldSumSize) * OldSumSize); })
    .record(1, "ID, Bezeichnung, Konto:plain")
    .record(2, "ID, Bezeichnung, int=1, Konto:plain")
    .record(3, "ID, Bezeichnung, int=1, int=0, int=0, number=0, int=0, int=0, number=0, Konto:plain")
    .record(4, "ID, Bezeichnung, int=1, Kommentar, int=0, int=0, number=0, int=0, int=0, number=0, Konto:plain")
    .record(5).like(4).replace("Konto:plain", "Konto")
    .record(6, "ID, Bezeichnung, Kommentar, int=0, int=0, number=0, int=0, int=0, number=0, int=1, Konto")
    .record(7, "ID, Bezeichnung, Externe_ID, Kommentar, Konto")
    .record(8).like(7).insertBehind("Externe_ID", "In_Grafik_anzeigen")
    .record(9).like(8).insertBehind("In_Grafik_anzeigen", "negativ")
    .record(10,
            "ID, Externe_ID, Bezeichnung, Kommentar, In_Grafik_anzeigen, negativ, sums, Schatzwert_erstellen, "
            "Wert_des_letzten_Buchungsmonats, Trend, Vergleichsmonat, Vergleichszeitraum__Monate_, Konto")
    .record(11).like(10).insertBehind("Wert_des_letzten_Buchungsmonats", "Einen_festen_Wert_verwenden, Fester_Wert")
    .record(12).like(11).remove("sums")
    .record(13).like(12).insertBehind("Schatzwert_erstellen", "Wert_vom_Vorjahr_ubernehmen")
    .record(14).like(13).add("Ordner_Regel")
    .afterRead([](CKonto& k, int) { k.ID.Trim(); k.Bezeichnung.Trim(); })
    .menu(Menu::Konto).named();
// clang-format on

CString CKonto::GetCaption() const {
    return ID.empty() ? GetErsteKontonummer() + " - " + GetLetzteKontonummer() + " " + Bezeichnung
                      : ID + " " + Bezeichnung;
}

CString CKonto::GetToolTip() const { return ID.empty() ? Bezeichnung : ID; }

int CKonto::GetImage() const {
    if (ID.empty()) return Img::Konto::WithoutNumber;
    auto begin = g_Session.AccountGroupBegin.get(), end = g_Session.AccountGroupEnd.get();
    if (begin == this) return Img::Konto::GroupBegin;
    if (end == this) return Img::Konto::GroupEnd;
    if (auto siblings = GetParentArray(); begin && siblings) {
        int first = siblings->IndexOf(*begin), last = end ? siblings->IndexOf(*end) : -1;
        int position = siblings->IndexOf(*this);
        if (first >= 0 && first < position && (last < 0 || position < last)) return Img::Konto::InGroup;
    }
    return GetBuchungsanzahl() > 0 ? Img::Konto::WithBookings : Img::Konto::WithoutBookings;
}

void CKonto::TakeFreeNumbers() { Kontonummern::TakeFree(*this); }

void CKonto::OnSelected() {
    CTreeEntry::OnSelected();
    if (!Panes::Current().FollowSelection()) return;
    for (const int pane :
         {Pane::Buchungen_auf_Konto, Pane::von_Konto_abhangige_Konten, Pane::Monatsubersicht, Pane::XT_Diagramm})
        Panes::Current().ShowEntry(pane, *this);
}

void CKonto::OnChanged(const CTreeEntry&) {
    ID.Trim();
    Bezeichnung.Trim();
    auto document = GetDocument();
    if (!document) return;
    Kontonummern others(*document, this);
    while (others.IsTaken(ID)) {
        CKontonummer_bereits_vergeben question;
        question.Anzeigetext = FormatStr(LoadStr(Str::AccountNumberTaken), {Bezeichnung, ID}, FormatStyle::Printf);
        if (!ShowDialog(question)) continue;
        if (question.Nachste_freie_Nummer_vergeben)
            ID = others.GetNextFree(ID);
        else if (question.Folgende_Nummer_verwenden && !question.Neue_Nummer.Trim().empty())
            ID = question.Neue_Nummer;
    }
}

CString CKonto::FindKontonummer(bool last) const {
    if (!ID.empty()) return ID;
    const CKonto* end = nullptr;
    SortKey endKey = 0.0;
    for (auto& konto : Konten) {
        CString number = konto.GetErsteKontonummer();
        SortKey key = GetSortText(number);
        if (number.empty() || (end && (last ? key < endKey : !(key < endKey)))) continue;
        end = &konto;
        endKey = key;
    }
    return end ? end->FindKontonummer(last) : CString();
}

CString CKonto::GetSortStr() const { return GetSortText(GetErsteKontonummer()); }

bool CKonto::IsGleichOderUntergeordnet(const CString& number) const {
    for (auto konto = this; konto; konto = konto->FindParent<CKonto>())
        if (konto->ID == number) return true;
    return false;
}

int CKonto::GetBuchungsanzahl() const {
    auto document = GetDocument();
    return document ? Hauptbuch::Get(*document).GetBuchungsanzahl(*this) : 0;
}

void ForEachInOrder(const ChildList<CKonto>& accounts, const std::function<void(CKonto&, int level)>& visit,
                    int level) {
    std::vector<std::pair<SortKey, CKonto*>> sorted;
    for (auto& konto : accounts) sorted.emplace_back(konto.GetSortStr(), &konto);
    std::stable_sort(sorted.begin(), sorted.end(), [](auto& a, auto& b) { return a.first < b.first; });
    for (auto& [key, konto] : sorted) {
        visit(*konto, level);
        ForEachInOrder(konto->Konten, visit, level + 1);
    }
}
