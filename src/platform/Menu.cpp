#include "platform/Menu.h"

static void CleanUp(std::vector<MenuItem>& items) {
    std::vector<MenuItem> kept;
    for (MenuItem& item : items) {
        if (item.Command == 0 && !item.IsSeparator()) {
            CleanUp(item.Items);
            if (item.Items.empty()) continue;
        }
        if (item.IsSeparator() && (kept.empty() || kept.back().IsSeparator())) continue;
        kept.push_back(std::move(item));
    }
    if (!kept.empty() && kept.back().IsSeparator()) kept.pop_back();
    items = std::move(kept);
}

void CleanUpMenu(CMenu& menu) { CleanUp(menu.Items); }
