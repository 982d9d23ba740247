// What the user's settings hold about the toolbars, as plain data. A toolbar is named by its number (Toolbar::…).
#pragma once

#include <optional>
#include <vector>

#include "platform/CString.h"

struct ToolbarButton {
    int Command = 0;  // 0: a separator
    bool Hidden = false;

    bool IsSeparator() const { return Command == 0; }
    bool operator==(const ToolbarButton&) const = default;
};

// The toolbar's buttons as its value "Buttons" stores them: with runs of separators, and with commands that the program
// may not know. Nothing when the value is missing or damaged.
std::optional<std::vector<ToolbarButton>> ReadToolbarButtons(int toolbar);
// What else the stored value says about the bar stays.
void WriteToolbarButtons(int toolbar, const std::vector<ToolbarButton>& buttons);
// The section of "Buttons".
CString GetToolbarSection(int toolbar);

// Three switches for all toolbars: integers, 0 or 1. Shipped: on, on, off.
namespace ToolbarParameters {
inline constexpr char Section[] = "Settings\\BCGToolbarParameters";
inline constexpr char Tooltips[] = "Tooltips";
inline constexpr char ShortcutKeys[] = "ShortcutKeys";
inline constexpr char LargeIcons[] = "LargeIcons";
}  // namespace ToolbarParameters

// A text: the version of the program that ran last. Another version gives all toolbars the buttons of their resources.
namespace LastVersion {
inline constexpr char Section[] = "COptions";
inline constexpr char Name[] = "Version";
}  // namespace LastVersion
