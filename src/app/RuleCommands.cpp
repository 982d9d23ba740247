// "Apply rules".
#include "app/FrameCommands.h"
#include "app/Selection.h"
#include "resources/menus.h"
#include "rules/Regeln.h"

namespace {

void ApplyRules() {
    // The form's last checks would refuse just what the rules are about to fill in.
    if (CTreeEntry* entry = GetMeantAsTyped()) WendeRegelnAn(*entry);
}

const FrameCommands g_commands({{Cmd::ApplyRules, ApplyRules}});

}  // namespace
