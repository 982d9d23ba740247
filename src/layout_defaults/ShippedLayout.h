// The arrangement of bars and panes that a first start and a reset bring. The frame builds it from these tables, so it
// needs no seeded settings.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

struct LayoutRect {
    int32_t Left = 0, Top = 0, Right = 0, Bottom = 0;

    int Width() const { return Right - Left; }
    int Height() const { return Bottom - Top; }
    bool operator==(const LayoutRect&) const = default;
};

// The numbers are the stored ones.
enum class DockEdge : int32_t { Left = 0x1000, Top = 0x2000, Right = 0x4000, Bottom = 0x8000 };

// Panes that share one place, as tabs where they are several.
struct PaneGroup {
    DockEdge Edge;
    std::vector<int> Panes;  // Pane::…, in the order of their tabs
};

// Each pane is in one group. Of two groups, the later one lies further out in the window.
const std::vector<PaneGroup>& GetShippedPaneGroups();

// The width of the project tree in new settings, which no user has chosen.
inline constexpr int SeededTreeWidth = 230;

inline constexpr int CaptionBarNumber = 6007;

// `bar` is a Pane::…, a Toolbar::… or CaptionBarNumber. An unknown one is hidden, and its rectangle is empty.
bool IsShippedVisible(int bar);
// The rectangle's width counts at the left and the right edge, its height at the bottom.
LayoutRect GetShippedDockedRect(int bar);

struct WindowPlacement {
    LayoutRect Rect;  // on the screen, while not maximised
    bool Maximised = false;
};

// "MainWindowRect" and "ShowCmd" of the user's settings. Nothing when the rectangle is missing, empty or absurd, or is
// the one in new settings, which nobody chose.
std::optional<WindowPlacement> ReadSeededWindowPlacement();
