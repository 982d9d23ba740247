#include "tree/Changes.h"

#include "platform/UserInterface.h"
#include "resources/strings/tree.h"
#include "tree/CTreeDocument.h"
#include "tree/EntryType.h"
#include "tree/Observers.h"
#include "tree/Session.h"
#include "util/Guards.h"

// Marks an entry whose change will be announced, so that changes inside it only write.
class ChangingScope : public ScopedValue<bool> {
public:
    explicit ChangingScope(CTreeEntry& entry) : ScopedValue(entry.m_changing, true) {}
    static void Restore(CTreeEntry& entry, const CTreeEntry& before) { entry.CopyFields(before, true); }
};

namespace {

// The nearest sibling shown before the entry, in the order in which its parent shows its lists.
CTreeEntry* FindPredecessor(const CTreeEntry& entry) {
    CTreeEntry* last = nullptr;
    auto& parent = *entry.GetParent();
    for (auto& list : parent.GetType().GetLists()) {
        for (auto& child : list.In(parent).GetEntries()) {
            if (child.get() == &entry) return last;
            if (child->IsShownInTree()) last = child.get();
        }
    }
    return last;
}

void ShowNew(CTreeDocument& document, CTreeEntry& entry) {
    if (document.IsInBulkChange()) return;
    auto predecessor = FindPredecessor(entry);
    document.UpdateAllViews({.What = predecessor ? Hint::AddBehind : Hint::AddChild,
                             .Entry = &entry,
                             .Parent = entry.GetParent(),
                             .Predecessor = predecessor});
}

void Announce(CTreeEntry& entry, const void* sender) {
    if (auto document = entry.GetDocument()) {
        document->OnEntryChanged(entry);
        document->UpdateAllViews({.What = Hint::Modify, .Entry = &entry, .Sender = sender});
    }
    g_EntryChanged.Notify(entry);
}

void CheckTaken(const CTreeEntry& parent, const ChildListInfo& list, const CTreeEntry& entry) {
    if (!list.Takes(entry.GetType()))
        throw std::logic_error(entry.GetType().Name + " can't stand in " + parent.GetType().Name);
}

}  // namespace

bool ChangeEntry(CTreeEntry& entry, const std::function<void()>& write, const ChangeOptions& options) {
    if (entry.IsChanging()) {
        write();
        return true;
    }
    if (options.Ask != Asked::Nobody && !(options.Ask == Asked::Form ? entry.CanChange() : entry.IsEditierbar()))
        throw CChangeRefused(LoadStr(Str::CannotChange));

    // References by the old name must still find the entry while it is being renamed.
    if (auto document = entry.GetDocument(); document && entry.GetType().Named) document->GetNames(entry.GetType());
    auto before = entry.Clone();
    std::exception_ptr failure;
    {
        ChangingScope changing(entry);
        try {
            write();
        } catch (...) {
            ChangingScope::Restore(entry, *before);
            throw;
        }
        if (entry.IsEqual(*before)) return false;
        try {
            if (options.AfterChange) entry.OnChanged(*before);
        } catch (...) {
            // The change is there all the same, and has to be saved.
            failure = std::current_exception();
        }
    }
    Announce(entry, options.Sender);
    if (failure) std::rethrow_exception(failure);
    return true;
}

CTreeEntry& InsertChild(CTreeEntry& parent, const ChildListInfo& list, std::unique_ptr<CTreeEntry> child,
                        const Insertion& how) {
    CheckTaken(parent, list, *child);
    auto& entry = *child;
    auto document = parent.GetDocument();
    entry.SetDocumentPointer(nullptr, &parent);
    bool copy = how.What == Insertion::Copy;
    {
        ChangingScope changing(entry);
        if (copy) {
            entry.SetDataNote({});
            ForEachTreeEntry(entry, [](CTreeEntry& below) { below.SetDataNote({}); });
        }
        if (document) document->Attach(entry);
        if (copy) entry.TakeFreeNumbers();
        entry.EnsureDefaults();

        auto& siblings = list.In(parent);
        siblings.Attach(parent, how.Index < 0 ? siblings.GetCount() : static_cast<size_t>(how.Index), std::move(child));
        if (copy) {
            entry.OnCopyCreated();
            ForEachTreeEntry(entry, [](CTreeEntry& below) { below.OnCopyCreated(); });
        }
        if (document) {
            document->OnEntryInserted(entry);
            ShowNew(*document, entry);
        }
        entry.OnInserted();
        entry.OnCreated();
        entry.SetNewEntry(true);
    }
    Announce(entry, nullptr);
    if (how.Select && document) document->UpdateAllViews({.What = Hint::Mark, .Entry = &entry, .Activate = true});
    return entry;
}

CTreeEntry* InsertChild(CTreeEntry& parent, std::unique_ptr<CTreeEntry> entry, const Insertion& how) {
    auto list = parent.GetType().GetListFor(entry->GetType());
    return list ? &InsertChild(parent, *list, std::move(entry), how) : nullptr;
}

bool DeleteEntry(CTreeEntry& entry) {
    auto siblings = entry.GetParentArray();
    int index = siblings ? siblings->IndexOf(entry) : -1;
    if (index < 0) return false;

    auto document = entry.GetDocument();
    auto parent = entry.GetParent();
    std::vector<CTreeDocument::Change> changes;
    if (document) {
        changes = document->OnBeforeRemove(entry);
        document->UpdateAllViews({.What = Hint::Delete, .Entry = &entry, .Parent = parent});
    }
    g_EntryDeleted.Notify(entry);
    entry.OnDelete();
    if (auto selected = g_Session.SelectedEntry.get(); selected && selected->IsBelow(entry))
        g_Session.SelectedEntry = {};
    // What hangs on an entry going may have moved its place.
    index = siblings->IndexOf(entry);
    if (index < 0) return false;
    auto removed = siblings->Detach(static_cast<size_t>(index));
    removed->OnRemoved();
    removed.reset();
    if (document) {
        document->OnRemoved(changes);
        document->UpdateNames(parent);
    }
    return true;
}

bool DeleteWithConfirm(CTreeEntry& entry) {
    if (!entry.CanDelete()) {
        UserInterface::Current().ShowMessage(LoadStr(Str::CannotDelete));
        return false;
    }
    if (!entry.GetParentArray() || !entry.CanChange() || !AskYesNo(LoadStr(Str::AskDelete))) return false;
    return DeleteEntry(entry);
}

bool MoveEntry(CTreeEntry& entry, CTreeEntry& parent, const ChildListInfo& list, int index) {
    auto from = entry.GetParentArray();
    if (!from || parent.IsBelow(entry) || &parent.GetRoot() != &entry.GetRoot()) return false;
    CheckTaken(parent, list, entry);
    auto& to = list.In(parent);
    int old = from->IndexOf(entry);
    int target = index < 0 ? static_cast<int>(to.GetCount()) : index;
    if (from == &to && old < target) --target;
    if (from == &to && old == target) return true;

    auto document = entry.GetDocument();
    auto oldParent = entry.GetParent();
    if (document) {
        document->UpdateAllViews({.What = Hint::DropBegins, .Entry = &entry});
        document->UpdateAllViews({.What = Hint::Delete, .Entry = &entry, .Parent = oldParent});
    }
    to.Attach(parent, static_cast<size_t>(target), from->Detach(static_cast<size_t>(old)));
    entry.OnMoved();
    if (document) {
        document->OnEntryMoved(entry);
        document->UpdateNames(oldParent);
        document->UpdateNames(&parent);
        ShowNew(*document, entry);
        document->UpdateAllViews({.What = Hint::DropEnds, .Entry = &entry});
    }
    g_EntryChanged.Notify(entry);
    return true;
}

BulkChange::BulkChange(CTreeDocument& document) : m_document(document) { ++m_document.m_bulk; }

BulkChange::~BulkChange() {
    if (--m_document.m_bulk > 0) return;
    m_document.OnBulkChange();
    m_document.UpdateAllViews({.What = Hint::Rebuild});
}
