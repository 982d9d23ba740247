// The entries of one kind by the names under which references find them. Part of CTreeDocument.
#pragma once

#include <unordered_map>
#include <vector>

#include "tree/CTreeDocument.h"

struct CTreeDocument::NameIndex {
    // The look-up table is made anew when it is asked for after a change.
    void Move() { ++Stamp, Built = false; }
    void Build();
    // Those that answer best to the text, in the order of the tree.
    const std::vector<CTreeEntry*>& Find(const CString& text);

    // How well a text names an entry; each line outweighs all below it. Keys ignore case and tell no punctuation apart.
    struct Fit {
        bool Exactly = false;
        bool ByNumber = false;  // the text begins with the number that the entry has
        bool ByKey = false;
        bool ByFirstWord = false;
        bool ByKeyOfFirstWord = false;
        auto operator<=>(const Fit&) const = default;
    };
    // What an entry answers to.
    struct Names {
        explicit Names(const CTreeEntry& entry);
        CString Title, ToolTip;
        bool HasNumber;  // as its tooltip
        Fit GetFit(const CString& text) const;
        bool operator==(const Names&) const = default;
    };
    std::unordered_map<CTreeEntry*, Names> Entries;  // as references know them
    static void UpdateReferences(CTreeDocument& document, CTreeEntry& entry, const Names& before);
    unsigned Stamp = 1;

    bool Built = false;
    std::vector<CTreeEntry*> Ordered;
    std::vector<CString> Offered;

private:
    std::vector<Names> m_names;                                      // as they were when Ordered was made
    std::unordered_map<CString, std::vector<size_t>> m_byKey;        // places in Ordered
    std::unordered_map<CString, std::vector<CTreeEntry*>> m_byText;  // answers already given
};
