// The way from the root to an entry: the identities, the root's first; 0 for an entry that has none.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/CObject.h"

class CTreeEntry;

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
