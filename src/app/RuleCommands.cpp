// "Apply rules".
#include "app/FrameCommands.h"
#include "app/Selection.h"
#include "bookings/COrdner_Buchungen.h"
#include "groups/CBuchungsgruppe.h"
#include "project/CProjekt.h"
#include "resources/menus.h"
#include "rules/Regeln.h"

namespace {

void ApplyRules() {
    // The form's last checks would refuse just what the rules are about to fill in.
    if (CTreeEntry* entry = GetMeantAsTyped()) WendeRegelnAn(*entry);
}

const FrameCommands g_commands({{Cmd::ApplyRules, ApplyRules,
                                 EnableFor<CProjekt, COrdner_Buchungen, CBuchungsgruppe, CBuchung>}});

}  // namespace
