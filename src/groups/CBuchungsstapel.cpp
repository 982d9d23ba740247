#include "groups/CBuchungsstapel.h"

#include "platform/Clock.h"
#include "project/Zaehler.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "resources/strings/batches.h"
#include "tree/Changes.h"
#include "util/CommandLine.h"
#include "util/Dates.h"

// clang-format off
const EntryType CBuchungsstapel::Type = Describe<CBuchungsstapel>("Buchungsstapel")
    .field("Bezeichnung", &CBuchungsstapel::Bezeichnung)
    .group("Daten")
    .field("Datum", &CBuchungsstapel::Datum).missingIsNow()
    .field("geschlossen", &CBuchungsstapel::geschlossen)
    .field("geschlossen am", &CBuchungsstapel::geschlossen_am).missingIsNow().onlyWith("geschlossen")
    .field("ID", &CBuchungsstapel::ID).notInTexts()
    .children("Eingeschränkter Datumsbereich", &CBuchungsstapel::Datumsbereiche).newCommand(Cmd::BatchNewDateRange)
    .children("Soll-/Habenkonto übernehmen", &CBuchungsstapel::Ubernahmen).newCommand(Cmd::BatchNewTakeAccounts)
    .children("Konto ausschließen", &CBuchungsstapel::Ausschlusse).newCommand(Cmd::BatchNewExcludeAccount)
    .record(1, "Bezeichnung, Datum, geschlossen, geschlossen_am, "
               "Eingeschrankter_Datumsbereich, Soll__Habenkonto_ubernehmen, Konto_ausschliesen")
    .record(2).like(1).insertBehind("geschlossen_am", "ID")
    // An old batch that came to stand first would unlock its bookings.
    .neverPasted()
    .menu(Menu::Buchungsstapel);
// clang-format on

CBuchungsstapel::CBuchungsstapel()
    : Bezeichnung(LoadStr(Str::BatchDefaultName)), Datum(TruncatedToDay(GetCurrentTime())), geschlossen_am(Datum) {}

CString CBuchungsstapel::GetCaption() const { return DateStr(Datum) + " " + Bezeichnung; }

int CBuchungsstapel::GetImage() const { return geschlossen ? Img::Buchungsstapel::Closed : Img::Buchungsstapel::Open; }

bool CBuchungsstapel::IsVerwaltungErlaubt() { return HasCommandLineSwitch("STAPELVERWALTUNG"); }

bool CBuchungsstapel::OnUpdateCommandUI(CCmdUI& command) {
    if (command.m_nID != Cmd::Delete) return CTreeEntry::OnUpdateCommandUI(command);
    command.Enable(CanDelete());
    return true;
}

void CBuchungsstapel::OnInserted() {
    if (ID == 0) ID = Ask<CGetnextID>(*this, {{}, Stapelzaehler}).ID;
}

void CBuchungsstapel::SetDatum(const COleDateTime& date) {
    ChangeEntry(*this, [&] { Datum = TruncatedToDay(date); });
}
