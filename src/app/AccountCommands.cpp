// Marking neighbouring accounts, and putting them below one account.
#include "accounts/Kontogruppe.h"
#include "app/FrameCommands.h"
#include "app/Selection.h"
#include "resources/menus.h"

namespace {

FrameCommand ForAccount(int number, void (*run)(CKonto&)) {
    return {number, [run] { run(GetMeantAs<CKonto>()); }, EnableFor<CKonto>};
}

const FrameCommands g_commands({
    ForAccount(Cmd::AccountGroupBegin, SetAccountGroupBegin),
    ForAccount(Cmd::AccountGroupEnd, SetAccountGroupEnd),
    ForAccount(Cmd::CreateAccountGroup, CreateAccountGroup),
});

}  // namespace
