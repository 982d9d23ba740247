// For each bar and pane: whether it is shown, and where it docks and floats.
#include <algorithm>

#include "layout_defaults/Blocks.h"
#include "layout_defaults/SeedTable.h"
#include "resources/panes.h"
#include "resources/toolbars.h"

namespace {

using enum DockEdge;
constexpr int StatusBarNumber = 59393;
constexpr int Unset = 32767;

// Number, visible, floating, the edge it was last docked at (a pane's group says where it is now), row, width while
// floating, the rectangles docked and floating.
// clang-format off
constexpr ControlBar ControlBars[] = {
    {TabbedBarNumber, 0, 0, Left, 0, Unset, {0, 498, 1048, 873}, {414, 654, 1462, 1029}},
    {MenuBarNumber, 1, 0, Top, 0, 204, {0, 0, 1153, 28}, {10, 10, 110, 110}},
    {CaptionBarNumber, 1, 0, Left, 0, Unset, {0, 58, 1153, 91}, {10, 10, 110, 110}},
    {Toolbar::NewFolder, 0, 0, Top, 1, 57, {534, 28, 714, 58}, {10, 10, 110, 110}},
    {Toolbar::Booking, 0, 0, Top, 1, 29, {481, 28, 605, 58}, {10, 10, 110, 110}},
    {Toolbar::NewEntry, 0, 0, Top, 1, 29, {649, 28, 773, 58}, {10, 10, 110, 110}},
    {Toolbar::Report, 0, 0, Top, 2, 57, {688, 28, 868, 58}, {10, 10, 110, 110}},
    {Toolbar::Edit, 0, 0, Top, 2, 29, {555, 28, 759, 58}, {10, 10, 110, 110}},
    {Toolbar::AccountGroup, 0, 0, Top, 2, 57, {686, 28, 782, 58}, {10, 10, 110, 110}},
    {Toolbar::Standard, 1, 0, Top, 2, 113, {2, 28, 847, 58}, {10, 10, 110, 110}},
    {Pane::Assistent, 0, 0, Bottom, 0, Unset, {0, 522, 940, 602}, {48, 88, 128, 168}},
    {Pane::Dokumentenansicht, 0, 0, Bottom, 0, Unset, {4, 526, 1044, 843}, {1099, 1790, 3825, 2238}},
    {Pane::Meldungen, 0, 0, Bottom, 0, Unset, {4, 526, 1044, 843}, {1099, 1790, 3825, 2238}},
    {Pane::Terminkalender, 0, 0, Bottom, 0, Unset, {0, 435, 1706, 755}, {375, 232, 822, 583}},
    {Pane::Buchungen_auf_Konto, 0, 0, Bottom, 0, Unset, {4, 526, 1044, 843}, {1099, 1790, 3825, 2238}},
    {Pane::Ubersicht_Konten, 0, 0, Bottom, 0, Unset, {4, 526, 1044, 843}, {1020, 642, 2625, 1272}},
    {Pane::Muster, 1, 0, Left, 0, Unset, {890, 91, 1153, 680}, {865, 545, 1245, 1224}},
    {Pane::von_Buchung_abhangige_Konten, 1, 0, Bottom, 0, Unset, {0, 684, 1153, 827}, {1439, 1096, 2656, 1890}},
    {Pane::von_Konto_abhangige_Konten, 0, 0, Bottom, 0, Unset, {4, 526, 1044, 843}, {1099, 1790, 3825, 2238}},
    {Pane::Offene_Posten, 0, 0, Bottom, 0, Unset, {4, 526, 1044, 843}, {1099, 1790, 3825, 2238}},
    {Pane::Belege, 0, 0, Right, 0, Unset, {0, 91, 442, 894}, {-44, 426, 739, 713}},
    {Pane::Ubersicht_Buchungen, 0, 0, Bottom, 0, Unset, {4, 526, 1044, 843}, {1099, 1790, 3825, 2238}},
    {Pane::Ubersicht_Klassifizierung, 0, 0, Bottom, 0, Unset, {4, 526, 1044, 843}, {1099, 1790, 3825, 2238}},
    {Pane::Monatsubersicht, 0, 0, Bottom, 0, Unset, {4, 526, 1044, 843}, {1099, 1790, 3825, 2238}},
    {Pane::XT_Diagramm, 0, 0, Bottom, 0, Unset, {4, 526, 1044, 843}, {1099, 1790, 3825, 2238}},
    // Bars that the frame does not have.
    {1253, 1, 1, Right, 0, Unset, {647, 94, 956, 628}, {799, 235, 1137, 649}},
    {1296, 1, 1, Right, 0, Unset, {842, 76, 956, 628}, {2225, -53, 2560, 654}},
    {1307, 1, 1, Bottom, 0, Unset, {4, 478, 834, 602}, {317, 576, 786, 788}},
    {1330, 1, 1, Right, 0, Unset, {651, 98, 1062, 222}, {799, 235, 1137, 649}},
    {1335, 1, 1, Bottom, 0, Unset, {4, 478, 834, 602}, {317, 576, 786, 788}},
    {1346, 1, 1, Right, 0, Unset, {651, 98, 1062, 222}, {799, 235, 1137, 649}},
    {1359, 1, 1, Left, 0, Unset, {4, 478, 834, 602}, {1897, 105, 2701, 1044}},
    {1613, 1, 1, Right, 0, Unset, {651, 98, 1062, 222}, {799, 235, 1137, 649}},
    {1901, 1, 1, Right, 0, Unset, {651, 98, 1062, 222}, {799, 235, 1137, 649}},
    {1944, 1, 1, Right, 0, Unset, {651, 98, 1062, 222}, {799, 235, 1137, 649}},
    {1951, 1, 1, Right, 0, Unset, {651, 98, 1062, 222}, {799, 235, 1137, 649}},
    {1953, 1, 1, Bottom, 0, Unset, {4, 478, 834, 602}, {116, 79, 216, 179}},
    {243, 0, 0, Right, 0, Unset, {3, 817, 1381, 987}, {2133, 962, 2779, 1941}},
    {274, 1, 1, Right, 0, Unset, {651, 98, 1062, 222}, {799, 235, 1137, 649}},
    {StatusBarNumber, 1, 0, Left, 0, Unset, {0, 592, 804, 611}, {10, 10, 110, 110}},
    {OlderMenuBarNumber, 1, 0, Top, 0, 153, {0, 0, 1680, 23}, {10, 10, 110, 110}},
    {6008, 1, 0, Left, 0, Unset, {0, 48, 1089, 76}, {10, 10, 110, 110}},
    {6010, 1, 0, Left, 0, Unset, {0, 48, 1680, 76}, {10, 10, 110, 110}},
};
// clang-format on

int GetControlId(int number) {
    // A menu bar's section has the number of its menu, 0, behind its own.
    if (number == MenuBarNumber || number == OlderMenuBarNumber) return number / 10;
    return number == StatusBarNumber ? 0 : number;
}

}  // namespace

const ControlBar* FindControlBar(int number) {
    const auto found = std::ranges::find(ControlBars, number, &ControlBar::Number);
    return found == std::end(ControlBars) ? nullptr : found;
}

bool IsShippedVisible(int bar) {
    const ControlBar* found = FindControlBar(bar);
    return found && found->Visible;
}

LayoutRect GetShippedDockedRect(int bar) {
    const ControlBar* found = FindControlBar(bar);
    return found ? found->Docked : LayoutRect();
}

void AddControlBars(SeedTable& table) {
    for (const ControlBar& bar : ControlBars) {
        const std::string number = std::to_string(bar.Number);
        table.In("Settings\\BCGPBaseControlBar-" + number).Add("IsVisible", int(bar.Visible));
        table.In("Settings\\BCGPControlBar-" + number)
            .Add("ID", GetControlId(bar.Number))
            .Add("RectRecentFloat", MakeRectBlock(bar.Floated))
            .Add("RectRecentDocked", MakeRectBlock(bar.Docked))
            .Add("RecentFrameAlignment", int(bar.Edge))
            .Add("RecentRowIndex", bar.Row)
            .Add("IsFloating", int(bar.Floating))
            .Add("MRUWidth", bar.FloatingWidth)
            .Add("PinState", 0);
    }
}
