#include "panes/DockPanes.h"

#include <utility>

#include "util/Registry.h"

namespace {

constexpr auto Left = Qt::LeftDockWidgetArea, Right = Qt::RightDockWidgetArea, Bottom = Qt::BottomDockWidgetArea;

// In the order of their tabs.
constexpr DockPane Table[] = {
    {DockPane::Assistent, 1401, 0, Bottom},
    {DockPane::Terminkalender, 19538, 0, Bottom},
    {DockPane::Ubersicht_Konten, 11022, 6040, Bottom, AfterShowing::Refresh},
    {DockPane::Dokumentenansicht, 19729, 6035, Bottom, AfterShowing::SelectEntry},
    {DockPane::Buchungen_auf_Konto, 11077, 6011, Bottom, AfterShowing::RefreshAndSelectEntry},
    {DockPane::Monatsubersicht, 11105, 6023, Bottom, AfterShowing::SelectEntry},
    {DockPane::Ubersicht_Buchungen, 11098, 6044, Bottom, AfterShowing::Refresh},
    {DockPane::von_Konto_abhangige_Konten, 11046, 6017, Bottom, AfterShowing::SelectEntry},
    {DockPane::XT_Diagramm, 2350, 6030, Bottom, AfterShowing::SelectEntry},
    {DockPane::Ubersicht_Klassifizierung, 11104, 6050, Bottom, AfterShowing::Refresh},
    {DockPane::Offene_Posten, 11051, 6055, Bottom, AfterShowing::Refresh},
    {DockPane::Meldungen, 19556, 6058, Bottom, AfterShowing::Refresh},
    {DockPane::von_Buchung_abhangige_Konten, 11038, 6014, Bottom, AfterShowing::RefreshAndSelectEntry, true},
    {DockPane::Muster, 2349, 6008, Right, AfterShowing::RefreshAndSelectEntry, true},
    {DockPane::Belege, 11057, 6000, Left},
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
    return found ? (*found)() : nullptr;
}
