#include "accounts/CKonto.h"

#include "platform/CArchive.h"
#include "util/Strings.h"

namespace {

// Sums that old versions kept beside the account: they are computed anew.
constexpr size_t OldSumSize = 56;

}  // namespace

const EntryType CKonto::Type =
    Describe<CKonto>("Konto")
        .field("ID", &CKonto::ID)
        .field("Externe ID", &CKonto::Externe_ID)
        .field("Bezeichnung", &CKonto::Bezeichnung)
        .group("Daten")
        .field("Kommentar", &CKonto::Kommentar)
        .group("Grafik")
        .field("In Grafik anzeigen", &CKonto::In_Grafik_anzeigen)
        .field("negativ", &CKonto::negativ)
        .group("Schätzen")
        .field("Schätzwert erstellen", &CKonto::Schatzwert_erstellen)
        .field("Wert vom Vorjahr übernehmen", &CKonto::Wert_vom_Vorjahr_ubernehmen)
        .onlyWith("Schätzwert erstellen")
        .field("Wert des letzten Buchungsmonats", &CKonto::Wert_des_letzten_Buchungsmonats)
        .onlyWith("Schätzwert erstellen")
        .field("Einen festen Wert verwenden", &CKonto::Einen_festen_Wert_verwenden)
        .onlyWith("Schätzwert erstellen")
        .field("Fester Wert", &CKonto::Fester_Wert)
        .onlyWith("Einen festen Wert verwenden")
        .field("Trend", &CKonto::Trend)
        .onlyWith("Schätzwert erstellen")
        .field("Vergleichsmonat", &CKonto::Vergleichsmonat)
        .notInTexts()
        .field("Vergleichszeitraum (Monate)", &CKonto::Vergleichszeitraum__Monate_)
        .notInTexts()
        .children("Konto", &CKonto::Konten)
        .sortedBy([](const CKonto& k) { return PadLeft(RepeatStr("0", 30) + k.ID, 30 + k.ID.GetLength()).Right(30); })
        .children("Ordner Regel")
        .oldItem(
            "sums", [](const CKonto&, CArchive& archive) { archive.WriteCount(0); },
            [](CKonto&, CArchive& archive) { archive.ReadBytes(archive.ReadCount(OldSumSize) * OldSumSize); })
        .record(1, "ID, Bezeichnung, Konto:plain")
        .record(2, "ID, Bezeichnung, int=1, Konto:plain")
        .record(3, "ID, Bezeichnung, int=1, int=0, int=0, number=0, int=0, int=0, number=0, Konto:plain")
        .record(4, "ID, Bezeichnung, int=1, Kommentar, int=0, int=0, number=0, int=0, int=0, number=0, Konto:plain")
        .record(5)
        .like(4)
        .replace("Konto:plain", "Konto")
        .record(6, "ID, Bezeichnung, Kommentar, int=0, int=0, number=0, int=0, int=0, number=0, int=1, Konto")
        .record(7, "ID, Bezeichnung, Externe_ID, Kommentar, Konto")
        .record(8)
        .like(7)
        .insertBehind("Externe_ID", "In_Grafik_anzeigen")
        .record(9)
        .like(8)
        .insertBehind("In_Grafik_anzeigen", "negativ")
        .record(10,
                "ID, Externe_ID, Bezeichnung, Kommentar, In_Grafik_anzeigen, negativ, sums, Schatzwert_erstellen, "
                "Wert_des_letzten_Buchungsmonats, Trend, Vergleichsmonat, Vergleichszeitraum__Monate_, Konto")
        .record(11)
        .like(10)
        .insertBehind("Wert_des_letzten_Buchungsmonats", "Einen_festen_Wert_verwenden, Fester_Wert")
        .record(12)
        .like(11)
        .remove("sums")
        .record(13)
        .like(12)
        .insertBehind("Schatzwert_erstellen", "Wert_vom_Vorjahr_ubernehmen")
        .record(14)
        .like(13)
        .add("Ordner_Regel")
        .afterRead([](CKonto& k, int) {
            k.ID.Trim();
            k.Bezeichnung.Trim();
        })
        .menu(1167)
        .named();

CString CKonto::GetCaption() const {
    if (!ID.empty()) return ID + " " + Bezeichnung;
    // Without a number, the range of those below it.
    auto first = this, last = this;
    while (first->ID.empty() && first->Konten.First()) first = first->Konten.First();
    while (last->ID.empty() && last->Konten.Last()) last = last->Konten.Last();
    return first->ID + " - " + last->ID + " " + Bezeichnung;
}

CString CKonto::GetToolTip() const { return ID.empty() ? Bezeichnung : ID; }

int CKonto::GetImage() const { return ID.empty() ? 2001 : 1903; }
