// The frame's commands about the voucher of an entry, and the one on display.
#include "app/CMainFrame.h"
#include "app/FrameCommands.h"
#include "app/ProjectWindow.h"
#include "app/Selection.h"
#include "bookings/Anfragen.h"
#include "bookings/CBuchung.h"
#include "controls/CTreeFormView.h"
#include "panes/CBelege.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "vouchers/Beleganzeige.h"

namespace {

void OpenVoucher() {
    if (auto object = CFotoObjekt::Find(GetMeantAsTyped()); object && object->HasBeleg())
        OpenBelegDocument(object->GetBelegpfad());
}

void HasVoucher(CCmdUI& state) {
    ProjectWindow* window = g_pMainFrame->GetActiveProject();
    if (!window) return;
    CTreeEntry* entry = GetMeant();
    const bool isTyped = entry == window->GetSelectedEntry() && window->GetForm().IsModified();
    const auto typed = isTyped ? window->GetForm().GetPreview() : nullptr;
    auto object = CFotoObjekt::Find(isTyped ? typed.get() : entry);
    while (object && !object->HasBeleg()) object = CFotoObjekt::Find(object->GetParent());
    state.Enable(object != nullptr);
}

// The entry itself if it is a booking, else the booking that it lies in.
CBuchung* FindBooking(CTreeEntry* entry) {
    return !entry || entry->IsA<CBuchung>() ? static_cast<CBuchung*>(entry) : entry->FindParent<CBuchung>();
}

void TakeAsReference() {
    if (CBuchung* booking = FindBooking(GetMeantAsTyped())) booking->AlsDokumentenverweis(GetShownBeleg());
}

void Step(int direction) {
    ProjectWindow* window = g_pMainFrame->GetActiveProject();
    if (!window || !window->GetForm().HandOver()) return;
    auto& list = static_cast<CBelege&>(g_pMainFrame->GetPane(Pane::Belege));
    // The list follows a selected booking only after a while.
    if (CTreeEntry* selected = window->GetSelectedEntry())
        if (const auto folder = Ask<CttBelegunterverzeichnis>(*selected); folder.Buchungsgruppe)
            list.ShowDirectory(folder.Verzeichnis, false);
    list.Step(direction);
}

const FrameCommands g_commands({
    {Cmd::NextVoucher, [] { Step(1); }},
    {Cmd::PreviousVoucher, [] { Step(-1); }},
    {Cmd::OpenVoucher, OpenVoucher, HasVoucher},
    {Cmd::HideVouchers, HideBelegDocument},
    {Cmd::VoucherAsReference, TakeAsReference, [](CCmdUI& state) { state.Enable(FindBooking(GetMeant())); }},
});

}  // namespace
