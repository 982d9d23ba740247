#include "groups/COrdner_Buchungsstapel.h"

#include "bookings/CBuchung.h"
#include "bookings/Nachrichten.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "project/Zaehler.h"
#include "resources/menus.h"
#include "resources/strings/batches.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Numbers.h"
#include "util/Strings.h"

// clang-format off
const EntryType COrdner_Buchungsstapel::Type = Describe<COrdner_Buchungsstapel>("Ordner_Buchungsstapel")
    .displayName("Ordner Buchungsstapel")
    .children("Buchungsstapel", &COrdner_Buchungsstapel::Buchungsstapel)
        .takes<CBuchungsstapel>().takes<COrdner_Buchungsstapel>()
    .record(1, "Buchungsstapel")
    .command(Cmd::BatchesNoAction, [](COrdner_Buchungsstapel&) {})
    // A pasted folder would bring its batches along, and one of them would become the current one.
    .neverPasted()
    .menu(Menu::Ordner_Buchungsstapel);
// clang-format on

CString COrdner_Buchungsstapel::GetCaption() const { return LoadStr(Str::BatchFolder); }

void COrdner_Buchungsstapel::OnNeuerBuchungsstapel() {
    auto project = GetRoot().As<CProjekt>();
    auto document = GetDocument();
    if (!project || !document) return;

    auto& user = UserInterface::Current();
    CspBuchungenDesStapels faulty;
    faulty.Buchungsstapel = project->GetAktuelleBuchungsstapelId();
    project->Spider(faulty);
    if (faulty.Anzahl > 0) {
        user.ShowMessage(FormatStr(LoadStr(Str::FaultyBookingsInBatch), IntStr(faulty.Anzahl), FormatStyle::Printf));
        if (faulty.Erste) document->UpdateAllViews({.What = Hint::Mark, .Entry = faulty.Erste.get()});
        return;
    }

    // Only a switch at the start of the program unlocks these bookings again.
    std::vector<CBuchung*> bookings;
    ForEach<CBuchung>(*project, [&](CBuchung& b) {
        if (b.Buchungsstapel == faulty.Buchungsstapel && !IstUnausgefullt(b)) bookings.push_back(&b);
    });
    const auto locked = static_cast<int>(bookings.size());
    const CString question = FormatStr(LoadStr(Str::AskLockBookings), IntStr(locked));
    // A blank may have pressed the button, and a "y" behind it would say Yes.
    const Unasked unasked;
    if (locked > 0 && user.Ask(question, UserInterface::Buttons::NoYes) != UserInterface::Answer::Yes) return;
    {
        const BulkChange bulk(*document);
        const auto amounts = GetSaldenbetraege(*project);
        for (auto booking : bookings)
            if (!booking->IstGesperrt()) HalteFest(*booking, amounts);
    }
    InsertNew<CBuchungsstapel>(*this, {.Select = true});
    // Bookings that nobody has filled in yet go along into the new batch.
    NumberBookings(*project);
}

bool COrdner_Buchungsstapel::OnCommand(int command) {
    return Type.FindCommand(command) && CTreeEntry::OnCommand(command);
}

bool COrdner_Buchungsstapel::OnUpdateCommandUI(CCmdUI& command) {
    return Type.FindCommand(command.m_nID) && CTreeEntry::OnUpdateCommandUI(command);
}
