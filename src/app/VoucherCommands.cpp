// The frame's commands about the voucher of the selected entry, and the one on display.
#include "app/CMainFrame.h"
#include "app/FrameCommands.h"
#include "app/ProjectWindow.h"
#include "bookings/CBuchung.h"
#include "controls/CTreeFormView.h"
#include "resources/menus.h"
#include "vouchers/Beleganzeige.h"

namespace {

// With what is being typed in its form.
CFotoObjekt* GetSelectedObject() {
    ProjectWindow* window = g_pMainFrame->GetActiveProject();
    return window && window->GetForm().HandOver() ? CFotoObjekt::Find(window->GetSelectedEntry()) : nullptr;
}

void OpenVoucher() {
    if (auto object = GetSelectedObject(); object && !object->Dokument.empty())
        OpenBelegDocument(object->GetBelegpfad());
}

void HasVoucher(CCmdUI& state) {
    ProjectWindow* window = g_pMainFrame->GetActiveProject();
    if (!window) return;
    const auto typed = window->GetForm().IsModified() ? window->GetForm().GetPreview() : nullptr;
    auto object = CFotoObjekt::Find(typed ? typed.get() : window->GetSelectedEntry());
    while (object && object->Dokument.empty()) object = CFotoObjekt::Find(object->GetParent());
    state.Enable(object != nullptr);
}

void TakeAsReference() {
    CTreeEntry* object = GetSelectedObject();
    if (object && !object->IsA<CBuchung>()) object = object->FindParent<CBuchung>();
    if (object) object->As<CBuchung>()->AlsDokumentenverweis(GetShownBeleg());
}

const FrameCommands g_commands({
    {Cmd::OpenVoucher, OpenVoucher, HasVoucher},
    {Cmd::HideVouchers, HideBelegDocument},
    {Cmd::VoucherAsReference, TakeAsReference},
});

}  // namespace
