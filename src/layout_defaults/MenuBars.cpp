// The two menu bars as they are stored. Neither is ever loaded: the menu shown is the resource's.
#include "layout_defaults/SeedTable.h"
#include "resources/menus.h"

namespace {

using Items = std::vector<ToolbarItem>;

ToolbarItem Item(int command, const char* text, int image = ToolbarItem::NoImage) {
    ToolbarItem item{.Class = ToolbarItem::MenuButton, .Command = command, .Text = text};
    item.SetImage(image);
    return item;
}

ToolbarItem Line() {
    ToolbarItem item = Item(0, "");
    item.Style = ToolbarItem::Disabled;
    return item;
}

ToolbarItem Popup(const char* text, Items items, int command = 0) {
    ToolbarItem item = Item(command, text);
    item.SubItems = std::move(items);
    return item;
}

ToolbarItem Submenu(const char* text, Items items) { return Popup(text, std::move(items), ToolbarItem::Submenu); }

// clang-format off
Items GetMenus() {
    return {
        Popup("&Datei", {
            Submenu("&Neu", {
                Item(Cmd::NewProject, "&Projekt"),
            }),
            Item(Cmd::OpenExample, "&Beispieldatei öffnen"),
            Item(Cmd::OpenProject, "Ö&ffnen"),
            Item(Cmd::CloseProject, "S&chließen"),
            Item(Cmd::Save, "&Speichern\tstrg + S"),
            Item(Cmd::SaveAs, "Speichern &unter..."),
            Line(),
            Item(Cmd::SelectScanner, "&Scanner auswählen"),
            Item(Cmd::Scan, "&Scannen\tF5"),
            Line(),
            Item(Cmd::PageSetup, "&Seiteneinstellung"),
            Item(Cmd::PrinterSetup, "Drucker&einstellungen"),
            Item(Cmd::Print, "&Drucken"),
            Item(Cmd::PrintPreview, "Druck&vorschau"),
            Line(),
            Item(Cmd::Exit, "&Beenden"),
            Line(),
            Item(Cmd::RecentFile1, "1"),
            Item(Cmd::RecentFile2, "2"),
            Item(Cmd::RecentFile3, "3"),
            Item(Cmd::RecentFile4, "4"),
            Item(Cmd::RecentFile5, "5"),
            Item(Cmd::RecentFile6, "6"),
            Item(Cmd::RecentFile7, "7"),
            Item(Cmd::RecentFile8, "8"),
        }),
        Popup("&Bearbeiten", {
            Item(Cmd::Copy, "&Kopieren"),
            Item(Cmd::Paste, "&Einfügen"),
            Item(Cmd::Delete, "&Löschen"),
            Item(Cmd::SearchTemplates, "&In Vorlagen suchen\tF4"),
            Item(Cmd::OpenVoucher, "&Beleg öffnen\tF9"),
            Line(),
            Item(Cmd::ApplyRules, "&Regeln anwenden"),
            Line(),
            Item(Cmd::MarkReviewed, "&Buchung(en) überprüft\tF7"),
            Item(Cmd::MarkAccepted, "&Buchung(en) annehmen\tF8"),
            Item(Cmd::ResetAccepted, "&Buchung(en) Annahme aufheben"),
            Line(),
            Item(Cmd::ReplaceAccount, "&Konto suchen und ersetzen"),
            Item(Cmd::AccountGroupBegin, "&Kontogruppierung Anfang"),
            Item(Cmd::AccountGroupEnd, "&Kontogruppierung Ende"),
            Item(Cmd::CreateAccountGroup, "&Kontogruppe anlegen"),
            Item(Cmd::GoToAmount, "&Gehe zur Betragseingabe\tstrg + D"),
            Item(Cmd::NextDay, "&Nächster Tag\tstrg + F"),
            Item(Cmd::DeleteOldBookings, "&Alte Buchungen entfernen"),
        }),
        Popup("&Extras", {
            Item(Cmd::Options, "&Parameter"),
            Item(Cmd::Refresh, "&Aktualisieren\tstrg + N"),
            Item(Cmd::RefreshAutomatically, "&Informationsfenster automatisch aktualisieren"),
            Item(Cmd::ChartMonthBalance, "&Grafik: Monatssaldo"),
            Item(Cmd::ChartTotalBalance, "&Grafik: Gesamtsaldo"),
            Item(Cmd::RemoveAllFromChart, "&Grafik: keine zusätzlichen Kurven anzeigen"),
            Item(Cmd::NextVoucher, "&Nächster Beleg\tF4"),
            Item(Cmd::PreviousVoucher, "&Vorheriger Beleg\tF3"),
            Item(Cmd::HideVouchers, "&Keinen Beleg anzeigen\tstrg + Q"),
            Item(Cmd::VoucherAsReference, "&Beleg als Dokumentenverweis übernehmen"),
            Line(),
            Item(Cmd::EnterSubordinate, "&Untergeordnete Buchung erfassen\tF6"),
            Line(),
            Item(Cmd::ConvertToXml, "&In das XML 'xpek-Format' konvertieren"),
            Submenu("&Layout", {
                Item(Cmd::LookXP, "XP-Design"),
                Item(Cmd::Look2000, "2008-Design"),
                Item(Cmd::LookBlack, "schwarzes Design"),
            }),
        }),
        Popup("&Neu", {
            Item(Cmd::NewOrdner_Klassifizierung, "&Ordner Klassifizierung"),
            Item(Cmd::NewOrdner_Buchungen, "&Ordner Buchungen"),
            Item(Cmd::NewBuchungsgruppe, "&Buchungsgruppe"),
            Item(Cmd::NewOrdner_Konten, "&Ordner Konten"),
            Item(Cmd::NewOrdner_Muster, "&Ordner Muster"),
            Item(Cmd::NewOrdner_Bericht, "&Ordner Bericht"),
            Item(Cmd::NewBuchung, "&Buchung\tstrg + B"),
            Item(Cmd::NewDokumentenverweis, "&Dokumentenverweis"),
            Item(Cmd::NewAbhangige_Buchung, "&abhängige Buchung"),
            Item(Cmd::NewUmbuchung__prozentual_, "&Umbuchung 'prozentual'"),
            Item(Cmd::NewKlassifizierung, "&Klassifizierung"),
            Item(Cmd::NewKonto, "&Konto"),
            Item(Cmd::NewMuster, "&Muster"),
            Item(Cmd::NewLesezeichen, "&Lesezeichen"),
            Item(Cmd::NewBericht_, "&Bericht "),
            Item(Cmd::NewKonto_Summe, "&Konto Summe"),
            Item(Cmd::NewKontoauswertung, "&Kontoauswertung"),
            Item(Cmd::NewBerichtstext, "&Berichtstext"),
            Item(Cmd::NewKonto_Journal, "&Konto Journal"),
            Item(Cmd::NewBericht_offene_Posten, "&Bericht offene Posten"),
        }),
        Popup("&Toolbar", {
            Item(Cmd::ToolbarList, "&ID_VIEW_TOOLBARS"),
            Item(Cmd::CaptionBar, "&ID_VIEW_CAPTIONBAR"),
        }),
        Popup("&Fenster", {
            Item(Cmd::ShowBelege, "&Belege"),
            Item(Cmd::ShowMuster, "&Muster "),
            Item(Cmd::ShowBuchungen_auf_Konto, "&Buchungen auf Konto"),
            Item(Cmd::ShowVon_Buchung_abhangige_Konten, "&von Buchung abhängige Konten"),
            Item(Cmd::ShowVon_Konto_abhangige_Konten, "&von Konto abhängige Konten"),
            Item(Cmd::ShowMonatsubersicht, "&Monatsübersicht"),
            Item(Cmd::ShowXT_Diagramm, "&XT-Diagramm"),
            Item(Cmd::ShowDokumentenansicht, "Dokumentenansicht"),
            Item(Cmd::ShowUbersicht_Konten, "&Übersicht Konten"),
            Item(Cmd::ShowUbersicht_Buchungen, "&Übersicht Buchungen"),
            Item(Cmd::ShowUbersicht_Klassifizierung, "Übersicht Klassifizierung"),
            Item(Cmd::ShowOffene_Posten, "&Offene Posten"),
            Item(Cmd::ShowMeldungen, "&Meldungen"),
            Line(),
            Item(Cmd::ResetLayout, "&Layout auf Voreinstellungen zurücksetzen"),
            Line(),
            Item(Cmd::ManageWindows, "&Fensterverwaltung"),
            Item(Cmd::CustomizeLayout, "&Ansicht einstellen"),
        }),
        Popup("&Hilfe", {
            Item(Cmd::ContextHelp, "&Kontexthilfe\tF1"),
            Line(),
            Item(Cmd::Contact, "&Kontakt / Fragen"),
            Line(),
            Item(Cmd::Homepage, "Voxam mbH im Internet..."),
            Item(Cmd::OnTheInternet, "&Kalu im Internet"),
            Line(),
            Item(Cmd::About, "&Über..."),
        }),
    };
}

// The older menu bar's commands have numbers that mean something else today, and its pictures are its own.
Items GetOlderMenus() {
    return {
        Popup("&Datei", {
            Submenu("&Neu", {
                Item(6007, "&Projekt"),
            }),
            Item(57601, "Ö&ffnen"),
            Item(57602, "S&chließen"),
            Item(57603, "&Speichern", 0),
            Item(57604, "Speichern &unter..."),
            Line(),
            Item(6033, "&Scanner auswählen"),
            Item(6036, "&Scannen\tF5", 1),
            Line(),
            Item(57605, "&Seiteneinstellung"),
            Item(57606, "Drucker&einstellungen"),
            Item(57607, "&Drucken", 2),
            Item(57609, "Druck&vorschau"),
            Line(),
            Item(57665, "&Beenden"),
            Line(),
            Item(57616, "1"),
            Item(57617, "2"),
            Item(57618, "3"),
            Item(57619, "4"),
        }),
        Popup("&Bearbeiten", {
            Item(2001, "&Kopieren"),
            Item(2003, "&Einfügen"),
            Item(2000, "&Löschen"),
            Item(6026, "&Beleg öffnen\tF9"),
            Item(6031, "&Buchung(en) überprüft\tF7"),
            Item(6034, "&Buchung(en) annehmen\tF8"),
            Item(6037, "&Buchung(en) Annahme aufheben"),
            Line(),
            Item(6046, "&Konto suchen und ersetzen"),
        }),
        Popup("&Extras", {
            Item(6003, "&Parameter"),
            Item(6011, "&Aktualisieren", 3),
            Item(6015, "&nächster Beleg\tF4"),
            Item(6017, "&vorheriger Beleg\tF3"),
            Line(),
            Item(6021, "&untergeordnete Buchung erfassen\tF6", 4),
            Line(),
            Item(6028, "&In das XML 'xpek-Format' konvertieren"),
            Submenu("&Layout", {
                Item(6035, "Design Windows 2000"),
                Item(6038, "Design Windows XP"),
                Item(6041, "Design Windows 2003"),
                Item(6043, "Design Outlook XP"),
                Item(6047, "Design Outlook 2007"),
                Item(6050, "Design Outlook 2007 2"),
                Item(6053, "Design Outlook 2007 2"),
                Item(6056, "Design Outlook 2007 3"),
                Item(6058, "Design Visual Studio 2005"),
                Item(6061, "Design Visual Studio 2008"),
                Item(6062, "Disign Carbon"),
            }),
        }),
        Popup("&Toolbar", {
            Item(6004, "&ID_VIEW_TOOLBARS"),
            Item(6008, "&ID_VIEW_CAPTIONBAR"),
        }),
        Popup("&Fenster", {
            Item(6000, "&Belege", 5),
            Item(6005, "&Muster", 6),
            Item(6009, "&Buchungen auf Konto", 7),
            Item(6013, "&von Buchung abhängige Konten", 8),
            Item(6016, "Dokumentenansicht", 9),
            Item(6018, "&Übersicht Konten", 10),
            Item(6023, "&Übersicht Buchungen", 11),
            Item(6027, "&Übersicht Kostenstellen", 12),
            Item(6030, "&offene Posten", 13),
            Item(6032, "&Meldungen", 14),
            Line(),
            Item(6039, "&Fensterverwaltung"),
            Item(6042, "&Ansicht einstellen"),
            Line(),
            Item(6048, "&ID_VIEW_CUSTOMIZE"),
            Item(6051, "&ID_MDI_MOVE_TO_NEXT_GROUP"),
            Item(6052, "&ID_MDI_MOVE_TO_PREV_GROUP"),
            Item(6055, "&ID_MDI_NEW_HORZ_TAB_GROUP"),
            Item(6059, "&ID_MDI_NEW_VERT_GROUP"),
            Item(6060, "&ID_MDI_CANCEL"),
        }),
        Popup("&Hilfe", {
            Item(6002, "&Kontexthilfe\tF1", 15),
            Line(),
            Item(6010, "&Kontakt / Fragen"),
            Line(),
            Item(6020, "Voxam mbH im Internet..."),
            Item(6024, "&Kalu im Internet"),
            Line(),
            Item(6040, "&Über..."),
        }),
    };
}
// clang-format on

// Plain buttons, in yet another numbering.
Items GetResetItems() {
    Items items;
    int image = 0;
    for (const int command : {57603, 6042, 57607, 0,    2001, 2003, 2000, 0,    6011, 6021, 0,    6000,
                              6004,  6008, 6013,  6016, 6018, 6024, 6030, 6034, 6037, 0,    6002, 0}) {
        items.push_back(command != 0 ? ToolbarItem{.Command = command, .Image = image++}
                                     : ToolbarItem{.Style = ToolbarItem::Separator});
    }
    return items;
}

void ForEachBelow(Items& menus, void (*change)(ToolbarItem&)) {
    for (ToolbarItem& menu : menus) {
        for (ToolbarItem& item : menu.SubItems) change(item);
        ForEachBelow(menu.SubItems, change);
    }
}

// The items as a resource has them: new ones, which know of no picture yet.
Items ToOriginalItems(Items menus) {
    ForEachBelow(menus, [](ToolbarItem& item) {
        item.Image = ToolbarItem::NoImage;
        item.ShowText = 0;
        item.ShowImage = 1;
    });
    return menus;
}

}  // namespace

void AddMenuBars(SeedTable& table) {
    const CString name = "Menüleiste";
    Items menus = GetMenus();
    ForEachBelow(menus, [](ToolbarItem& item) { item.SetImage(GetToolbarImage(item.Command)); });
    AddNameAndButtons(table, MenuBarNumber, name, menus)
        .Add("OriginalItems", EncodeItemList(ToOriginalItems(menus)))
        .Add("OrigResetItems", EncodeItemList(GetResetItems()));

    Items older = GetOlderMenus();
    AddNameAndButtons(table, OlderMenuBarNumber, name, older);
    for (ToolbarItem& menu : older) menu.Text = "";
    table.Add("OriginalItems", EncodeItemList(ToOriginalItems(std::move(older))));
}
