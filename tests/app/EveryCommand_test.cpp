// Each item of a menu or toolbar is known to the frame or to some kind of entry. Else it would be greyed for good.
#include <gtest/gtest.h>

#include <set>

#include "app/FrameCommands.h"
#include "platform/Resources.h"
#include "resources/menus.h"
#include "tree/CTreeEntry.h"
#include "tree/EntryType.h"

namespace {

void Collect(const std::vector<MenuItem>& items, std::set<int>& commands) {
    for (auto& item : items) {
        if (item.Command) commands.insert(item.Command);
        Collect(item.Items, commands);
    }
}

bool Knows(CTreeEntry& entry, int command) {
    CCmdUI state(command);
    return entry.OnUpdateCommandUI(state);
}

TEST(EveryCommand, IsKnownWhereItIsOffered) {
    std::set<int> open;
    Collect(LoadMenuResource(Menu::Main).Items, open);
    for (auto& bar : LoadToolbars()) open.insert(bar.Commands.begin(), bar.Commands.end());
    std::erase_if(open, [](int command) { return command == 0 || FrameCommands::Find(command); });

    for (auto type : EntryType::GetAll()) {
        // The kinds of the tests borrow the menus of others.
        if (type->IsAbstract() || type->Name.starts_with("Test")) continue;
        auto entry = type->Create();
        std::erase_if(open, [&](int command) { return Knows(*entry, command); });
    }
    // No entry knows this command, since only special kinds of dependent bookings can be made.
    EXPECT_EQ(open, std::set<int>{Cmd::NewAbhangige_Buchung});
}

}  // namespace
