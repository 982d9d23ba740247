#include "controls/DialogResource.h"

#include <QAbstractButton>

#include "app/Accelerators.h"
#include "controls/AllPictures.h"
#include "controls/ControlSheet.h"
#include "controls/Look.h"
#include "platform/LanguageModule.h"
#include "resources/dialogs/Buchung.h"
#include "resources/dialogs/Konto.h"
#include "resources/pictures.h"
#include "tree/EntryType.h"

namespace {

// A resource that refers to something that does not exist throws an exception with its name.
TEST(Resources, EveryOneLoads) {
    ApplyLook(Look::Light);  // chooses the theme of the icons
    for (const auto& [name, number] : GetResourceNames()) {
        SCOPED_TRACE(name);
        if (name.starts_with("Str::")) LoadStr(StringId{number});
        if (name.starts_with("Pane::")) GetIcon(number);
        if (name.starts_with("Dlg::") && name.ends_with("::Dialog")) ControlSheet sheet(DialogId{number});
        if (name.starts_with("Menu::")) {
            EXPECT_FALSE(LoadMenuResource(number).Items.empty());
        }
    }
    for (const ToolbarResource& bar : LoadToolbars())
        for (const int command : bar.Commands) EXPECT_TRUE(!command || !GetCommandIcon(command).isNull()) << command;
    Accelerators();
    for (const auto& [name, icon] : LoadAllPictures()) EXPECT_FALSE(icon.pixmap(16).isNull()) << name;
    for (const EntryType* type : EntryType::GetAll()) {
        if (type->Name.starts_with("Test") || type->IsAbstract()) continue;
        EXPECT_FALSE(GetEntryIcon(type->Name, type->Image).isNull()) << type->Name;
        if (type->Menu) LoadMenuResource(type->Menu);
    }
}

std::string GetError(const std::function<void()>& step) try {
    step();
    return "no error";
} catch (const std::logic_error& error) {
    return error.what();
}

TEST(Resources, WhatDoesNotExistIsNamed) {
    ControlSheet sheet(Dlg::Konto::Dialog);
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { sheet.GetText(77); }, "Konto has no control 77"},
        {[&] { sheet.SetText(77, ""); }, "Konto has no control 77"},
        {[&] { sheet.Enable({77}, true); }, "Konto has no control 77"},
        {[&] { sheet.Show({77}, true); }, "Konto has no control 77"},
        {[&] { sheet.Focus(77); }, "Konto has no control 77"},
        {[] { LoadDialog(DialogId{77}); }, "no dialog 77"},
        {[] { GetIcon(77); }, "no picture 77"},
        {[] { GetEntryIcon("Konto", Img::Buchung::Locked); }, "no picture Konto 1789"},
    };
    for (const auto& [step, expected] : cases) EXPECT_PRED_FORMAT2(testing::IsSubstring, expected, GetError(step));
}

TEST(DialogResource, ASlipInALineIsNamed) {
    const std::pair<const char*, const char*> cases[] = {
        {"5522 edit ID 0,0 9x9 wied", "Unknown word wied in dialogs/Konto.txt: 5522"},
        {"5522 label - 0,0 9x9 \"Open", "Unknown word \"Open"},
        {"5522 edit ID 0,0 wide", "No place and size"},
        {"5522 edti ID 0,0 9x9", "edti"},
        {"5522 edit ID 0,0 9x9 tip=Nothing", "no Str::Nothing"},
        {"5522 button ID 0,0 9x9 picture=Nothing", "no Img::Nothing"},
        {"5522 edit ID 0,0 9x9 if=Nothing", "no Dlg::Konto::Nothing"},
        {"5522 edit ID 0,0 9x9\n5508 check Trend 0,0 9x9 if=ID", "5522 is no check box"},
        {"5512 check negativ 0,0 9x9 if=Trend\n5508 check Trend 0,0 9x9 unless=negativ", "enables itself"},
        {"page AccountDataPage", "no tabs"},
    };
    for (const auto& [lines, expected] : cases) {
        const LanguageModule module("dialogs/Konto.txt", lines);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, expected, GetError([] { ControlSheet sheet(Dlg::Konto::Dialog); }));
    }
}

TEST(DialogResource, TextsAreDecoded) {
    const LanguageModule module("dialogs/Konto.txt",
                                "5521 label - 0,0 9x9 wide \"Stra\xC3\x9F"
                                "e \"wide\"\\n\xE2\x82\xAC\"\r\n");
    EXPECT_EQ(ControlSheet(Dlg::Konto::Dialog).GetText(5521), "Straße \"wide\"\r\n€");
}

TEST(DialogResource, ABoxEnablesWhileItIsOnItself) {
    using namespace Dlg::Konto;
    ControlSheet sheet(Dialog);
    auto isOpen = [&] { return !sheet.GetEdit(Vergleichsmonat)->isReadOnly(); };
    sheet.SetText(Trend, "1");
    EXPECT_FALSE(isOpen());
    sheet.Get<QAbstractButton>(Schatzwert_erstellen)->click();
    EXPECT_TRUE(isOpen());
    // A control that the code has locked stays locked, and so does one that depends on it.
    for (const int locked : {Vergleichsmonat, Schatzwert_erstellen}) {
        sheet.Enable({locked}, false);
        sheet.SetText(Trend, "0");
        sheet.SetText(Trend, "1");
        EXPECT_FALSE(isOpen());
        sheet.Enable({locked}, true);
        EXPECT_TRUE(isOpen());
    }
    sheet.Get<QAbstractButton>(Einen_festen_Wert_verwenden)->click();
    sheet.Enable({Vergleichsmonat}, true);
    EXPECT_FALSE(isOpen());
}

TEST(DialogResource, GroupsOfRadioButtonsOnOnePageAreApart) {
    ControlSheet sheet(EmptyDialog);
    int count = 0;
    for (auto kind : {"radio:Sign", "radio:Sign", "radio:Side", "radio:Side", "radio"})
        sheet.Add({.Id = ++count, .Kind = kind});
    for (int id : {1, 3, 5, 2}) sheet.Get<QAbstractButton>(id)->click();
    CString shown;
    for (int id = 1; id <= count; ++id) shown += sheet.GetText(id);
    EXPECT_EQ(shown, "01101");
    // Tab leads to the radio button that is on, also while the user has not clicked any.
    sheet.SetText(1, "1"), sheet.SetText(2, "0");
    EXPECT_TRUE(sheet.Get(1)->focusPolicy() & Qt::TabFocus);
    EXPECT_FALSE(sheet.Get(2)->focusPolicy() & Qt::TabFocus);
}

TEST(DialogResource, ABoxLocksOnlyWhileItCanBeSeen) {
    using namespace Dlg::Buchung;
    ControlSheet sheet(Dialog);
    EXPECT_TRUE(sheet.Get(Today)->isEnabled());
    sheet.SetText(ubernehmen, "1");
    EXPECT_FALSE(sheet.Get(Today)->isEnabled());
    sheet.Show({ubernehmen}, false);
    EXPECT_TRUE(sheet.Get(Today)->isEnabled());
}

}  // namespace
