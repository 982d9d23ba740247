// The one way to change, insert, move and remove entries. Nobody else writes these steps.
#pragma once

#include <functional>

#include "platform/Exceptions.h"
#include "tree/CTreeEntry.h"

enum class Asked {
    Form,    // the entry's CanChange
    Code,    // its IsEditierbar
    Nobody,  // stamps, renames, numbers
};

struct ChangeOptions {
    Asked Ask = Asked::Code;
    bool AfterChange = true;       // runs OnChanged; not for numbers and counters
    const void* Sender = nullptr;  // the form that need not be told
};

// The entry that was asked does not let itself be changed.
class CChangeRefused : public CException {
public:
    using CException::CException;
};

// Asks, takes a snapshot, lets the function write, and compares. What changed is announced: OnChanged with the
// snapshot, hint 1 to the views, the document's modified flag, the observers. Inside a change of the same entry it only
// writes, and the outer one announces. A function that throws leaves the entry as it was. True when something changed.
// A refusal is thrown, so that it reaches the user: who means to pass locked entries by asks them first.
bool ChangeEntry(CTreeEntry& entry, const std::function<void()>& write, const ChangeOptions& options = {});

struct Insertion {
    enum Kind { New, Copy, Moved } What = New;
    int Index = 0;        // -1: at the end
    bool Select = false;  // the tree goes there
};

// The road of everything that enters the tree: document and identity (a copy gets new ones throughout), missing
// defaults, into the list, the notice for copies, the hint, OnInserted, OnCreated, the new-entry flag, observers,
// selection.
CTreeEntry& InsertChild(CTreeEntry& parent, const ChildListInfo& list, std::unique_ptr<CTreeEntry> entry,
                        const Insertion& how = {});
// Into the first list that takes it. Null when there is none; the entry is then gone.
CTreeEntry* InsertChild(CTreeEntry& parent, std::unique_ptr<CTreeEntry> entry, const Insertion& how = {});
template <class T>
T* InsertNew(CTreeEntry& parent, const Insertion& how = {}) {
    return static_cast<T*>(InsertChild(parent, std::make_unique<T>(), how));
}

// The road out: document hook, hint 4, OnDelete, modified flag, out of the list, OnRemoved, destruction. False when the
// entry lies in no list.
bool DeleteEntry(CTreeEntry& entry);
// Asks the entry and the user first: the command "Delete".
bool DeleteWithConfirm(CTreeEntry& entry);
// The same entry in another place, with its number and identity; taken out only when the target takes it.
bool MoveEntry(CTreeEntry& entry, CTreeEntry& parent, const ChildListInfo& list, int index);

// While it lives, views and caches are told once at its end instead of for every entry: for work on many.
class BulkChange {
public:
    explicit BulkChange(CTreeDocument& document);
    ~BulkChange();
    BulkChange(const BulkChange&) = delete;

private:
    CTreeDocument& m_document;
};
