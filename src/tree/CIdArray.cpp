#include "tree/CIdArray.h"

#include "platform/CArchive.h"
#include "tree/CTreeEntry.h"

CIdArray::CIdArray(const CTreeEntry& entry) {
    for (const CTreeEntry* level = &entry; level; level = level->GetParent()) Ids.push_back(level->GetId());
    std::ranges::reverse(Ids);
}

int CIdArray::CommonPrefixLength(const CIdArray* other) const {
    return other ? static_cast<int>(std::ranges::mismatch(Ids, other->Ids).in1 - Ids.begin()) : 0;
}

int CIdArray::CommonPrefixWithEntry(const CTreeEntry& entry) const {
    const CIdArray path(entry);
    return CommonPrefixLength(&path);
}

void CIdArray::Serialize(CArchive& archive) {
    if (archive.IsLoading()) {
        Ids.resize(archive.ReadCount(sizeof(int32_t)));
        for (int32_t& id : Ids) archive >> id;
    } else {
        archive.WriteCount(Ids.size());
        for (const int32_t id : Ids) archive << id;
    }
}
