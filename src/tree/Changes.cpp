#include "tree/Changes.h"

#include <unordered_set>

#include "platform/UserInterface.h"
#include "resources/strings/tree.h"
#include "tree/CTreeDocument.h"
#include "tree/Deletion.h"
#include "tree/EntryType.h"
#include "tree/Observers.h"
#include "tree/Panes.h"
#include "tree/Session.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Strings.h"

// Marks an entry whose change will be announced, so that changes inside it only write.
class ChangingScope : public ScopedValue<bool> {
public:
    explicit ChangingScope(CTreeEntry& entry) : ScopedValue(entry.m_changing, true) {}
    static void CopyFields(CTreeEntry& to, const CTreeEntry& from) { to.CopyFields(from, true); }
};

namespace {

// A clone in the memory of the last one: making a new one costs more than the rest of a small change.
class Snapshot {
public:
    explicit Snapshot(const CTreeEntry& entry) : m_spare(s_spares[&entry.GetType()]), m_copy(std::move(m_spare)) {
        if (!m_copy) m_copy = entry.GetType().Create();
        ChangingScope::CopyFields(*m_copy, entry);
        m_copy->SetDocumentPointer(entry.GetDocument(), entry.GetParent());
    }
    ~Snapshot() { m_spare = std::move(m_copy); }
    const CTreeEntry& operator*() const { return *m_copy; }

private:
    static inline std::unordered_map<const EntryType*, std::unique_ptr<CTreeEntry>> s_spares;
    std::unique_ptr<CTreeEntry>& m_spare;
    std::unique_ptr<CTreeEntry> m_copy;
};

// Runs the steps of single entries (OnCreated, OnDelete, …). An exception in one of them does not stop the others:
// halfway, bookings would be without a number, or missing in the ledger. The first exception is thrown at the end.
class OwnSteps {
public:
    template <class... A>
    void Run(A&&... step) {
        try {
            std::invoke(step...);
        } catch (...) {
            if (!m_failure) m_failure = std::current_exception();
        }
    }
    void ThrowFailure() const {
        if (m_failure) std::rethrow_exception(m_failure);
    }

private:
    std::exception_ptr m_failure;
};

// The nearest sibling shown before the entry, in the order in which its parent shows its lists.
CTreeEntry* FindPredecessor(const CTreeEntry& entry) {
    CTreeEntry* last = nullptr;
    auto& parent = *entry.GetParent();
    for (auto& list : parent.GetType().GetLists()) {
        for (auto& child : list.In(parent).GetAll()) {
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

void Notify(Notice<CTreeEntry>& notice, const CTreeDocument* document, CTreeEntry& entry) {
    if (!document || !document->IsInBulkChange()) notice.Notify(entry);
}

void Announce(CTreeEntry& entry, const void* sender) {
    auto document = entry.GetDocument();
    if (document) {
        document->OnEntryChanged(entry);
        document->UpdateAllViews({.What = Hint::Modify, .Entry = &entry, .Sender = sender});
    }
    Notify(g_EntryChanged, document, entry);
}

std::optional<BulkChange> BulkChangeFor(size_t count, CTreeDocument* document) {
    if (count < 2 || !document) return std::nullopt;
    return std::optional<BulkChange>(std::in_place, *document);
}

// Each parent once. Parents may be named after what lies in them.
std::vector<WeakEntry<>> GetParents(std::span<CTreeEntry* const> entries) {
    std::unordered_set<CTreeEntry*> parents;
    for (auto entry : entries) parents.insert(entry->GetParent());
    return {parents.begin(), parents.end()};
}

// The index at which the entries go in once they have left their places; nothing when they stand there already.
std::optional<size_t> FindTarget(std::span<CTreeEntry* const> entries, const ChildArray& to, int index) {
    const auto there = to.GetEntries();
    size_t target = index < 0 ? there.size() : std::min(static_cast<size_t>(index), there.size());
    std::unordered_set<const CTreeEntry*> within;
    for (auto entry : entries)
        if (entry->GetParentArray() == &to) within.insert(entry);
    if (within.empty()) return target;
    for (size_t i = target; i-- > 0;) target -= within.contains(there[i].get());
    for (size_t i = 0; i < entries.size(); ++i)
        if (target + i >= there.size() || there[target + i].get() != entries[i]) return target;
    return {};
}

void CheckTaken(const CTreeEntry& parent, const ChildListInfo& list, const CTreeEntry& entry) {
    if (!list.MayHold(entry.GetType()))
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

    const auto keepBelow = options.Ask == Asked::Nobody ? std::function<void()>() : entry.KeepBelow();
    const Snapshot before(entry);
    const auto document = entry.GetDocument();
    const uint64_t computed = document ? document->GetComputeCount() : 0;
    // What was computed meanwhile may hold values that the entry had only for a moment.
    auto withdraw = [&] {
        if (document && document->GetComputeCount() != computed) document->OnEntryRestored(entry);
    };
    OwnSteps steps;
    {
        ChangingScope changing(entry);
        try {
            write();
        } catch (...) {
            ChangingScope::CopyFields(entry, *before);
            withdraw();
            throw;
        }
        if (entry.IsEqual(*before)) return withdraw(), false;
        if (options.AfterChange) steps.Run(&CTreeEntry::OnChanged, entry, *before);
    }
    Announce(entry, options.Sender);
    if (keepBelow) steps.Run(keepBelow);
    steps.ThrowFailure();
    return true;
}

void ChangeCounter(CTreeEntry& entry, int& counter, int value) {
    if (std::exchange(counter, value) != value && !entry.IsChanging()) Announce(entry, nullptr);
}

std::vector<CTreeEntry*> InsertChildren(CTreeEntry& parent, const ChildListInfo& list,
                                        std::vector<std::unique_ptr<CTreeEntry>> children, const Insertion& how) {
    const Unasked unasked;
    for (auto& child : children) CheckTaken(parent, list, *child);
    auto document = parent.GetDocument();
    const auto bulk = BulkChangeFor(children.size(), document);
    const bool moved = how.What == Insertion::Moved, copy = moved || how.What == Insertion::Copy;
    auto& siblings = list.In(parent);
    const size_t first = siblings.GetCount();
    std::vector<CTreeEntry*> entries;
    entries.reserve(children.size());
    OwnSteps steps;

    // The entries come one by one at the end of the list, so that each finds the numbers and names of those before it
    // taken.
    for (auto& child : children) {
        auto& entry = *entries.emplace_back(child.get());
        // The new entry names others as they are called now. Renames that wait are followed first, or they would take
        // these for old names.
        FollowRenamesFor(entry.GetType());
        ForEachTreeEntry(entry, [](CTreeEntry& below) { FollowRenamesFor(below.GetType()); });
        entry.SetDocumentPointer(nullptr, &parent);
        ChangingScope changing(entry);
        if (copy) {
            entry.SetDataNote({});
            ForEachTreeEntry(entry, [](CTreeEntry& below) { below.SetDataNote({}); });
        }
        if (document) document->Attach(entry);
        if (copy) steps.Run(&CTreeEntry::TakeFreeNumbers, entry);
        steps.Run(&CTreeEntry::EnsureDefaults, entry);
        siblings.Attach(parent, siblings.GetCount(), std::move(child));
        if (how.Index >= 0 && entries.size() == children.size())
            siblings.MoveTail(first, static_cast<size_t>(how.Index));
        if (copy) {
            steps.Run(&CTreeEntry::OnCopyCreated, entry, moved);
            ForEachTreeEntry(entry, [&](CTreeEntry& below) { steps.Run(&CTreeEntry::OnCopyCreated, below, moved); });
        }
        if (document) document->OnEntryInserted(entry);
    }
    if (document) document->UpdateNames(&parent);

    for (auto entry : entries) {
        {
            ChangingScope changing(*entry);
            if (document) ShowNew(*document, *entry);
            if (how.What == Insertion::Imported) {
                steps.Run(&CTreeEntry::OnImported, entry);
            } else {
                steps.Run(&CTreeEntry::OnInserted, entry);
                steps.Run(&CTreeEntry::OnCreated, entry);
                entry->SetNewEntry(true);
            }
        }
        Announce(*entry, nullptr);
    }
    if (how.Select && document && !entries.empty())
        document->UpdateAllViews({.What = Hint::Mark, .Entry = entries.front(), .Activate = true});
    steps.ThrowFailure();
    return entries;
}

CTreeEntry& InsertChild(CTreeEntry& parent, const ChildListInfo& list, std::unique_ptr<CTreeEntry> entry,
                        const Insertion& how) {
    std::vector<std::unique_ptr<CTreeEntry>> one;
    one.push_back(std::move(entry));
    return *InsertChildren(parent, list, std::move(one), how).front();
}

CTreeEntry* InsertChild(CTreeEntry& parent, std::unique_ptr<CTreeEntry> entry, const Insertion& how) {
    auto list = parent.GetType().GetListFor(entry->GetType());
    return list ? &InsertChild(parent, *list, std::move(entry), how) : nullptr;
}

size_t DeleteEntries(std::span<CTreeEntry* const> entries) {
    auto document = entries.empty() ? nullptr : entries.front()->GetDocument();
    const auto bulk = BulkChangeFor(entries.size(), document);
    // Deleting one entry may delete others of these, too.
    const std::vector<WeakEntry<>> going(entries.begin(), entries.end());
    OwnSteps steps;
    for (auto& entry : going) {
        if (!entry || !entry->GetParentArray()) continue;
        if (document)
            document->UpdateAllViews({.What = Hint::Delete, .Entry = entry.get(), .Parent = entry->GetParent()});
        Notify(g_EntryDeleted, document, *entry);
        if (auto selected = g_Session.SelectedEntry.get(); selected && selected->IsBelow(*entry))
            g_Session.SelectedEntry = {};
        steps.Run(&CTreeEntry::OnDelete, *entry);
    }

    std::vector<CTreeEntry*> left;
    for (auto& entry : going)
        if (entry) left.push_back(entry.get());
    const auto parents = GetParents(left);
    auto removed = ChildArray::Detach(left);
    const size_t count = removed.size();
    if (document)
        for (auto& entry : removed) document->OnEntryRemoved(*entry);
    for (auto& entry : removed) steps.Run(&CTreeEntry::OnRemoved, *entry);
    removed.clear();
    if (document)
        for (auto& parent : parents) document->UpdateNames(parent.get());
    steps.ThrowFailure();
    return count;
}

bool DeleteEntry(CTreeEntry& entry) { return DeleteEntries(std::array{&entry}) == 1; }

CspLoeschfolgen GetLoeschfolgen(CTreeEntry& entry) {
    CspLoeschfolgen lost{{}, entry, 0, {}};
    entry.Spider(lost);
    return lost;
}

// An entry's caption without the blanks that set it in columns.
static CString GetNameOf(const CTreeEntry& entry) {
    CString name = entry.GetCaption().Trimmed();
    while (name.Replace("  ", " ")) continue;
    return name;
}

void RefuseFor(CTreeEntry& entry, StringId what) {
    const CString why = Ask<CttLoeschfrage>(entry, {{}, &entry}).Hindernis;
    UserInterface::Current().ShowMessage(LoadStr(what) +
                                         (why.empty() ? CString() : "\n\n" + GetNameOf(entry) + "\n" + why));
}

static bool AskDeletion(CTreeEntry& entry, const CString& name) {
    const auto lost = GetLoeschfolgen(entry);
    CString text = LoadStr(Str::AskDelete);
    // Locked bookings could not even be given another account.
    if (const auto locked = std::ranges::count_if(lost.Darauf, [](auto booking) { return !booking->IsEditierbar(); })) {
        text = FormatStr(LoadStr(Str::LockedBookingsOnAccount), std::to_string(locked));
        UserInterface::Current().ShowMessage(LoadStr(Str::CannotDelete) + "\n\n" + name + "\n" + text);
        return false;
    }
    if (!name.empty()) text += "\n\n" + name;
    if (lost.Unterhalb) text += "\n" + FormatStr(LoadStr(Str::BookingsBelowEntry), IntStr(lost.Unterhalb));
    if (!lost.Darauf.empty())
        text += "\n" + FormatStr(LoadStr(Str::BookingsOnAccount), std::to_string(lost.Darauf.size()));
    // Once an entry is gone, the one above it is selected. So "No" is the default unless an entry stands alone: Delete
    // and Return, pressed again, are not meant for all that is left.
    bool isAlone = lost.Darauf.empty();
    ForEachTreeEntry(entry, [&](CTreeEntry&) { return isAlone = false; });
    if (isAlone) return AskYesNo(text);
    return UserInterface::Current().Ask(text, UserInterface::Buttons::NoYes) == UserInterface::Answer::Yes;
}

bool MayDelete(CTreeEntry& entry) {
    if (!entry.CanDelete()) {
        RefuseFor(entry, Str::CannotDelete);
        return false;
    }
    if (!entry.GetParentArray()) return false;
    if (!entry.CanChange()) return RefuseFor(entry, Str::CannotDelete), false;
    // What the user has typed and not handed over yet would be lost with the entry.
    const auto typed = entry.GetDocument()->GetTyped(entry);
    CTreeEntry& shown = typed ? *typed : entry;
    const auto isUnfilled = [](CTreeEntry& e) { return Ask<CttLoeschfrage>(e, {{}, &e}).Unausgefullt; };
    return (isUnfilled(entry) && isUnfilled(shown)) || AskDeletion(entry, GetNameOf(shown));
}

bool DeleteWithConfirm(CTreeEntry& entry) { return MayDelete(entry) && DeleteEntry(entry); }

bool MoveEntries(std::span<CTreeEntry* const> entries, CTreeEntry& parent, const ChildListInfo& list, int index) {
    for (auto entry : entries) {
        if (!entry->GetParentArray() || parent.IsBelow(*entry) || &parent.GetRoot() != &entry->GetRoot()) return false;
        CheckTaken(parent, list, *entry);
    }
    auto& to = list.In(parent);
    const auto target = FindTarget(entries, to, index);
    if (entries.empty() || !target) return true;

    auto document = parent.GetDocument();
    const auto bulk = BulkChangeFor(entries.size(), document);
    const auto parents = GetParents(entries);
    // All entries are asked before the first one goes, as they may read each other.
    std::vector<std::string> shown;
    for (auto entry : entries) shown.push_back(entry->GetShownFromAbove());
    if (document)
        for (auto entry : entries) {
            document->UpdateAllViews({.What = Hint::DropBegins, .Entry = entry});
            document->UpdateAllViews({.What = Hint::Delete, .Entry = entry, .Parent = entry->GetParent()});
        }
    auto moved = ChildArray::Detach(entries);
    const size_t first = to.GetCount();
    for (auto& entry : moved) to.Attach(parent, to.GetCount(), std::move(entry));
    to.MoveTail(first, *target);
    OwnSteps steps;
    for (size_t i = 0; i < entries.size(); ++i) steps.Run(&CTreeEntry::KeepShown, entries[i], shown[i]);
    for (auto entry : entries) steps.Run(&CTreeEntry::OnMoved, entry);
    if (document) {
        for (auto entry : entries) document->OnEntryMoved(*entry);
        for (auto entry : entries) document->UpdateNames(entry);
        for (auto& old : parents) document->UpdateNames(old.get());
        document->UpdateNames(&parent);
        for (auto entry : entries) {
            ShowNew(*document, *entry);
            document->UpdateAllViews({.What = Hint::DropEnds, .Entry = entry});
        }
    }
    for (auto entry : entries) Notify(g_EntryChanged, document, *entry);
    steps.ThrowFailure();
    return true;
}

bool MoveEntry(CTreeEntry& entry, CTreeEntry& parent, const ChildListInfo& list, int index) {
    return MoveEntries(std::array{&entry}, parent, list, index);
}

BulkChange::BulkChange(CTreeDocument& document) : m_document(document) { ++m_document.m_bulk; }

BulkChange::~BulkChange() {
    try {
        m_document.EndBulkChange();
    } catch (const CUserException&) {
    } catch (const std::exception& error) {
        Panes::Current().ShowError(error.what());
    }
}
