#include "tree/Paste.h"

#include "platform/CArchive.h"
#include "resources/strings/tree.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Deletion.h"
#include "tree/EntryType.h"

PasteItem::PasteItem(const CTreeEntry& entry) : Type(&entry.GetType()) {
    if (entry.GetParent()) Scope = entry.GetParent()->GetScopeOf(*Type);
}

PasteItem::PasteItem(const COleDataObject& data) {
    auto& all = EntryType::GetAll();
    auto found = std::find_if(all.begin(), all.end(), [&](auto type) {
        return !type->IsAbstract() && data.IsDataAvailable(type->GetClipboardFormat());
    });
    if (found != all.end()) Type = *found;
    if (auto scope = data.GetData(COleDataObject::Scope)) Scope = *scope;
}

PastePlace FindPastePlace(CTreeEntry& target, const PasteItem& item, bool intoTarget) {
    if (!item.Type || item.Type->NeverPasted) return {};
    auto& type = *item.Type;
    auto takes = [&](CTreeEntry& parent, const ChildListInfo* list) {
        return list && list->Takes(type) && parent.CanAcceptChild(type) && parent.CanChange() &&
               parent.GetScopeOf(type) == item.Scope;
    };
    auto& own = target.GetType();
    // An account that is pasted onto an account lands behind it; "insert child" is there to put it inside.
    const bool nests = &type == &own && own.GetListFor(own);
    // Nothing is pasted behind a guest, which has no place of its own in the list.
    if (!intoTarget && !own.InAnyList && (!own.PastedInto || nests))
        if (auto list = target.GetParentList(); list && takes(*target.GetParent(), list))
            return {target.GetParent(), list, target.GetParentArray()->IndexOf(target) + 1};
    if (auto list = own.GetListFor(type); takes(target, list)) return {&target, list, 0};
    return {};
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

static CTreeEntry& InsertCopy(const PastePlace& place, std::unique_ptr<CTreeEntry> copy, const std::string& shown,
                              Insertion::Kind kind = Insertion::Copy) {
    copy->SetDocumentPointer(place.Parent->GetDocument(), place.Parent);
    if (!shown.empty()) copy->KeepShown(shown);
    return InsertChild(*place.Parent, *place.List, std::move(copy), {kind, place.Index});
}

bool CanPasteData(CTreeEntry& target, const COleDataObject& data) {
    return target.GetDocument() && FindPastePlace(target, PasteItem(data)).Parent;
}

CTreeEntry* PasteData(CTreeEntry& target, const COleDataObject& data, bool intoTarget) {
    const PasteItem item(data);
    auto document = target.GetDocument();
    if (!item.Type || !document || !document->ValidateViews()) return nullptr;
    auto place = FindPastePlace(target, item, intoTarget);
    if (!place.Parent) return nullptr;
    auto entry = CreateFromDataObject(data, *item.Type);
    if (!entry) return nullptr;
    auto shown = data.GetData(COleDataObject::ShownFromAbove);
    CTreeEntry& copy = InsertCopy(place, std::move(entry), shown ? *shown : std::string());
    // What the user types next is meant for the pasted entry.
    document->UpdateAllViews({.What = Hint::Mark, .Entry = &copy, .GoTo = true});
    return &copy;
}

bool CanDropEntry(CTreeEntry& target, const CTreeEntry& dragged) {
    return !target.IsBelow(dragged) && FindPastePlace(target, PasteItem(dragged)).Parent;
}

bool DropEntry(CTreeEntry& target, CTreeEntry& dragged, bool copy) {
    auto document = target.GetDocument();
    if (!document || !document->ValidateViews() || !CanDropEntry(target, dragged)) return false;
    if (!copy && !dragged.CanEdit()) return RefuseFor(dragged, Str::CannotMove), false;

    auto place = FindPastePlace(target, PasteItem(dragged));
    auto source = dragged.GetDocument();
    if (copy || source != document) {
        // Bookings stay behind without the account that leaves their project.
        if (!copy && !GetLoeschfolgen(dragged).Darauf.empty() && !MayDelete(dragged)) return false;
        auto& inserted = InsertCopy(place, dragged.CloneForPaste(), dragged.GetShownFromAbove(),
                                    copy ? Insertion::Copy : Insertion::Moved);
        if (copy) return true;
        CttProjektwechsel change{{}, &dragged, &inserted};
        dragged.ToTop(change);
        return DeleteEntry(dragged);
    }
    return MoveEntry(dragged, *place.Parent, *place.List, place.Index);
}

void CopyToClipboard(const CTreeEntry& entry) {
    if (auto source = entry.CreateDataSource()) Clipboard::Current().Set(std::move(*source));
}
