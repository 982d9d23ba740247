#include "layout_defaults/ToolbarState.h"

#include <algorithm>

#include "layout_defaults/ToolbarFormat.h"
#include "platform/Exceptions.h"
#include "platform/Settings.h"

static std::optional<ButtonsValue> ReadButtonsValue(int toolbar) try {
    return DecodeButtonsValue(Settings::User().GetBytes(GetToolbarSection(toolbar), "Buttons"));
} catch (const CArchiveException&) {
    return {};
}

CString GetToolbarSection(int toolbar) { return "Settings\\BCGToolBar-" + std::to_string(toolbar); }

std::optional<std::vector<ToolbarButton>> ReadToolbarButtons(int toolbar) {
    const std::optional<ButtonsValue> value = ReadButtonsValue(toolbar);
    if (!value) return {};
    std::vector<ToolbarButton> buttons;
    for (const ToolbarItem& item : value->Items)
        buttons.push_back({item.Style & ToolbarItem::Separator ? 0 : item.Command, !item.Visible});
    return buttons;
}

void WriteToolbarButtons(int toolbar, const std::vector<ToolbarButton>& buttons) {
    ButtonsValue value = ReadButtonsValue(toolbar).value_or(ButtonsValue());
    const std::vector<ToolbarItem> before = std::exchange(value.Items, {});
    for (const ToolbarButton& button : buttons) {
        ToolbarItem item{.Command = button.Command};
        if (button.IsSeparator())
            item.Style = ToolbarItem::Separator;
        else if (const auto same = std::ranges::find(before, button.Command, &ToolbarItem::Command);
                 same != before.end() && !(same->Style & ToolbarItem::Separator))
            item = *same;
        item.Visible = !button.Hidden;
        value.Items.push_back(std::move(item));
    }
    Settings::User().Set(GetToolbarSection(toolbar), "Buttons", EncodeButtonsValue(value));
}
