// The way from the root to an entry, by identities; and how many entries a project has.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/CObject.h"
#include "platform/CString.h"

class CTreeDocument;
class CTreeEntry;

// The root's identity, then the name of the list and the identity for each level. False when the entry has no identity.
bool GetPath(const CTreeEntry& entry, std::vector<CString>& path);

// The identities alone, the root's first; 0 for an entry that has none.
class CIdArray : public CObject {
public:
    CIdArray() = default;
    explicit CIdArray(const CTreeEntry& entry);

    std::vector<int32_t> Ids;

    // 0 for null.
    int CommonPrefixLength(const CIdArray* other) const;
    int CommonPrefixWithEntry(const CTreeEntry& entry) const;
    CIdArray Clone() const { return *this; }
    void Serialize(CArchive& archive) override;
};

// All that are saved, with the root.
int CountEntries(const CTreeDocument& document);
