// Operations on the whole project, or on all bookings in and below an entry.
#include "app/FrameCommands.h"
#include "app/Selection.h"
#include "bookings/Nachrichten.h"
#include "project/CAlte_Buchungen_loeschen.h"
#include "project/CKonto_suchen_und_ersetzen.h"
#include "resources/menus.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"

namespace {

template <class Message>
FrameCommand Stamp(int number) {
    auto run = [] {
        auto& entry = GetMeantAs();
        if (!entry.GetDocument()->CommitViews()) return;
        // A single booking gets no bulk change: after one, the tree puts its groups in order, and another row would
        // follow the booking.
        std::optional<BulkChange> bulk;
        if (!entry.As<CBuchung>()) bulk.emplace(*entry.GetDocument());
        Message message;
        entry.Spider(message);
    };
    return {number, run, EnableFor<CBuchung, CBuchungsgruppe>};
}

const FrameCommands g_commands({
    {Cmd::DeleteOldBookings, [] { DeleteOldBookings(GetMeantAs<CBuchungsgruppe>()); }, EnableFor<CBuchungsgruppe>},
    {Cmd::ReplaceAccount, [] { ReplaceAccount(GetMeantAs()); }, [](CCmdUI& state) { state.Enable(GetMeant()); }},
    Stamp<CspBuchungUeberprueft>(Cmd::MarkReviewed),
    Stamp<CspBuchungAnnehmen>(Cmd::MarkAccepted),
    Stamp<CspBuchungAnnehmenAufheben>(Cmd::ResetAccepted),
});

}  // namespace
