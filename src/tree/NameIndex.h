// The entries of one kind by the names under which references find them. Part of CTreeDocument.
#pragma once

#include <unordered_map>
#include <vector>

#include "tree/CTreeDocument.h"

class NameTable {
public:
    // Enters the entry, or gives it other names.
    void Set(CTreeEntry& entry, EntryNames names);
    void Remove(CTreeEntry& entry);
    const std::unordered_map<CTreeEntry*, EntryNames>& GetEntries() const { return m_entries; }

    // The entries that answer best to the text, in the order of the tree.
    const std::vector<CTreeEntry*>& Find(const CString& text);
    // The one of these that is nearest to the context; null when nothing answers.
    CTreeEntry* FindNearest(const CTreeEntry& context, const CString& text);
    std::vector<CTreeEntry*> FindNamesakes(const CString& name) const;
    void ForgetAnswers();

private:
    std::unordered_map<CTreeEntry*, EntryNames> m_entries;
    std::unordered_map<CString, std::vector<CTreeEntry*>> m_byKey;
    std::unordered_map<CString, std::vector<CTreeEntry*>> m_byText;  // answers already given
};

// Kept up to date entry by entry. An entry that is being changed answers to its old names until the change is
// announced.
struct CTreeDocument::NameIndex {
    NameIndex() { Move(); }
    void Add(CTreeEntry& entry);
    void Remove(CTreeEntry& entry);
    // True when the entry has other names now.
    bool Update(CTreeEntry& entry);
    void Move();
    // Gives the references and formulas of the project the names that their entries have got.
    void Follow(CTreeEntry& root, const EntryType& kind);
    // Ordered and Offered are made when they are asked for.
    void PutInOrder();

    NameTable Table;
    unsigned Stamp = 0;
    std::vector<CTreeEntry*> Ordered;
    std::vector<CString> Offered;
    // Renamed entries with the names that references still know, and entries that have come since, without any.
    std::unordered_map<CTreeEntry*, std::optional<EntryNames>> Unfollowed;

private:
    bool m_isInOrder = false;
};
