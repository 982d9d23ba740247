#include "accounts/Kontogruppe.h"

#include "platform/UserInterface.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Session.h"

namespace {

// The pictures in the project tree show which accounts are marked.
void Mark(CTreeDocument* document, CTreeEntry* begin, CTreeEntry* end) {
    g_Session.AccountGroupBegin = begin;
    g_Session.AccountGroupEnd = end;
    if (document) document->UpdateAllViews({.What = Hint::NewImages});
}

// Puts the accounts behind the first one, up to the last, below the head of the group. A last account in front of the
// first marks no others; without a last account, the group goes to the end of the list.
CKonto& Combine(CKonto& first, const CTreeEntry* last, const CKontogruppe_zusammenfassen& choice) {
    auto& siblings = *first.GetParentArray();
    const int index = siblings.IndexOf(first);
    auto head = &first;
    if (choice.Neues_Konto_anlegen) {
        auto account = std::make_unique<CKonto>();
        account->Bezeichnung = choice.Bezeichnung;
        head = static_cast<CKonto*>(
            &InsertChild(*first.GetParent(), *first.GetParentList(), std::move(account), {.Index = index}));
    }
    const int marked = last ? siblings.IndexOf(*last) : -1;
    const int end = marked < 0 ? static_cast<int>(siblings.GetCount()) - 1 : std::max(marked, siblings.IndexOf(first));
    std::vector<CTreeEntry*> members;
    for (int i = index + 1; i <= end; ++i) members.push_back(&siblings.At(static_cast<size_t>(i)));
    MoveEntries(members, *head, *CKonto::Type.GetListFor(CKonto::Type), -1);
    head->SortChildren();
    return *head;
}

}  // namespace

// clang-format off
const ValueType CKontogruppe_zusammenfassen::Type =
    DescribeValue<CKontogruppe_zusammenfassen>("Kontogruppe_zusammenfassen")
    .field("Neues Konto anlegen", &CKontogruppe_zusammenfassen::Neues_Konto_anlegen)
    .field("Bezeichnung", &CKontogruppe_zusammenfassen::Bezeichnung)
    .field("Unterordnen", &CKontogruppe_zusammenfassen::Unterordnen);
// clang-format on

void SetAccountGroupBegin(CKonto& account) {
    auto siblings = account.GetParentArray();
    const auto next = siblings ? static_cast<size_t>(siblings->IndexOf(account)) + 1 : 0;
    Mark(account.GetDocument(), &account, siblings && next < siblings->GetCount() ? &siblings->At(next) : nullptr);
}

void SetAccountGroupEnd(CKonto& account) {
    auto begin = g_Session.AccountGroupBegin.get();
    // Only neighbours make a group.
    if (begin && begin->GetParentArray() == account.GetParentArray()) Mark(account.GetDocument(), begin, &account);
}

void CreateAccountGroup(CKonto& selected) {
    auto document = selected.GetDocument();
    auto parent = selected.GetParent();
    if (!document || !parent || !document->CommitViews()) return;
    auto begin = g_Session.AccountGroupBegin.get();
    CKonto* head = nullptr;
    CKontogruppe_zusammenfassen choice;
    if (begin && begin->GetParentArray() == selected.GetParentArray()) {
        head = begin->As<CKonto>();
        choice.Bezeichnung = head->Bezeichnung;
        if (!ShowDialog(choice)) return;
    }
    {
        BulkChange change(*document);
        if (head) head = &Combine(*head, g_Session.AccountGroupEnd.get(), choice);
        parent->SortChildren();
        document->UpdateAllViews({.What = Hint::RefillChildren, .Entry = parent});
    }
    if (!head) return;
    Mark(document, nullptr, nullptr);
    document->UpdateAllViews({.What = Hint::Mark, .Entry = head, .Open = true});
}
