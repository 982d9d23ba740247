// The groups of panes at the window's edges, and the block in which they are stored.
#include <algorithm>

#include "layout_defaults/Blocks.h"
#include "layout_defaults/SeedTable.h"
#include "resources/panes.h"

namespace {

struct Tab {
    int Pane;
    const char* Label = "";  // only stored: the title shown is the resource's
};

struct Slider {
    LayoutRect Rect;
    int LowLimit = 0, HighLimit = 0;  // of its last drag
};

struct DockedGroup {
    DockEdge Edge;
    Slider Outer;
    std::vector<Tab> Tabs;
    // The panes lie in the left part of the group's container, not in the container itself.
    bool Nested = false;
    int InnerNumber = 0;  // 0: no slider within that part
    Slider Inner{};
};

const std::vector<DockedGroup>& GetDockedGroups() {
    using enum DockEdge;
    // clang-format off
    static const std::vector<DockedGroup> groups{
        {Right, {{886, 91, 890, 680}, -270, 887}, {{Pane::Muster}}, true, 3, {{1357, 91, 1361, 777}, -543, 844}},
        {Bottom, {{0, 518, 940, 522}}, {{Pane::Assistent}}},
        {Bottom, {{0, 431, 1706, 435}}, {{Pane::Terminkalender}}},
        {Left, {{442, 91, 446, 894}, -405, 2336}, {{Pane::Belege}}, true},
        {Bottom, {{0, 494, 1048, 498}, -613, 651}, {
            {Pane::Ubersicht_Konten, "Übersicht Konten"},
            {Pane::Dokumentenansicht, "Dokumentenansicht"},
            {Pane::Buchungen_auf_Konto, "Buchungen auf Konto"},
            {Pane::Monatsubersicht, "Monatsübersicht"},
            {Pane::Ubersicht_Buchungen, "Übersicht Buchungen"},
            {Pane::von_Konto_abhangige_Konten, "von Konto abhängige Konten"},
            {Pane::XT_Diagramm, "XT-Diagramm"},
            {Pane::Ubersicht_Klassifizierung, "Übersicht Klassifizierung"},
            {Pane::Offene_Posten, "Offene Posten"},
            {Pane::Meldungen, "Meldungen"},
        }, true, 1, {{1048, 781, 1052, 1513}, -1353, 1204}},
        {Bottom, {{0, 680, 1153, 684}, -1070, 341}, {{Pane::von_Buchung_abhangige_Konten}}},
    };
    // clang-format on
    return groups;
}

constexpr int SliderRecord = 0, PaneRecord = 1;
constexpr int None = 0, Default = -1;

// Without an edge, writes a slider within a group, which is upright and hidden.
void WriteSlider(CArchive& ar, const Slider& slider, int number, std::optional<DockEdge> edge = {}, int shown = 0) {
    constexpr int Horizontal = 0x1, Vertical = 0x2, Shown = 0x10000000, Thickness = 4;
    const int style = (edge == DockEdge::Bottom ? Horizontal : Vertical) | (shown ? Shown : 0);
    ar << (edge ? int(*edge) : None) << shown << number << Default << slider.Rect << shown << style << Thickness;
    ar << int(edge.has_value()) << slider.LowLimit << slider.HighLimit;
}

void WriteTabbedBar(CArchive& ar, const DockedGroup& group) {
    constexpr int AutoDelete = 1, WindowStyle = 0x46002848, Detachable = 1;
    const ControlBar& bar = *FindControlBar(TabbedBarNumber);
    ar << TabbedBarNumber << int(group.Tabs.size());
    for (const Tab& tab : group.Tabs) ar << tab.Pane;
    ar.WriteClass("CBCGPTabbedControlBar", 2);
    ar << int(group.Edge) << int(bar.Visible) << bar.Floated << bar.Docked << int(bar.Floating) << AutoDelete;
    ar << WindowStyle << int(group.Tabs.size());
    for (const Tab& tab : group.Tabs) {
        ar << CString(tab.Label) << int(IsShippedVisible(tab.Pane)) << tab.Pane << Detachable;
        ar << Default << Default;  // colours
    }
    ar << Default << None;  // no tab is active
}

// A container is: first pane, second pane, slider, has a left part, has a right part.
void WriteContainer(CArchive& ar, const DockedGroup& group) {
    if (group.Nested) ar << None << None << None << 1;
    if (group.Tabs.size() > 1)
        WriteTabbedBar(ar << None, group);
    else
        ar << group.Tabs.front().Pane << None;
    ar << group.InnerNumber;
    if (group.InnerNumber != None) WriteSlider(ar, group.Inner, group.InnerNumber);
    ar << None << None;
    if (group.Nested) ar << None;
}

// A group of tabs goes by the first of them.
void WritePaneName(CArchive& ar, const DockedGroup& group) {
    if (group.Tabs.size() > 1) ar << TabbedBarNumber;
    ar << group.Tabs.front().Pane;
}

void WriteDockingLayout(CArchive& ar) {
    ar << None << int(2 * GetDockedGroups().size());  // no tabs stand apart from the groups
    for (const DockedGroup& group : GetDockedGroups()) {
        const bool shown = std::ranges::any_of(group.Tabs, IsShippedVisible, &Tab::Pane);
        WriteSlider(ar << SliderRecord, group.Outer, Default, group.Edge, shown);
        WriteContainer(ar, group);
        WritePaneName(ar << 1, group);  // the list of what the group holds
        WritePaneName(ar << PaneRecord, group);
    }
    ar << None << None << None;  // floating, auto-hidden, taken out
}

}  // namespace

const std::vector<PaneGroup>& GetShippedPaneGroups() {
    static const std::vector<PaneGroup> groups = [] {
        std::vector<PaneGroup> result;
        for (const DockedGroup& group : GetDockedGroups()) {
            result.push_back({group.Edge, {}});
            for (const Tab& tab : group.Tabs) result.back().Panes.push_back(tab.Pane);
        }
        return result;
    }();
    return groups;
}

void AddDockingLayout(SeedTable& table) {
    table.In("Settings\\BCGPDockManager-150").Add("DockingCBAndSliders", MakeBlock(WriteDockingLayout));
}
