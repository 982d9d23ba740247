#include "tree/Paste.h"

#include "platform/CArchive.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/EntryType.h"

PastePlace FindPastePlace(CTreeEntry& target, const EntryType& type, bool intoTarget) {
    auto takes = [&](CTreeEntry& parent, const ChildListInfo* list) {
        return list && type.IsKindOf(*list->Type) && parent.CanAcceptChild(type) && parent.CanChange();
    };
    if (!intoTarget)
        if (auto list = target.GetParentList(); takes(*target.GetParent(), list))
            return {target.GetParent(), list, target.GetParentArray()->IndexOf(target) + 1};
    if (auto list = target.GetType().GetListFor(type); takes(target, list)) return {&target, list, 0};
    return {};
}

const EntryType* GetTypeOfData(const COleDataObject& data) {
    for (auto type : EntryType::GetAll())
        if (type->m_create && data.IsDataAvailable(type->GetClipboardFormat())) return type;
    return nullptr;
}

std::unique_ptr<CTreeEntry> CreateFromDataObject(const COleDataObject& data, const EntryType& type) {
    auto bytes = data.GetData(type.GetClipboardFormat());
    if (!bytes) return nullptr;
    try {
        CArchive archive(*bytes);
        auto entry = type.Create();
        entry->Serialize(archive);
        return entry;
    } catch (const CArchiveException&) {
        return nullptr;
    }
}

bool CanPasteData(CTreeEntry& target, const COleDataObject& data) {
    auto type = GetTypeOfData(data);
    return type && target.GetDocument() && FindPastePlace(target, *type).Parent;
}

CTreeEntry* PasteData(CTreeEntry& target, const COleDataObject& data, bool intoTarget) {
    auto type = GetTypeOfData(data);
    auto document = target.GetDocument();
    if (!type || !document || !document->ValidateViews()) return nullptr;
    auto place = FindPastePlace(target, *type, intoTarget);
    if (!place.Parent) return nullptr;
    auto entry = CreateFromDataObject(data, *type);
    if (!entry) return nullptr;
    return &InsertChild(*place.Parent, *place.List, std::move(entry), {Insertion::Copy, place.Index});
}

bool CanDropEntry(CTreeEntry& target, const CTreeEntry& dragged) {
    return !target.IsBelow(dragged) && FindPastePlace(target, dragged.GetType()).Parent;
}

bool DropEntry(CTreeEntry& target, CTreeEntry& dragged, bool copy) {
    auto document = target.GetDocument();
    if (!document || !document->ValidateViews() || !CanDropEntry(target, dragged)) return false;
    if (!copy && !dragged.CanEdit()) return false;

    auto place = FindPastePlace(target, dragged.GetType());
    auto source = dragged.GetDocument();
    if (copy || source != document) {
        InsertChild(*place.Parent, *place.List, dragged.CloneForPaste(), {Insertion::Copy, place.Index});
        return copy || DeleteEntry(dragged);
    }
    return MoveEntry(dragged, *place.Parent, *place.List, place.Index);
}

void CopyToClipboard(const CTreeEntry& entry) {
    if (auto source = entry.CreateDataSource()) Clipboard::Current().Set(std::move(*source));
}
