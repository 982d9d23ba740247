// Where the main window stands until the frame has stored its own place.
#include <algorithm>

#include "layout_defaults/Blocks.h"
#include "layout_defaults/SeedTable.h"

static constexpr int ShowNormal = 1, ShowMaximised = 3;
static constexpr LayoutRect SeededRect{85, 26, 1256, 900};

void AddWindowPlacement(SeedTable& table) {
    table.In(WindowPlacementSection)
        .Add("MainWindowRect", MakeRectBlock(SeededRect))
        .Add("Flags", 0)
        .Add("ShowCmd", ShowNormal);
}

std::optional<WindowPlacement> ReadSeededWindowPlacement() {
    const std::vector<uint8_t> bytes = Settings::User().GetBytes(WindowPlacementSection, "MainWindowRect");
    if (bytes.size() < sizeof(LayoutRect)) return {};
    LayoutRect rect;
    CArchive ar(AsArchiveBytes(bytes));
    for (int32_t* edge : {&rect.Left, &rect.Top, &rect.Right, &rect.Bottom}) {
        ar >> *edge;
        if (*edge < INT16_MIN || *edge > INT16_MAX) return {};  // beyond any screen
    }
    if (rect.Width() <= 0 || rect.Height() <= 0 || rect == SeededRect) return {};
    return WindowPlacement{rect, Settings::User().GetInt(WindowPlacementSection, "ShowCmd") == ShowMaximised};
}
