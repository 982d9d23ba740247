// The frame's commands for the booking in the form, and for beginning the next one.
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/FrameCommands.h"
#include "app/ProjectWindow.h"
#include "app/Selection.h"
#include "bookings/CBuchung.h"
#include "controls/CTreeFormView.h"
#include "controls/Exchange.h"
#include "controls/Keys.h"
#include "groups/CBuchungsgruppe.h"
#include "panes/SearchPane.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Buchung.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "resources/strings/templates.h"
#include "tree/CTreeDocument.h"
#include "tree/Session.h"
#include "util/Dates.h"

namespace {

// The form shows the selected booking, whatever entry is marked in a list.
CBuchung* GetBookingInForm() { return g_Session.SelectedEntry ? g_Session.SelectedEntry->As<CBuchung>() : nullptr; }

// The first subordinate booking, else the booking behind this one in its list.
CTreeEntry* FindNext(CBuchung& booking) {
    if (!booking.Unterbuchungen.IsEmpty()) return booking.Unterbuchungen.First();
    const auto& list = booking.GetParentArray()->GetEntries();
    auto place = std::ranges::find(list, &booking, [](auto& entry) { return entry.get(); });
    return ++place == list.end() ? nullptr : place->get();
}

// Puts the caret into the amount or, if it is there, into the amount of the next booking.
void GotoValueInput() {
    constexpr int Amount = Dlg::Buchung::Betrag_als_Zahl;
    // A mistyped template has made no booking: the amount that is typed next would replace that of the booking before.
    if (static_cast<SearchPane&>(g_pMainFrame->GetPane(Pane::Muster)).IsSearchingInVain()) return;
    ProjectWindow& window = *g_pMainFrame->GetActiveProject();
    if (window.GetForm().GetSheet().Get(Amount)->hasFocus()) {
        CTreeEntry* next = FindNext(*GetBookingInForm());
        if (!next || !window.GetTree().SelectEntry(*next)) return;
    }
    window.GetForm().GetSheet().Focus(Amount);
    BringKeysTo(window);
}

// The new date counts as typed: the booking changes when its form is left.
void GoToNextDay() {
    auto& edit = *g_pMainFrame->GetActiveProject()->GetForm().GetSheet().GetEdit(Dlg::Buchung::Datum);
    const COleDateTime next = ReadDate(edit.GetText()) + 1;
    if (edit.isReadOnly() || !next.IsValid()) return;
    edit.SetTextNotify(ShowDate(next));
    g_Session.g_Buchungsdatum = TruncatedToDay(next);
}

// The selected group, or the group in which the selected entry lies.
CBuchungsgruppe* FindGroup() {
    CTreeEntry* entry = g_Session.SelectedEntry.get();
    while (entry && !entry->IsA<CBuchungsgruppe>()) entry = entry->GetParent();
    return static_cast<CBuchungsgruppe*>(entry);
}

// For entries that make no bookings themselves, such as a re-posting. Without a new booking or a message, the tree
// would take what is typed next for a search, and the user would overwrite the entry that it finds.
void BeginInGroup() {
    const Unasked unasked;
    if (!g_Session.ActiveDocument->CommitViews()) return;
    if (CBuchungsgruppe* group = FindGroup())
        group->OnCommand(Cmd::InsertNextBooking);
    else
        UserInterface::Current().ShowMessage(LoadStr(Str::SelectGroupFirst));
}

const FrameCommands g_commands({
    {Cmd::GoToAmount, GotoValueInput, [](CCmdUI& state) { state.Enable(GetBookingInForm()); }},
    {Cmd::NextDay, GoToNextDay,
     [](CCmdUI& state) { state.Enable(GetBookingInForm() && GetMeant() == GetBookingInForm()); }},
    {Cmd::NewBuchung, BeginInGroup,
     [](CCmdUI& state) {
         if (CBuchungsgruppe* group = FindGroup()) group->OnUpdateCommandUI(state);
     }},
    {Cmd::InsertNextBooking, BeginInGroup, [](CCmdUI& state) { state.Enable(g_Session.ActiveDocument); }},
});

}  // namespace
