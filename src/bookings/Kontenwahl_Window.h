// When the user picks an account in the form of a booking or re-posting, the pane of dependent accounts shows the
// balances with what was typed until then, also where the panes don't follow the selection.
#pragma once

#include "bookings/Buchungskonten.h"
#include "controls/CTreeFormView.h"
#include "tree/Session.h"

inline void ShowAccountsWhenPicked(CTreeFormView& form, std::vector<int> pickers) {
    for (int id : pickers) form.StoreAllWith(id);
    QObject::connect(&form.GetSheet(), &ControlSheet::Chosen, &form, [&form, pickers](int id) {
        // A form that is left loses the focus, which counts as picking what was typed.
        CTreeEntry* entry = form.GetEntry();
        if (entry && g_Session.SelectedEntry == entry && std::ranges::count(pickers, id)) ShowAbhaengigeKonten(*entry);
    });
}
