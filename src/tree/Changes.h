// The one way to change, insert, move and remove entries. Nobody else writes these steps.
#pragma once

#include <functional>
#include <span>

#include "platform/Exceptions.h"
#include "tree/CTreeEntry.h"
#include "util/Jobs.h"

enum class Asked {
    Form,    // the entry's CanChange
    Code,    // its IsEditierbar
    Nobody,  // stamps, renames, numbers
};

struct ChangeOptions {
    Asked Ask = Asked::Code;
    bool AfterChange = true;       // runs OnChanged
    const void* Sender = nullptr;  // the form that need not be told
};

// For what the program itself keeps right, in locked entries too: renames, references, stamps. OnChanged does not run.
constexpr ChangeOptions ByCode{.Ask = Asked::Nobody, .AfterChange = false};

// The entry that was asked does not let itself be changed.
class CChangeRefused : public CException {
public:
    using CException::CException;
};

// Asks the entry, takes a snapshot, lets the function write, and compares. What changed is announced: OnChanged with
// the snapshot, the hint to the views (Hints.h), the document's modified flag, the observers. Inside a change of the
// same entry it only writes, and the outer one announces. A function that throws leaves the entry as it was. True when
// something changed. A refusal is thrown, so that it reaches the user: code that means to leave locked entries out asks
// them first.
bool ChangeEntry(CTreeEntry& entry, const std::function<void()>& write, const ChangeOptions& options = {});
// The same for a counter of the entry. Nothing depends on it, so the entry is not asked, and no snapshot is needed.
void ChangeCounter(CTreeEntry& entry, int& counter, int value);

struct Insertion {
    enum Kind { New, Copy, Moved, Imported } What = New;  // moved: a copy whose original goes
    int Index = 0;                                        // -1: at the end
    bool Select = false;                                  // the tree selects the new entry
};

// InsertChildren, DeleteEntries and MoveEntries take any number of entries in one step, whose cost is linear in their
// number and in the length of their lists. A step with more than one entry is a bulk change. An exception in an entry's
// own function (OnCreated, OnDelete, …) stops nothing: all entries are handled, and the first exception is thrown then.

// The steps for everything that enters the tree: document and identity (a copy gets new ones throughout), missing
// defaults, into the list, the notice for copies, the hint, OnInserted, OnCreated, the new-entry flag, observers,
// selection (of the first). The entries stand side by side in the order given. Imported entries are complete as they
// come and not new: they get OnImported in the place of OnInserted, OnCreated and the flag.
std::vector<CTreeEntry*> InsertChildren(CTreeEntry& parent, const ChildListInfo& list,
                                        std::vector<std::unique_ptr<CTreeEntry>> entries, const Insertion& how = {});
CTreeEntry& InsertChild(CTreeEntry& parent, const ChildListInfo& list, std::unique_ptr<CTreeEntry> entry,
                        const Insertion& how = {});
// Inserts into the first list that takes the entry. Null when there is none; the entry is then destroyed.
CTreeEntry* InsertChild(CTreeEntry& parent, std::unique_ptr<CTreeEntry> entry, const Insertion& how = {});
template <class T>
T* InsertNew(CTreeEntry& parent, const Insertion& how = {}) {
    return static_cast<T*>(InsertChild(parent, std::make_unique<T>(), how));
}

// The steps for everything that leaves the tree, from any lists of one project: the hint, observers, OnDelete, out of
// the list, the document, OnRemoved, destruction. Answers how many entries were deleted; an entry that lies in no list
// stays.
size_t DeleteEntries(std::span<CTreeEntry* const> entries);
bool DeleteEntry(CTreeEntry& entry);
// Asks the entry and the user first: the command "Delete".
bool DeleteWithConfirm(CTreeEntry& entry);

// Moves entries with their numbers and identities: in the order given, in front of the entry that is at the index now
// (-1: at the end). False when one of them can't go there; then none is moved.
bool MoveEntries(std::span<CTreeEntry* const> entries, CTreeEntry& parent, const ChildListInfo& list, int index);
bool MoveEntry(CTreeEntry& entry, CTreeEntry& parent, const ChildListInfo& list, int index);

// Work on many entries. Only the views are silenced: figures and look-ups inside a bulk change are right. Hints,
// observers and jobs wait for the end of the outermost one, which brings one refresh, or nothing when nothing happened.
class BulkChange {
public:
    explicit BulkChange(CTreeDocument& document);
    ~BulkChange();
    BulkChange(const BulkChange&) = delete;

private:
    CTreeDocument& m_document;
    CJobList::Hold m_hold{g_Jobs};
};
