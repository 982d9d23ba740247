#include "tree/CTreeDocument.h"

#include "tree/Changes.h"
#include "tree/EmergencyCopy.h"
#include "tree/EntryType.h"
#include "tree/NameIndex.h"
#include "tree/Observers.h"
#include "tree/Panes.h"
#include "tree/ProjectRoot.h"
#include "tree/Session.h"
#include "util/Guards.h"
#include "util/Jobs.h"
#include "util/Strings.h"

namespace {

std::vector<CTreeDocument*> g_open;

// The list of changes holds at least this many.
constexpr size_t ListedChanges = 2000;
// Identities beyond this one are kept, but counting does not go on behind them: it would soon overflow.
constexpr int HighestCountedId = 2'000'000'000;

}  // namespace

CTreeDocument::CTreeDocument(const CString& rootType) {
    auto type = EntryType::Find(rootType);
    if (!type) throw std::logic_error("no entry type " + rootType);
    m_root = type->Create();
    m_root->SetDocumentPointer(this);
    Attach(*m_root);
    OnEntryInserted(*m_root);
    m_modified = false;
    g_open.push_back(this);
}

CTreeDocument::~CTreeDocument() {
    m_closing = true;
    std::erase(g_open, this);
    g_Jobs.RemoveJobsOf(this);
    if (g_Session.ActiveDocument == this) g_Session.ActiveDocument = nullptr;
    m_computed.clear();
    m_root.reset();
}

const std::vector<CTreeDocument*>& CTreeDocument::GetOpen() { return g_open; }

void CTreeDocument::SetRootEntry(std::unique_ptr<CTreeEntry> root) {
    auto old = std::exchange(m_root, std::move(root));
    m_entries.clear();
    m_names.clear();
    m_root->SetDocumentPointer(this);
    Attach(*m_root);
    OnFilterChange();
    OnEntryInserted(*m_root);
    UpdateAllViews({.What = Hint::Rebuild});
    UpdateAllViews({.What = Hint::Mark, .Entry = m_root.get()});
}

int CTreeDocument::CountEntries() const {
    int count = 1;
    ForEachTreeEntry(*m_root, [&](CTreeEntry&) { ++count; });
    return count;
}

void CTreeDocument::SetModifiedFlag(bool on) {
    if (std::exchange(m_modified, on) != on) g_DocumentChanged.Notify(*this);
}

void CTreeDocument::CheckEntries() {
    ForEachTreeEntry(*m_root, [](CTreeEntry& entry) {
        if (!entry.IsEvaluated()) return false;
        try {
            entry.CheckEntry();
        } catch (const std::exception& error) {
            Panes::Current().ShowError("Not checked: " + entry.GetCaption() + ": " + error.what());
        }
        return true;
    });
}

std::unique_ptr<CTreeEntry> TreeView::GetTyped() const { return {}; }

void CTreeDocument::AddView(TreeView& view) { m_views.push_back(&view); }
void CTreeDocument::RemoveView(TreeView& view) { std::erase(m_views, &view); }

void CTreeDocument::UpdateAllViews(const Hint& hint) {
    if (m_bulk > 0) {
        if (hint.What == Hint::Mark)
            m_withheld.Mark = hint, m_withheld.Marked = hint.Entry;
        else
            m_withheld.Refresh = true;
        return;
    }
    ForEachView([&](TreeView& view) { return view.OnUpdate(hint), true; });
}

bool CTreeDocument::ForEachView(const std::function<bool(TreeView&)>& call) {
    // A view may be closed, or another one opened, while a view reacts.
    const auto views = m_views;
    return std::ranges::all_of(views,
                               [&](TreeView* view) { return !std::ranges::count(m_views, view) || call(*view); });
}

CTreeEntry* CTreeDocument::FindEntryById(int id) const {
    auto found = m_entries.find(id);
    return found == m_entries.end() ? nullptr : found->second;
}

// Gives every entry of the subtree an identity that no other has. Numbers from a file stay, and are not given again.
void CTreeDocument::Attach(CTreeEntry& subtree) {
    auto attach = [&](CTreeEntry& entry) {
        if (entry.GetId() <= 0 || m_entries.contains(entry.GetId())) {
            int id = NextId();
            while (m_entries.contains(id)) id = NextId();
            entry.SetDataNote(CDataNote::Now(id, entry.GetType().GetDisplayName()));
        }
        m_entries.emplace(entry.GetId(), &entry);
    };
    // First the highest number that is taken, so that none below it is given out by accident.
    auto raise = [&](const CTreeEntry& entry) {
        if (entry.GetId() <= HighestCountedId) m_lastId = std::max(m_lastId, entry.GetId());
    };
    raise(subtree);
    ForEachTreeEntry(subtree, raise);
    attach(subtree);
    ForEachTreeEntry(subtree, attach);
}

std::optional<std::vector<CTreeDocument::Change>> CTreeDocument::GetChangesSince(uint64_t count) const {
    if (count + 1 < m_firstListed) return {};
    return std::vector<Change>(m_changes.begin() + static_cast<std::ptrdiff_t>(count + 1 - m_firstListed),
                               m_changes.end());
}

void CTreeDocument::Count(Change change) {
    ++m_changeCount;
    m_changes.push_back(std::move(change));
    // A computed T that has missed changes to a quarter of the entries is made anew, so the cost of either way follows
    // their number.
    for (; m_changes.size() > std::max(ListedChanges, m_entries.size() / 4); ++m_firstListed) m_changes.pop_front();
}

void CTreeDocument::Touch() {
    if (m_bulk > 0) {
        m_modified = m_withheld.Changes = m_withheld.Refresh = true;
    } else {
        SetModifiedFlag();
        PostJobs();
    }
}

// Posts what follows changes a little later: the copy for emergencies, and the notices.
void CTreeDocument::PostJobs() {
    if (m_saving || m_closing) return;
    PostAutoSave();
    auto tell = [this] {
        if (auto root = dynamic_cast<ProjectRoot*>(m_root.get())) root->AfterChanges();
        g_DocumentChanged.Notify(*this);
    };
    g_Jobs.PostJob("DocumentChanged", 100, tell, this);
}

// Each of these functions counts the change first: whoever hears of new names or of the modified flag may read what is
// computed.

void CTreeDocument::OnEntryChanged(CTreeEntry& entry) {
    Count({Change::Changed, &entry, &entry});
    UpdateNames(&entry);
    Touch();
}

void CTreeDocument::OnEntryInserted(CTreeEntry& entry) {
    auto name = [&](CTreeEntry& e) {
        if (e.GetType().Named) GetIndex(e.GetType()).Add(e);
    };
    name(entry);
    ForEachTreeEntry(entry, name);
    Count({Change::Inserted, &entry, &entry});
    Touch();
}

void CTreeDocument::OnEntryRemoved(CTreeEntry& entry) {
    auto removed = [&](CTreeEntry& e) {
        if (auto found = m_entries.find(e.GetId()); found != m_entries.end() && found->second == &e)
            m_entries.erase(found);
        if (e.GetType().Named) GetIndex(e.GetType()).Remove(e);
        Count({Change::Removed, {}, &e});
    };
    removed(entry);
    ForEachTreeEntry(entry, removed);
    Touch();
}

void CTreeDocument::OnEntryMoved(CTreeEntry& entry) {
    auto moved = [&](CTreeEntry& e) {
        if (e.GetType().Named) GetIndex(e.GetType()).Move();
        Count({Change::Removed, {}, &e});
    };
    moved(entry);
    ForEachTreeEntry(entry, moved);
    Count({Change::Inserted, &entry, &entry});
    Touch();
}

void CTreeDocument::OnFilterChange() {
    ++m_changeCount;
    m_changes.clear();
    m_firstListed = m_changeCount + 1;
}

void CTreeDocument::EndBulkChange() {
    {
        const CScopeGuard leave([this] { --m_bulk; });
        // The views are still silent here, since the formulas that follow renames are changes too.
        if (m_bulk == 1) FollowRenames();
    }
    if (m_bulk > 0) return;
    auto withheld = std::exchange(m_withheld, {});
    if (withheld.Changes) PostJobs();
    if (withheld.Refresh) UpdateAllViews({.What = Hint::Rebuild});
    if (withheld.Marked) UpdateAllViews(withheld.Mark);
    if (withheld.Changes) g_DocumentChanged.Notify(*this);
}
