#include "layout_defaults/ToolbarFormat.h"

#include <algorithm>
#include <array>

#include "layout_defaults/Blocks.h"

namespace {

// By ToolbarItem::Kind.
constexpr std::array<std::string_view, 3> ClassNames{"CBCGPToolbarButton", "CBCGPToolbarMenuButton",
                                                     "CCustomizeButton"};
// The first data versions that have these words. One later version lacks the palette again.
constexpr int WithFloatingWidth = 0x60200, WithVisibleFlag = 0x60410, WithPalette = 0x60520, WithoutPalette = 0x70000;
constexpr int DeepestMenu = 32;
// A tag, three words, an empty text and four flags.
constexpr size_t SmallestItem = 2 + 12 + 1 + 16;

void WriteItems(CArchive& ar, const std::vector<ToolbarItem>& items) {
    ar.WriteCount(items.size());
    for (const ToolbarItem& item : items) {
        ar.WriteClass(ClassNames[item.Class]);
        ar << item.Command << item.Style << item.Image << item.Text;
        ar << item.UserImage << item.DraggedFromList << item.ShowText << item.ShowImage << item.Visible;
        if (item.Class == ToolbarItem::Button) continue;
        ar << item.TearOff << item.Palette << item.PaletteRows;
        WriteItems(ar, item.SubItems);
    }
}

// The archive itself refuses an item that is named a second time, as a menu that holds itself would be.
ToolbarItem::Kind ReadKind(CArchive& ar) {
    const ArchiveClass* stored = ar.ReadClass();
    if (!stored) ar.Refuse("An item is empty");
    const auto known = std::ranges::find(ClassNames, std::string_view(stored->Name));
    if (known == ClassNames.end()) ar.Refuse("The class \"" + stored->Name + "\" is no item of a toolbar");
    return static_cast<ToolbarItem::Kind>(known - ClassNames.begin());
}

std::vector<ToolbarItem> ReadItems(CArchive& ar, int version, int depth = 0) {
    if (depth > DeepestMenu) ar.Refuse("The menus are nested too deeply");
    std::vector<ToolbarItem> items(ar.ReadCount(SmallestItem));
    for (ToolbarItem& item : items) {
        item.Class = ReadKind(ar);
        ar >> item.Command >> item.Style >> item.Image >> item.Text;
        ar >> item.UserImage >> item.DraggedFromList >> item.ShowText >> item.ShowImage;
        if (version >= WithVisibleFlag) ar >> item.Visible;
        if (item.Class == ToolbarItem::Button) continue;
        ar >> item.TearOff;
        if (version >= WithPalette && version != WithoutPalette) ar >> item.Palette >> item.PaletteRows;
        item.SubItems = ReadItems(ar, version, depth + 1);
    }
    return items;
}

void ExpectEnd(const CArchive& ar) {
    if (ar.GetRemaining() > 0) ar.Refuse("Bytes are left over");
}

}  // namespace

std::vector<uint8_t> EncodeItemList(const std::vector<ToolbarItem>& items) {
    return MakeBlock([&](CArchive& ar) { WriteItems(ar, items); });
}

std::vector<uint8_t> EncodeButtonsValue(const ButtonsValue& value) {
    return MakeBlock([&](CArchive& ar) {
        ar << value.Alignment << value.Visible;
        WriteItems(ar, value.Items);
        ar << value.TextLabels << value.Name << value.FloatingWidth;
    });
}

std::vector<ToolbarItem> DecodeItemList(const std::vector<uint8_t>& bytes, int dataVersion) {
    CArchive ar(AsArchiveBytes(bytes));
    std::vector<ToolbarItem> items = ReadItems(ar, dataVersion);
    ExpectEnd(ar);
    return items;
}

ButtonsValue DecodeButtonsValue(const std::vector<uint8_t>& bytes, int dataVersion) {
    CArchive ar(AsArchiveBytes(bytes));
    ButtonsValue value;
    ar >> value.Alignment >> value.Visible;
    value.Items = ReadItems(ar, dataVersion);
    ar >> value.TextLabels >> value.Name;
    if (dataVersion >= WithFloatingWidth) ar >> value.FloatingWidth;
    ExpectEnd(ar);
    return value;
}
