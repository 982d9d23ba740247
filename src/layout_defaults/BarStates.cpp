// The sections "BarState-…": an older form of the arrangement, which is stored and never read.
#include <array>

#include "layout_defaults/SeedTable.h"
#include "resources/toolbars.h"

namespace {

constexpr int TopDock = 59419, RightDock = 59421, BottomDock = 59422, FloatingDock = 59423;
// Added to a bar's number in a dock's list: the place is kept for it while it is hidden.
constexpr int Hidden = 0x10000;

struct SizingBar {
    int Id, X, Y, Dock;
    LayoutRect Docked;
    int FloatStyle, FloatX, FloatY;
};

struct BarSizes {
    int Id;
    std::array<int, 6> Sizes;  // width and height: lying, upright, floating
};

struct Dock {
    int Id, Places;
    std::vector<std::pair<int, int>> Bars;  // place and bar; an empty place ends a row
    std::optional<std::pair<int, int>> FloatsAt{};
};

// clang-format off
constexpr SizingBar SizingBars[] = {
    {243, -3, -2, BottomDock, {-3, -2, 1281, 137}, 8196, -1, -1151377570},
    {274, -3, -2, BottomDock, {-3, -2, 914, 265}, 8192, 1638, 190},
    {1346, -3, -2, BottomDock, {-3, -2, 911, 409}, 8192, 1638, 172},
    {1296, -3, -2, RightDock, {-3, -2, 276, 457}, 8192, 1406, 95},
    {1307, -3, -2, BottomDock, {-3, -2, 1281, 247}, 8192, 1638, -8},
    {1330, -3, -2, BottomDock, {-3, -2, 1281, 109}, 8196, -1, -1151377570},
    {1335, 273, -2, BottomDock, {-3, -2, 942, 248}, 8192, 345, 422},
    {1359, -3, -2, BottomDock, {-3, -2, 911, 401}, 8192, 1638, 52},
    {1401, -4, 267, BottomDock, {0, 267, 1018, 622}, 8196, -1, -1151377570},
    {1253, -3, -2, BottomDock, {-3, -2, 209, 248}, 8192, 1638, 79},
    {1613, -3, -2, BottomDock, {-3, -2, 1281, 340}, 8192, 1198, 156},
};

constexpr BarSizes Sizes[] = {
    {1253, {212, 250, 358, 770, 837, 857}},
    {1296, {146, 249, 279, 459, 103, 127}},
    {1307, {1284, 267, 100, 489, 471, 100}},
    {1330, {1284, 111, 100, 677, 100, 100}},
    {1331, {623, 511, 100, 100, 881, 906}},
    {1335, {735, 250, 266, 845, 873, 580}},
    {1346, {914, 411, 92, 579, 798, 666}},
    {1359, {914, 403, 370, 685, 690, 803}},
    {1401, {1018, 355, 80, 467, 80, 80}},
    {1613, {1284, 342, 100, 568, 100, 100}},
    {243, {1284, 139, 80, 419, 80, 80}},
    {274, {917, 267, 429, 402, 1021, 539}},
};

std::vector<Dock> GetDocks() {
    return {
        {TopDock, 5, {{1, Hidden + 1331}, {3, Hidden + 1335}}},
        {BottomDock, 62, {{1, 1359}, {3, 243}, {7, 1330}, {22, 1401}, {52, 1613}, {54, 274}, {55, 1307}, {57, 1346},
                          {59, 1253}, {60, 1335}}},
        {RightDock, 3, {{1, 1296}}},
        {RightDock, 3, {{1, 1296}}, {{1383, 210}}},
        {FloatingDock, 3, {{1, 1253}}, {{1398, 99}}},
        {FloatingDock, 3, {{1, 1253}}, {{1331, 96}}},
    };
}
// clang-format on

// A section without "BarID" has its "Visible" set at every start.
SeedTable& BeginHidden(SeedTable& table, const CString& name) {
    return table.In("BarState-" + name).Add("Visible", 0, "BarID").Add("Visible", 0);
}

void AddDock(SeedTable& table, const Dock& dock) {
    const auto addPosition = [&] {
        table.Add("Horz", 1).Add("Floating", 1).Add("XPos", dock.FloatsAt->first).Add("YPos", dock.FloatsAt->second);
    };
    if (dock.Id == FloatingDock) addPosition();
    std::vector<int> places(dock.Places);
    for (const auto& [place, bar] : dock.Bars) places[place] = bar;
    table.Add("Bars", dock.Places);
    for (int place = 0; place < dock.Places; ++place) table.Add("Bar#" + std::to_string(place), places[place]);
    if (dock.Id != FloatingDock && dock.FloatsAt) addPosition();
}

}  // namespace

void AddBarStates(SeedTable& table) {
    table.In("BarState-Bar0").Add("BarID", Toolbar::Standard);
    int count = 0;
    const auto nextBar = [&](int id) -> SeedTable& {
        return BeginHidden(table, "Bar" + std::to_string(++count)).Add("BarID", id);
    };
    for (const SizingBar& bar : SizingBars) {
        nextBar(bar.Id).Add("XPos", bar.X).Add("YPos", bar.Y).Add("Docking", 1).Add("MRUDockID", bar.Dock);
        table.Add("MRUDockLeftPos", bar.Docked.Left).Add("MRUDockTopPos", bar.Docked.Top);
        table.Add("MRUDockRightPos", bar.Docked.Right).Add("MRUDockBottomPos", bar.Docked.Bottom);
        table.Add("MRUFloatStyle", bar.FloatStyle).Add("MRUFloatXPos", bar.FloatX).Add("MRUFloatYPos", bar.FloatY);
    }
    nextBar(59396);
    for (const Dock& dock : GetDocks()) AddDock(nextBar(dock.Id), dock);

    constexpr std::array SizeKeys{"sizeHorzCX", "sizeHorzCY", "sizeVertCX", "sizeVertCY", "sizeFloatCX", "sizeFloatCY"};
    for (const BarSizes& bar : Sizes) {
        BeginHidden(table, "SCBar-" + std::to_string(bar.Id));
        for (size_t i = 0; i < SizeKeys.size(); ++i) table.Add(SizeKeys[i], bar.Sizes[i]);
    }
    BeginHidden(table, "Summary").Add("Bars", 16).Add("ScreenCX", 1680).Add("ScreenCY", 1050);
}
