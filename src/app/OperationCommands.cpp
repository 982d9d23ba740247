// Operations on the whole project, or on all bookings in and below the selected entry.
#include "app/FrameCommands.h"
#include "app/Selection.h"
#include "bookings/Nachrichten.h"
#include "project/CAlte_Buchungen_loeschen.h"
#include "project/CKonto_suchen_und_ersetzen.h"
#include "resources/menus.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Session.h"

namespace {

template <class Message>
FrameCommand Stamp(int number) {
    auto run = [] {
        auto& selected = GetSelected();
        if (!selected.GetDocument()->CommitViews()) return;
        const BulkChange bulk(*selected.GetDocument());
        Message message;
        selected.Spider(message);
    };
    return {number, run, EnableFor<CBuchung, CBuchungsgruppe>};
}

const FrameCommands g_commands({
    {Cmd::DeleteOldBookings, [] { DeleteOldBookings(GetSelected<CBuchungsgruppe>()); }, EnableFor<CBuchungsgruppe>},
    {Cmd::ReplaceAccount, [] { ReplaceAccount(GetSelected()); },
     [](CCmdUI& state) { state.Enable(g_Session.SelectedEntry.get()); }},
    Stamp<CspBuchungUeberprueft>(Cmd::MarkReviewed),
    Stamp<CspBuchungAnnehmen>(Cmd::MarkAccepted),
    Stamp<CspBuchungAnnehmenAufheben>(Cmd::ResetAccepted),
});

}  // namespace
