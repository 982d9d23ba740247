// The shipped buttons of the seven toolbars.
#include "resources/toolbars.h"

#include "layout_defaults/SeedTable.h"
#include "layout_defaults/ToolbarState.h"
#include "resources/menus.h"

namespace {

struct Button {
    int Command = 0;     // 0: a separator
    uint32_t Style = 0;  // a snapshot, which says nothing about the command's state now
};

struct ShippedToolbar {
    int Number;
    const char* Name;  // only stored: the title shown is the resource's
    int FirstImage;    // only stored, for other versions: the pictures of its buttons count up from here
    std::vector<Button> Buttons;
};

const std::vector<ShippedToolbar>& GetShippedToolbars() {
    using enum ToolbarItem::StyleBit;
    // clang-format off
    static const std::vector<ShippedToolbar> toolbars{
        {Toolbar::Standard, "Standard", 0, {
            {Cmd::Save, Disabled}, {}, {Cmd::Scan}, {}, {Cmd::Print, Disabled}, {}, {}, {Cmd::Copy, Disabled},
            {Cmd::Paste, Disabled}, {Cmd::Delete, Disabled}, {}, {Cmd::Refresh},
            {Cmd::RefreshAutomatically, CheckBox | Checked}, {Cmd::ChartMonthBalance, CheckBox},
            {Cmd::ChartTotalBalance, CheckBox | Checked}, {}, {Cmd::EnterSubordinate, CheckBox}, {}, {},
            {Cmd::ShowBelege, CheckBox}, {Cmd::ShowMuster, CheckBox | Checked},
            {Cmd::ShowBuchungen_auf_Konto, CheckBox}, {Cmd::ShowVon_Buchung_abhangige_Konten, CheckBox | Checked},
            {Cmd::ShowVon_Konto_abhangige_Konten, CheckBox}, {Cmd::ShowMonatsubersicht, CheckBox},
            {Cmd::ShowXT_Diagramm, CheckBox}, {Cmd::ShowDokumentenansicht, CheckBox},
            {Cmd::ShowUbersicht_Konten, CheckBox}, {Cmd::ShowUbersicht_Buchungen, CheckBox},
            {Cmd::ShowUbersicht_Klassifizierung, CheckBox}, {Cmd::ShowOffene_Posten, CheckBox},
            {Cmd::ShowMeldungen, CheckBox}, {}, {}, {}, {Cmd::ContextHelp}, {}, {}, {}, {},
        }},
        {Toolbar::Edit, "Bearbeitung", 25, {
            {Cmd::OpenVoucher}, {}, {Cmd::ApplyRules}, {}, {Cmd::MarkReviewed}, {Cmd::MarkAccepted},
            {Cmd::ResetAccepted}, {}, {Cmd::ReplaceAccount},
        }},
        {Toolbar::NewFolder, "Neue Ordner", 31, {
            {Cmd::NewOrdner_Klassifizierung}, {Cmd::NewOrdner_Buchungen}, {Cmd::NewBuchungsgruppe},
            {Cmd::NewOrdner_Konten}, {Cmd::NewOrdner_Muster}, {Cmd::NewOrdner_Bericht},
        }},
        {Toolbar::Booking, "Aktionen zur Buchung", 37, {
            {Cmd::NewBuchung}, {Cmd::NewDokumentenverweis}, {Cmd::NewAbhangige_Buchung},
            {Cmd::NewUmbuchung__prozentual_},
        }},
        {Toolbar::NewEntry, "Neuer Projektbaumeintrag", 41, {
            {Cmd::NewKlassifizierung}, {Cmd::NewKonto}, {Cmd::NewMuster}, {Cmd::NewLesezeichen},
        }},
        {Toolbar::AccountGroup, "Kontostruktur", 45, {
            {Cmd::AccountGroupBegin}, {Cmd::AccountGroupEnd}, {Cmd::CreateAccountGroup},
        }},
        {Toolbar::Report, "Berichtaktionen", 51, {
            {Cmd::NewBericht_}, {Cmd::NewKonto_Summe}, {Cmd::NewKontoauswertung}, {Cmd::NewBerichtstext},
            {Cmd::NewKonto_Journal}, {Cmd::NewBericht_offene_Posten},
        }},
    };
    // clang-format on
    return toolbars;
}

std::vector<ToolbarItem> GetCurrentItems(const ShippedToolbar& toolbar) {
    std::vector<ToolbarItem> items;
    int image = toolbar.FirstImage;
    for (const auto& [command, style] : toolbar.Buttons) {
        items.push_back(command != 0 ? ToolbarItem{.Command = command, .Style = style, .Image = image++}
                                     : ToolbarItem{.Style = ToolbarItem::Separator});
    }
    return items;
}

// The items as a resource has them: without styles, and a separator is an item without a picture.
std::vector<ToolbarItem> ToOriginalItems(std::vector<ToolbarItem> items) {
    for (ToolbarItem& item : items) {
        item.Style = 0;
        item.SetImage(item.Image);
    }
    return items;
}

// The items as a bar has them that was just built: no command has a state yet.
std::vector<ToolbarItem> ToResetItems(std::vector<ToolbarItem> items, int toolbar) {
    for (ToolbarItem& item : items) item.Style &= ToolbarItem::Separator;
    if (toolbar == Toolbar::Standard) {
        items.push_back({.Class = ToolbarItem::CustomizeButton, .Text = "Symbolleistenoptionen"});
        items.back().SetImage(ToolbarItem::NoImage);
    }
    return items;
}

}  // namespace

int GetToolbarImage(int command) {
    for (const ShippedToolbar& toolbar : GetShippedToolbars()) {
        int image = toolbar.FirstImage;
        for (const Button& button : toolbar.Buttons) {
            if (button.Command == 0) continue;
            if (button.Command == command) return image;
            ++image;
        }
    }
    return ToolbarItem::NoImage;
}

SeedTable& AddNameAndButtons(SeedTable& table, int number, const CString& name, const std::vector<ToolbarItem>& items) {
    const ControlBar& bar = *FindControlBar(number);
    const ButtonsValue buttons{.Alignment = uint32_t(bar.Edge),
                               .Visible = bar.Visible,
                               .Items = items,
                               .Name = name,
                               .FloatingWidth = bar.FloatingWidth};
    return table.In(GetToolbarSection(number)).Add("Name", name).Add("Buttons", EncodeButtonsValue(buttons));
}

void AddToolbars(SeedTable& table) {
    for (const ShippedToolbar& toolbar : GetShippedToolbars()) {
        const std::vector<ToolbarItem> items = GetCurrentItems(toolbar);
        AddNameAndButtons(table, toolbar.Number, toolbar.Name, items)
            .Add("OriginalItems", EncodeItemList(ToOriginalItems(items)))
            .Add("OrigResetItems", EncodeItemList(ToResetItems(items, toolbar.Number)));
    }
}
