// The entries of one kind by the names under which references find them. Part of CTreeDocument.
#pragma once

#include <unordered_map>
#include <vector>

#include "tree/CTreeDocument.h"

struct CTreeDocument::NameIndex {
    // The look-up table is made anew when it is asked for after a change.
    void Move() { ++Stamp, Built = false; }
    void Build();
    // By the whole text, else by its first word. Null when nothing answers.
    const std::vector<CTreeEntry*>* Find(const CString& text);

    // What an entry answers to.
    struct Names {
        explicit Names(const CTreeEntry& entry) : Title(entry.GetTitle()), ToolTip(entry.GetToolTip()) {}
        CString Title, ToolTip;
        bool Include(const CString& text) const;
        bool operator==(const Names&) const = default;
    };
    std::unordered_map<CTreeEntry*, Names> Entries;  // as references know them
    static void UpdateReferences(CTreeDocument& document, CTreeEntry& entry, const Names& before);
    unsigned Stamp = 1;

    bool Built = false;
    std::vector<CTreeEntry*> Ordered;
    std::vector<CString> Offered;

private:
    std::unordered_map<CString, std::vector<CTreeEntry*>> m_byKey;
    std::unordered_map<CString, const std::vector<CTreeEntry*>*> m_byText;  // answers already given
};
