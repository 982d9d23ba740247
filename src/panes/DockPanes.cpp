#include "panes/DockPanes.h"

#include <stdexcept>
#include <utility>

#include "resources/menus.h"
#include "resources/panes.h"
#include "resources/strings/panes.h"
#include "util/Registry.h"

namespace {

using enum AfterShowing;

// In the order of the list of bars and panes.
constexpr DockPane Table[] = {
    {Pane::Assistent, Str::PaneAssistent, 0, SelectEntry},
    {Pane::Terminkalender, Str::PaneTerminkalender, 0, SelectEntry},
    {Pane::Ubersicht_Konten, Str::PaneUbersicht_Konten, Cmd::ShowUbersicht_Konten, Refresh},
    {Pane::Dokumentenansicht, Str::PaneDokumentenansicht, Cmd::ShowDokumentenansicht, SelectEntry},
    {Pane::Buchungen_auf_Konto, Str::PaneBuchungen_auf_Konto, Cmd::ShowBuchungen_auf_Konto, RefreshAndSelectEntry},
    {Pane::Monatsubersicht, Str::PaneMonatsubersicht, Cmd::ShowMonatsubersicht, SelectEntry},
    {Pane::Ubersicht_Buchungen, Str::PaneUbersicht_Buchungen, Cmd::ShowUbersicht_Buchungen, Refresh},
    {Pane::von_Konto_abhangige_Konten, Str::PaneVon_Konto_abhangige_Konten, Cmd::ShowVon_Konto_abhangige_Konten,
     SelectEntry},
    {Pane::XT_Diagramm, Str::PaneXT_Diagramm, Cmd::ShowXT_Diagramm, SelectEntry},
    {Pane::Ubersicht_Klassifizierung, Str::PaneUbersicht_Klassifizierung, Cmd::ShowUbersicht_Klassifizierung, Refresh},
    {Pane::Offene_Posten, Str::PaneOffene_Posten, Cmd::ShowOffene_Posten, Refresh},
    {Pane::Meldungen, Str::PaneMeldungen, Cmd::ShowMeldungen, Refresh},
    {Pane::von_Buchung_abhangige_Konten, Str::PaneVon_Buchung_abhangige_Konten, Cmd::ShowVon_Buchung_abhangige_Konten,
     RefreshAndSelectEntry},
    {Pane::Muster, Str::PaneMuster, Cmd::ShowMuster, RefreshAndSelectEntry},
    {Pane::Belege, Str::PaneBelege, Cmd::ShowBelege},
};

Registry<int, RegisterPane::Factory>& Factories() {
    static Registry<int, RegisterPane::Factory> factories;
    return factories;
}

}  // namespace

void PaneContents::Renew() {
    m_stale = true;
    SetSeen(m_seen);
}

void PaneContents::SetSeen(bool on) {
    m_seen = on;
    if (on && std::exchange(m_stale, false)) Refill();
}

std::span<const DockPane> GetDockPanes() { return Table; }

RegisterPane::RegisterPane(int id, Factory create, std::source_location where) {
    Factories().Add(id, std::move(create), "The pane", where);
}

PaneContents* RegisterPane::CreateContents(int id) {
    const auto found = Factories().Find(id);
    if (!found) throw std::logic_error("The pane " + std::to_string(id) + " has no contents.");
    return (*found)();
}
