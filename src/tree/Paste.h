// Where a paste or a drop goes, and doing it. The clipboard carries an entry's record under the format of its kind.
#pragma once

#include "tree/CTreeEntry.h"

// What is to be pasted or dropped: a kind of entry and, for kinds that can't go everywhere, where it comes from.
struct PasteItem {
    explicit PasteItem(const CTreeEntry& entry);
    // Without a type when the data holds no entry.
    explicit PasteItem(const COleDataObject& data);
    const EntryType* Type = nullptr;
    CString Scope;
};

// Behind the target, where the list it lies in takes that kind, else into the target; a null parent: nowhere. An entry
// that is locked against changes or refuses the kind takes nothing.
struct PastePlace {
    CTreeEntry* Parent = nullptr;
    const ChildListInfo* List = nullptr;
    int Index = 0;
};
PastePlace FindPastePlace(CTreeEntry& target, const PasteItem& item, bool intoTarget = false);

// Null when the data does not hold that kind or can't be read.
std::unique_ptr<CTreeEntry> CreateFromDataObject(const COleDataObject& data, const EntryType& type);

// Decided by format, lock and place; nothing is read.
bool CanPasteData(CTreeEntry& target, const COleDataObject& data);
// The pasted entry, or null.
CTreeEntry* PasteData(CTreeEntry& target, const COleDataObject& data, bool intoTarget = false);
// Asked while dragging. An entry can't go into itself.
bool CanDropEntry(CTreeEntry& target, const CTreeEntry& dragged);
// Moves the entry to where a paste would put it; between projects it is copied and then deleted. False: it stayed.
bool DropEntry(CTreeEntry& target, CTreeEntry& dragged, bool copy);

void CopyToClipboard(const CTreeEntry& entry);
