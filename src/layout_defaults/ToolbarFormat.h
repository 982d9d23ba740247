// The bytes of a bar's stored values: "Buttons", and the bare item lists "OriginalItems" and "OrigResetItems".
#pragma once

#include <cstdint>
#include <vector>

#include "platform/CString.h"

struct ToolbarItem {
    enum Kind { Button, MenuButton, CustomizeButton };
    enum StyleBit : uint32_t { Separator = 0x1, CheckBox = 0x2, Checked = 0x10000, Disabled = 0x40000 };
    static constexpr int32_t Submenu = -1, NoImage = -1;

    Kind Class = Button;
    int32_t Command = 0;
    uint32_t Style = 0;
    int32_t Image = NoImage;
    CString Text{};
    uint32_t UserImage = 0, DraggedFromList = 0, ShowText = 0, ShowImage = 1, Visible = 1;
    // A plain button stores none of these.
    uint32_t TearOff = 0, Palette = 0, PaletteRows = 1;
    std::vector<ToolbarItem> SubItems{};

    // An item without a picture shows its text.
    void SetImage(int32_t image) {
        Image = image;
        ShowImage = image >= 0;
        ShowText = !ShowImage;
    }
    bool operator==(const ToolbarItem&) const = default;
};

struct ButtonsValue {
    uint32_t Alignment = 0x2000;  // at the top
    uint32_t Visible = 1;
    std::vector<ToolbarItem> Items{};
    uint32_t TextLabels = 0;
    CString Name{};
    int32_t FloatingWidth = 32767;

    bool operator==(const ButtonsValue&) const = default;
};

// The version that is written. Values of older ones lack some words.
inline constexpr int ToolbarDataVersion = 0xA0300;

std::vector<uint8_t> EncodeItemList(const std::vector<ToolbarItem>& items);
std::vector<uint8_t> EncodeButtonsValue(const ButtonsValue& value);

// The bytes must be used up exactly. CArchiveException says what is wrong, and at which byte.
std::vector<ToolbarItem> DecodeItemList(const std::vector<uint8_t>& bytes, int dataVersion = ToolbarDataVersion);
ButtonsValue DecodeButtonsValue(const std::vector<uint8_t>& bytes, int dataVersion = ToolbarDataVersion);
