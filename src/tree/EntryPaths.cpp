#include "tree/EntryPaths.h"

#include "platform/CArchive.h"
#include "tree/CTreeDocument.h"
#include "tree/EntryType.h"
#include "util/Numbers.h"

bool GetPath(const CTreeEntry& entry, std::vector<CString>& path) {
    if (entry.GetParent())
        GetPath(*entry.GetParent(), path);
    else
        path.clear();
    if (const ChildListInfo* list = entry.GetParentList()) path.push_back(list->Name);
    if (!entry.GetDataNote()) return false;
    path.push_back(IntStr(entry.GetId()));
    return true;
}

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

int CountEntries(const CTreeDocument& document) {
    int count = 1;
    ForEachTreeEntry(document.GetRootEntry(), [&](CTreeEntry&) { ++count; });
    return count;
}
