#include "platform/Menu.h"

static MenuItem Item(int command) { return {command, "item", {}}; }
static MenuItem Submenu(std::vector<MenuItem> items) { return {0, "sub", std::move(items)}; }

TEST(Menu, CleaningUpLeavesNoEmptySubmenuAndNoIdleSeparator) {
    const MenuItem separator;
    CMenu menu{{separator, Submenu({separator}), separator, Item(1), separator, Submenu({}), separator,
                Submenu({separator, Item(2), separator, Submenu({})}), separator}};
    CleanUpMenu(menu);

    ASSERT_EQ(menu.Items.size(), 3u);
    EXPECT_EQ(menu.Items[0].Command, 1);
    EXPECT_TRUE(menu.Items[1].IsSeparator());
    ASSERT_EQ(menu.Items[2].Items.size(), 1u);
    EXPECT_EQ(menu.Items[2].Items[0].Command, 2);
}
