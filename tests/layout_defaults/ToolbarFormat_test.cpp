#include "layout_defaults/ToolbarFormat.h"

#include <gtest/gtest.h>

#include "layout_defaults/Hex.h"
#include "platform/Exceptions.h"

namespace {

const std::string NewButton = "FFFF 0100 1200 'CBCGPToolbarButton'";
const std::string NewMenu = "FFFF 0100 1600 'CBCGPToolbarMenuButton'";
// Command 7 without a picture or a text; without the visible flag, and with it.
const std::string OldRecord = "07000000 00000000 FFFFFFFF 00 00000000 00000000 00000000 01000000";
const std::string Record = OldRecord + "01000000";
const std::string MenuRecord = Record + "00000000 00000000 01000000";

std::string Refusal(const std::string& list, int version = ToolbarDataVersion) try {
    DecodeItemList(Hex(list), version);
    return "accepted";
} catch (const CArchiveException& exception) {
    return exception.what();
}

}  // namespace

TEST(ToolbarFormat, BytesOfABarWithAMenu) {
    const ToolbarItem plain{.Command = 7};
    const ToolbarItem menu{ToolbarItem::MenuButton, -1, 0x40000, 3, "Ü", 1, 2, 3, 4, 0, 5, 6, 8, {plain, plain}};
    const ButtonsValue bar{0x4000, 0, {menu, plain}, 1, "Leiste", 57};
    // Classes and items are counted together: the menu's class is 1, the menu 2, the buttons' class 3.
    const auto bytes = Hex("00400000 00000000 0200" + NewMenu +
                           "FFFFFFFF 00000400 03000000 01DC 01000000 02000000 03000000 04000000 00000000"
                           "05000000 06000000 08000000 0200" +
                           NewButton + Record + "0380" + Record + "0380" + Record + "01000000 06'Leiste' 39000000");
    EXPECT_EQ(EncodeButtonsValue(bar), bytes);
    EXPECT_EQ(DecodeButtonsValue(bytes), bar);
    EXPECT_EQ(EncodeButtonsValue({}), Hex("00200000 01000000 0000 00000000 00 FF7F0000"));
}

TEST(ToolbarFormat, OlderVersionsLackWords) {
    const std::vector<ToolbarItem> button{{.Command = 7}}, menu{{.Class = ToolbarItem::MenuButton, .Command = 7}};
    EXPECT_EQ(DecodeItemList(Hex("0100" + NewButton + OldRecord), 0x60400), button);
    for (const int version : {0x60410, 0x70000}) {
        EXPECT_EQ(DecodeItemList(Hex("0100" + NewMenu + Record + "00000000 0000"), version), menu);
        EXPECT_NE(Refusal("0100" + NewMenu + MenuRecord + "0000", version), "accepted");
    }
    EXPECT_EQ(DecodeButtonsValue(Hex("00200000 01000000 0000 00000000 00"), -1), ButtonsValue());
}

TEST(ToolbarFormat, DamageIsRefusedWithItsPlace) {
    std::string deep = "0100" + NewMenu + MenuRecord;
    for (int level = 0; level < 20000; ++level) deep += "0100 0180" + MenuRecord;
    const std::pair<std::string, const char*> cases[] = {
        {"", "ends too early (at byte 0)"},
        {"FFFF FFFFFF7F" + NewButton + Record, "ends too early (at byte 6)"},
        {"0100" + NewButton + OldRecord + "010000", "ends too early (at byte 55)"},
        {"0100" + NewButton + "07000000 00000000 FFFFFFFF FF FFFF FFFFFF7F", "ends too early (at byte 45)"},
        {"0100" + NewButton + Record + "00", "left over (at byte 59)"},
        {"0100 FFFF 0100 0600 'CKonto'" + Record, "is no item of a toolbar (at byte 14)"},
        {"0100 0180" + Record, "unknown class (at byte 4)"},
        {"0100 0000" + Record, "is empty (at byte 4)"},
        {"0200" + NewButton + Record + "0200" + Record, "a second time (at byte 61)"},
        {"0100" + NewMenu + MenuRecord + "0100 0200" + Record, "a second time"},  // a menu that holds itself
        {deep + "0000", "nested too deeply"},
    };
    for (const auto& [list, reason] : cases) {
        const std::string refusal = Refusal(list);
        EXPECT_TRUE(refusal.find(reason) != refusal.npos) << refusal << " instead of: " << reason;
    }
}
