// How references and formulas follow the entries that they name (tree/NameIndex.cpp). After a single rename they do so
// at once. Inside a bulk change renames are gathered, and followed together when it ends or when somebody depends on
// it.
#pragma once

#include "tree/Spider.h"

class EntryType;

// The names by which references find an entry.
struct EntryNames {
    explicit EntryNames(const CTreeEntry& entry);
    CString Title, ToolTip;
    bool IsOffered;
    // An entry's number is its tooltip.
    bool HasNumber() const { return IsOffered && ToolTip != Title; }
    bool operator==(const EntryNames&) const = default;
};

// Entries of one kind have got other names. References have followed; entries that hold such names in a text answer
// this.
struct CspUmbenannt : CSpider {
    static constexpr bool Evaluates = false;
    const EntryType* Kind = nullptr;
    // The new names of the entry that the text has meant so far; null when it is called as before.
    std::function<const EntryNames*(const CTreeEntry& owner, const CString& text)> FindNewNames;
};

namespace detail {
inline bool g_renamesWait = false;
void FollowWaitingRenames();
}  // namespace detail

// Lets references and formulas follow the renames that still wait. References, properties, copies and snapshots,
// insertions, files and all that is computed see to this themselves. Only code that reads a formula's text straight
// from its field after a rename in the same bulk change has to call it.
inline void FollowRenames() {
    if (detail::g_renamesWait) detail::FollowWaitingRenames();
}
// The same, unless entries of this kind name no others.
void FollowRenamesFor(const EntryType& kind);
