// A dialog as its file in resources/dialogs/ describes it. Konto.txt gives "resources/dialogs/Konto.h" with
// Dlg::Konto::Dialog, and a name for each control: that of its field, unless it has one of its own.
//
//     dialog 1173 title=AccountTitle
//     5524 edit Bezeichnung 72,40 280x13 wide
//     page AccountDataPage
//     5502=Reset button - 72,60 40x13 if=Trend "Reset"
//     reserve 3333=FilterBox
//
// A control's line has its number, kind, the field that it shows ("-" for none), and its place and size in dialog
// units. Then come in any order, and the text in quotes last:
//     wide            reaches to the right edge       tall          takes what is left of the height
//     readonly                                        mouse         the Tab key passes it by
//     last            seldom filled: the Tab key comes there after the other fields
//     tip=STRING                                      picture=PICTURE
//     if=BOX          enabled only while that check box or radio button is on: ticked, shown, and enabled itself
//     unless=BOX      only while it is not; a line may have several of both
//     item=STRING     of a choice, one for each in their order
// "page STRING" begins a page of the tabs, and "reserve" names a control that is made at run time. The kinds stand in
// ControlKinds.cpp.
#pragma once

#include <optional>
#include <vector>

#include "controls/DialogLayout.h"
#include "controls/ReferencePicker.h"
#include "platform/Resources.h"

struct ControlSpec {
    struct Condition {
        int Box;
        bool On = true;
    };
    int Id = 0;
    CString Kind = {}, Field = {}, Text = {};
    DialogLayout::Place Place = {};
    bool ReadOnly = false, MouseOnly = false, Last = false;
    std::optional<StringId> Tip = {};
    int Picture = 0;
    std::vector<Condition> EnabledBy = {};
    std::vector<StringId> Items = {};
    ReferencePicker::Choices Choices = {};  // of a list that is made at run time
    ReferencePicker::Completion Completion = {};
};

struct DialogResource {
    struct Page {
        StringId Title;
        std::vector<ControlSpec> Controls;
    };
    CString Name;
    std::optional<StringId> Title;
    std::vector<ControlSpec> Controls;  // outside the pages
    std::vector<Page> Pages;
};

// Has no title and no controls.
inline constexpr DialogId EmptyDialog{};

// An unknown dialog, and a word or name in its file that means nothing, is a logic_error.
DialogResource LoadDialog(DialogId id);
