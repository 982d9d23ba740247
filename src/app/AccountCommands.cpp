// Marking neighbouring accounts, and putting them below one account.
#include "accounts/Kontogruppe.h"
#include "app/FrameCommands.h"
#include "resources/menus.h"
#include "tree/Session.h"

namespace {

CKonto* GetSelected() {
    auto entry = g_Session.SelectedEntry.get();
    return entry ? entry->As<CKonto>() : nullptr;
}

FrameCommand ForAccount(int number, void (*run)(CKonto&)) {
    return {number, [run] { run(*GetSelected()); }, [](CCmdUI& state) { state.Enable(GetSelected()); }};
}

const FrameCommands g_commands({
    ForAccount(Cmd::AccountGroupBegin, SetAccountGroupBegin),
    ForAccount(Cmd::AccountGroupEnd, SetAccountGroupEnd),
    ForAccount(Cmd::CreateAccountGroup, CreateAccountGroup),
});

}  // namespace
