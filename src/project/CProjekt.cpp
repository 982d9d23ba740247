#include "project/CProjekt.h"

#include "accounts/COrdner_Konten.h"
#include "bookings/COrdner_Buchungen.h"
#include "bookings/Hauptbuch.h"
#include "bookings/Nachrichten.h"
#include "classification/COrdner_Klassifizierung.h"
#include "groups/COrdner_Buchungsstapel.h"
#include "import/Import.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "project/Kostenstellen.h"
#include "project/Zaehler.h"
#include "reports/COrdner_Bericht.h"
#include "resources/menus.h"
#include "resources/strings/wording.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Panes.h"
#include "tree/Session.h"
#include "util/CommandLine.h"
#include "util/Dates.h"
#include "util/Jobs.h"
#include "util/Options.h"
#include "util/Version.h"
#include "vouchers/Belegumzug.h"

// clang-format off
const EntryType CProjekt::Type = Describe<CProjekt>("Projekt")
    .field("Bezeichnung", &CProjekt::Bezeichnung)
    .group("Bereichsauswahl")
    .field("Datumsbereich", &CProjekt::Datumsbereich)
    .field("min. Datum", &CProjekt::min__Datum).missingIsNow().emptyIsNull().notInTexts()
    // The clipboard shows these dates as texts, with a tab behind the colon.
    .line("min. Datum", [](const CProjekt& p) { return DateStr(p.min__Datum); }).onlyWith("Datumsbereich")
    .field("max. Datum", &CProjekt::max__Datum).missingIsNow().emptyIsNull().notInTexts()
    .line("max. Datum", [](const CProjekt& p) { return DateStr(p.max__Datum); }).onlyWith("Datumsbereich")
    .group("Mandantendaten")
    .field("Name kurz", &CProjekt::Name_kurz)
    .field("Name lang", &CProjekt::Name_lang)
    .field("erweiterter Mandantenname", &CProjekt::erweiterter_Mandantenname)
    .field("PLZ", &CProjekt::PLZ)
    .field("Ort", &CProjekt::Ort)
    .field("Straße", &CProjekt::Strase)
    .field("Art des Unternehmens", &CProjekt::Art_des_Unternehmens)
    .group("Finanzamt")
    .field("Nummer", &CProjekt::Nummer)
    .field("Finanzamtbezeichnung", &CProjekt::Finanzamtbezeichnung)
    .field("Steuernummer", &CProjekt::Steuernummer)
    .field("Umsatzsteuer ID Land", &CProjekt::Umsatzsteuer_ID_Land)
    .field("Umsatzsteuer-ID Nummer", &CProjekt::Umsatzsteuer_ID_Nummer)
    .group("Parameter")
    .field("Währung", &CProjekt::Wahrung).alwaysInXml()
    .field("Programmversion", &CProjekt::Programmversion)
    .field("Kommentar", &CProjekt::Kommentar)
    .group("Kennziffern")
    .field("nächste Belegnummer", &CProjekt::nachste_Belegnummer)
    .field("Buchungs ID", &CProjekt::Buchungs_ID)
    .field("Buchungsstapel ID", &CProjekt::Buchungsstapel_ID)
    .group("Verzeichnis")
    .field("Beleg-Unterverzeichnis", &CProjekt::Beleg_Unterverzeichnis)
    .group("")
    .line("UpdateIfModified", [](const CProjekt&) { return true; })
    .line("WurdeGetestet", [](const CProjekt& p) { return p.m_wurdeGetestet; })
    .children("Ordner Kostenstelle", &CProjekt::Ordner_Kostenstelle).oldList()
    .line("Filtern nach Kostenstelle", [](const CProjekt& p) { return p.Filtern_nach_Kostenstelle; })
    .line("Kostenstelle", [](const CProjekt& p) { return p.Kostenstelle; })
    .field("Filtern nach Kostenstelle", &CProjekt::Filtern_nach_Kostenstelle).oldField()
    .field("Kostenstelle", &CProjekt::Kostenstelle).oldField()
    .field("Kostenstelle ID", &CProjekt::Kostenstelle_ID).oldField()
    .fieldAt("Eröffnungskonto", [](CProjekt& p) -> auto& { return p.Eroeffnungskonto.Ref; })
        .notInProperties().notInRecord()
    .fieldAt("Reservewert", [](CProjekt& p) -> auto& { return p.Eroeffnungskonto.Id; }).recordOnly()
    .property("Mandantenname", [](const CProjekt& p) { return p.Name_kurz; })
    .children("Ordner Buchungen", &CProjekt::Ordner_Buchungen).newOnce()
    .children("Ordner Konten", &CProjekt::Ordner_Konten).newOnce()
    .children("Ordner Bericht", &CProjekt::Ordner_Bericht)
    .children("Ordner Klassifizierung", &CProjekt::Ordner_Klassifizierung).newAtEnd()
    .children("Ordner Muster", &CProjekt::Ordner_Muster).storedSorted().newOnce()
    .children("Ordner Buchungsstapel", &CProjekt::Ordner_Buchungsstapel)
        .newCommand(Cmd::ProjectNewBatchFolder).newOnce()
    .record(1, "Bezeichnung, Kommentar, nachste_Belegnummer, Ordner_Buchungen, Ordner_Konten, Ordner_Bericht")
    .record(2).like(1).add("Ordner_Muster")
    .record(3).like(2).insertBehind("Bezeichnung",
        "Name_kurz, Name_lang, erweiterter_Mandantenname, PLZ, Ort, Strase, Art_des_Unternehmens, Reservewert, Nummer, "
        "Finanzamtbezeichnung, Steuernummer, Umsatzsteuer_ID_Land, Umsatzsteuer_ID_Nummer")
    .record(4).like(3).insertBehind("nachste_Belegnummer", "Beleg_Unterverzeichnis")
    .record(5).like(4).add("Ordner_Kostenstelle")
    .record(6).like(5)
        .insertBehind("Bezeichnung", "Datumsbereich, min__Datum, max__Datum, Kostenstelle, Kostenstelle_ID")
    .record(7).like(6).insertBehind("nachste_Belegnummer", "Buchungs_ID")
    .record(8).like(7).insertBehind("max__Datum", "Filtern_nach_Kostenstelle")
    .record(9).like(8).insertBehind("Ordner_Bericht", "Ordner_Klassifizierung")
    .record(10).like(9).remove("Ordner_Kostenstelle")
    .record(11).like(10).remove("Filtern_nach_Kostenstelle").remove("Kostenstelle").remove("Kostenstelle_ID")
    .record(12).like(11).insertBehind("Umsatzsteuer_ID_Nummer", "Wahrung")
    .record(13).like(12).insertBehind("Wahrung", "Programmversion")
    .record(14).like(13).add("Ordner_Buchungsstapel")
    .record(15).like(14).insertBehind("Buchungs_ID", "Buchungsstapel_ID")
    .afterRead([](CProjekt& p, int version) {
        if (version == 6 || version == 7) p.Filtern_nach_Kostenstelle = !p.Kostenstelle.empty();
        KonvertiereKostenstellen(p);
    })
    .menu(Menu::Projekt);
// clang-format on

CProjekt::CProjekt()
    : min__Datum(TruncatedToDay(GetCurrentTime())), max__Datum(min__Datum), Wahrung(g_Options.Wahrung) {}

int CProjekt::GetAktuelleBuchungsstapelId() const {
    auto folder = Ordner_Buchungsstapel.First();
    auto first = folder ? folder->Buchungsstapel.First() : nullptr;
    auto batch = first ? first->As<CBuchungsstapel>() : nullptr;
    return batch ? batch->ID : 0;
}

// The filter

bool CProjekt::IsInDatumsbereich(const COleDateTime& date) const {
    return !date.IsValid() || !Datumsbereich || IsDateInRange(date, min__Datum, max__Datum);
}

bool CProjekt::CheckEingabedatum(const COleDateTime& date) const {
    auto last = max__Datum.IsValid() ? max__Datum + 1 : max__Datum;
    return !date.IsValid() || !Datumsbereich || IsDateInRange(date, min__Datum, last);
}

void CProjekt::ApplyFilter(CBuchung& booking) const {
    m_filter.Apply(booking);
    ForEach<CBuchung>(booking, [&](CBuchung& below) { m_filter.Apply(below); });
}

void CProjekt::ApplyFilter() {
    Buchungsfilter filter(*this);
    const auto document = GetDocument();
    bool changed = false;
    auto apply = [&](CTreeEntry& start) {
        if (auto booking = start.As<CBuchung>()) changed |= filter.Apply(*booking);
        ForEach<CBuchung>(start, [&](CBuchung& booking) { changed |= filter.Apply(booking); });
    };
    // With the same filter, only bookings that came or changed since are asked.
    std::optional<std::vector<CTreeDocument::Change>> changes;
    if (document && filter == m_filter) changes = document->GetChangesSince(m_filteredAt);
    if (changes) {
        for (auto& change : *changes)
            if (auto entry = change.Entry.get();
                entry && (change.What == CTreeDocument::Change::Inserted || entry->IsA<CBuchung>()))
                apply(*entry);
    } else {
        for (auto& folder : Ordner_Buchungen) apply(folder);
    }
    m_filter = std::move(filter);
    m_filterMoved |= changed;
    if (!document) return;
    // For single bookings, their own change is notice enough.
    if (changed && !changes) document->OnFilterChange();
    m_filteredAt = document->GetChangeCount();
}

void CProjekt::UpdateFilter() {
    UpdateFilterCaption();
    ApplyFilter();
    const auto document = GetDocument();
    if (!document || !std::exchange(m_filterMoved, false)) return;
    document->UpdateAllViews({.What = Hint::NewImages});
    Panes::Current().Refresh();
}

void CProjekt::UpdateFilterCaption() const {
    if (g_Session.ActiveDocument && g_Session.ActiveDocument != GetDocument()) return;
    CString text;
    if (Datumsbereich) text = DateStr(min__Datum) + " - " + DateStr(max__Datum) + "  ";
    for (auto& folder : Ordner_Klassifizierung)
        if (folder.Filtern)
            text += " " + folder.Bezeichnung + "=" +
                    (folder.GetAuswahl() ? folder.Auswahl : LoadStr(Str::FilteredWithoutClass));
    Panes::Current().SetFilterText(text);
}

CString CProjekt::ReplaceProjektPlatzhalter(CString text) const {
    // Without a date range, the fields hold dates that limit nothing: those of the first and the last booking stand in
    // their place.
    if (auto document = GetDocument(); document && !Datumsbereich && text.Contains(" Datum]")) {
        const auto [first, last] = Hauptbuch::Get(*document).GetDatumsbereich();
        text.Replace("[min. Datum]", DateStr(first));
        text.Replace("[max. Datum]", DateStr(last));
    }
    ReplaceFields(text);
    text.Replace("[Druckdatum]", DateStr(GetCurrentTime()));
    return text;
}

// The project's life

void CProjekt::OnChanged(const CTreeEntry& before) {
    CTreeEntry::OnChanged(before);
    UpdateFilter();
}

std::function<void()> CProjekt::KeepBelow() { return BehalteBelegeAusserhalb(*this, Beleg_Unterverzeichnis); }

void CProjekt::OnSelected() {
    CTreeEntry::OnSelected();
    UpdateFilterCaption();
}

void CProjekt::OnCreated() {
    if (Ordner_Buchungen.IsEmpty()) InsertNew<COrdner_Buchungen>(*this);
    if (Ordner_Bericht.IsEmpty()) InsertNew<COrdner_Bericht>(*this);
}

void CProjekt::SetDatum(const COleDateTime& date) {
    ChangeEntry(*this, [&] { min__Datum = TruncatedToDay(date); });
}

namespace {

bool ConcernsRootItself(int command) { return command == Cmd::Delete || command == Cmd::Copy || command == Cmd::Paste; }

}  // namespace

bool CProjekt::OnCommand(int command) { return !ConcernsRootItself(command) && CTreeEntry::OnCommand(command); }

bool CProjekt::OnUpdateCommandUI(CCmdUI& command) {
    return !ConcernsRootItself(command.m_nID) && CTreeEntry::OnUpdateCommandUI(command);
}

// Around the project's file

void CProjekt::AfterReading() {
    // Older versions kept the time of day.
    for (auto date : {&min__Datum, &max__Datum})
        if (date->IsValid()) TruncateToDay(*date);
    auto& opening = Eroeffnungskonto;
    auto konto = opening.IstLeer() ? GetDocument()->FindEntryById(opening.Id) : opening.Ref.Get(*this);
    if (konto && konto->IsA<CKonto>()) opening.Link(*konto->As<CKonto>());
    NumberBookings(*this);
    UpdateFilter();
}

void CProjekt::AfterOpening() {
    const auto document = GetDocument();
    if (HasCommandLineSwitch("DOKUDATUM")) {
        UserInterface::Current().ShowMessage(LoadStr(Str::MovingDates));
        CspDokuSetzeDatum move;
        Spider(move);
        document->OnFilterChange();
        UpdateFilter();
    }
    m_wurdeGetestet = true;
    auto refresh = [project = WeakEntry<CProjekt>(this)] {
        if (project) project->RefreshPanes();
    };
    g_Jobs.PostJob("jbAktualisieren", 400, refresh, document);
    PostAutoImport(*document);
}

void CProjekt::RefreshPanes() {
    Panes::Current().Refresh();
    auto selected = g_Session.SelectedEntry.get();
    if (!selected || &selected->GetRoot() != this) return;
    Panes::Current().TakeSelection();
}

void CProjekt::BeforeSaving() {
    ChangeEntry(
        *this, [&] { Programmversion = GetProgramVersion(); }, ByCode);
}
