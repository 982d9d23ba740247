#include "tree/CTreeDocument.h"

#include "tree/EntryType.h"
#include "tree/Observers.h"
#include "tree/Panes.h"
#include "tree/ProjectRoot.h"
#include "tree/Session.h"
#include "util/Jobs.h"
#include "util/Strings.h"

namespace {

std::vector<CTreeDocument*> g_open;

// More than these are not listed one by one.
constexpr size_t ListedChanges = 2000;

// Where an entry stands, so that two can be compared by the order of the tree.
std::vector<int> GetPosition(const CTreeEntry& entry) {
    std::vector<int> path;
    for (auto e = &entry; e->GetParent(); e = e->GetParent()) {
        path.push_back(e->GetParentArray() ? e->GetParentArray()->IndexOf(*e) : 0);
        path.push_back(e->GetParentList() ? static_cast<int>(e->GetParentList()->Offset) : 0);
    }
    std::reverse(path.begin(), path.end());
    return path;
}

}  // namespace

// The entries of one kind by the keys of their names. The look-up table is made anew when it is asked for after a
// change.
struct CTreeDocument::NameIndex {
    std::unordered_map<const CTreeEntry*, CTreeEntry*> Entries;
    unsigned Stamp = 1;

    bool Built = false;
    std::vector<CTreeEntry*> Ordered;
    std::unordered_map<CString, std::vector<CTreeEntry*>> ByKey;
    std::unordered_map<CString, const std::vector<CTreeEntry*>*> ByText;  // answers already given
    std::vector<CString> Names;

    void Move() { ++Stamp, Built = false; }
    void Build() {
        if (Built) return;
        ByKey.clear(), ByText.clear(), Names.clear(), Ordered.clear();
        std::vector<std::pair<std::vector<int>, CTreeEntry*>> placed;
        for (auto& [address, entry] : Entries) placed.emplace_back(GetPosition(*entry), entry);
        std::sort(placed.begin(), placed.end());
        for (auto& [position, entry] : placed) {
            CString title = entry->GetTitle(), toolTip = entry->GetToolTip();
            Ordered.push_back(entry);
            if (entry->IsOffered()) Names.push_back(title);
            ByKey[MakeKey(title, 255)].push_back(entry);
            if (toolTip != title) ByKey[MakeKey(toolTip, 255)].push_back(entry);
        }
        Built = true;
    }
    const std::vector<CTreeEntry*>* Find(const CString& text) {
        Build();
        auto [answer, isNew] = ByText.try_emplace(text, nullptr);
        if (isNew) {
            auto look = [&](const CString& name) -> const std::vector<CTreeEntry*>* {
                if (name.empty()) return nullptr;
                auto found = ByKey.find(MakeKey(name, 255));
                return found == ByKey.end() ? nullptr : &found->second;
            };
            CString trimmed = text.Trimmed();
            answer->second = look(trimmed);
            // "1200 Bank" falls back to the entry named 1200.
            if (int blank = trimmed.Find(' '); !answer->second && blank > 0) answer->second = look(trimmed.Left(blank));
        }
        return answer->second;
    }
};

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
    OnEntryInserted(*m_root);
    OnBulkChange();
    UpdateAllViews({.What = Hint::Rebuild});
    UpdateAllViews({.What = Hint::Mark, .Entry = m_root.get()});
}

void CTreeDocument::SetModifiedFlag(bool on) {
    if (std::exchange(m_modified, on) != on) g_DocumentChanged.Notify(*this);
}

void CTreeDocument::CheckEntries() {
    ForEachTreeEntry(*m_root, [](CTreeEntry& entry) {
        try {
            entry.CheckEntry();
        } catch (const std::exception& error) {
            Panes::Current().ShowError("Not checked: " + entry.GetCaption() + ": " + error.what());
        }
    });
}

void CTreeDocument::AddView(TreeView& view) { m_views.push_back(&view); }
void CTreeDocument::RemoveView(TreeView& view) { std::erase(m_views, &view); }

void CTreeDocument::UpdateAllViews(const Hint& hint) {
    if (m_bulk > 0 && (hint.What == Hint::Modify || hint.What == Hint::AddBehind || hint.What == Hint::AddChild))
        return;
    // A view may go, or bring another, while it reacts.
    auto views = m_views;
    for (auto view : views)
        if (std::find(m_views.begin(), m_views.end(), view) != m_views.end()) view->OnUpdate(hint);
}

bool CTreeDocument::ValidateViews() {
    try {
        UpdateAllViews({.What = Hint::Validate});
        return true;
    } catch (const CUserException&) {
        return false;
    }
}

bool CTreeDocument::CommitViews() {
    try {
        UpdateAllViews({.What = Hint::Commit});
        return true;
    } catch (const CUserException&) {
        return false;
    }
}

CTreeEntry* CTreeDocument::FindEntryById(int id) const {
    auto found = m_entries.find(id);
    return found == m_entries.end() ? nullptr : found->second;
}

// Gives every entry of the subtree an identity that no other has. Numbers from a file stay, and are not given again.
void CTreeDocument::Attach(CTreeEntry& subtree) {
    auto attach = [&](CTreeEntry& entry) {
        if (auto& note = entry.GetDataNote(); note && note->Id > 0 && !m_entries.contains(note->Id)) {
            m_lastId = std::max(m_lastId, note->Id);
        } else {
            int id = NextId();
            while (m_entries.contains(id)) id = NextId();
            entry.SetDataNote(CDataNote::Now(id, entry.GetType().GetDisplayName()));
        }
        m_entries.emplace(entry.GetId(), &entry);
    };
    // First the highest number that is taken, so that none below it is given out by accident.
    auto raise = [&](const CTreeEntry& entry) {
        if (entry.GetDataNote()) m_lastId = std::max(m_lastId, entry.GetId());
    };
    raise(subtree);
    ForEachTreeEntry(subtree, raise);
    attach(subtree);
    ForEachTreeEntry(subtree, attach);
}

void CTreeDocument::Detach(CTreeEntry& subtree) {
    auto detach = [&](CTreeEntry& entry) {
        if (auto found = m_entries.find(entry.GetId()); found != m_entries.end() && found->second == &entry)
            m_entries.erase(found);
        if (entry.GetType().Named) {
            auto& index = GetIndex(entry.GetType());
            if (index.Entries.erase(&entry)) index.Move();
        }
    };
    detach(subtree);
    ForEachTreeEntry(subtree, detach);
}

CTreeDocument::NameIndex& CTreeDocument::GetIndex(const EntryType& kind) const {
    auto& index = m_names[&kind];
    if (!index) index = std::make_unique<NameIndex>();
    return *index;
}

unsigned CTreeDocument::GetNameStamp(const EntryType& kind) const { return GetIndex(kind).Stamp; }

const std::vector<CString>& CTreeDocument::GetNames(const EntryType& kind) const {
    auto& index = GetIndex(kind);
    index.Build();
    return index.Names;
}

const std::vector<CTreeEntry*>& CTreeDocument::GetNamedEntries(const EntryType& kind) const {
    auto& index = GetIndex(kind);
    index.Build();
    return index.Ordered;
}

CTreeEntry* CTreeDocument::FindByName(const EntryType& kind, const CTreeEntry& context, const CString& text) const {
    auto found = GetIndex(kind).Find(text);
    if (!found) return nullptr;
    if (found->size() == 1) return found->front();
    CTreeEntry* best = nullptr;
    int bestScore = -1;
    for (auto entry : *found)
        if (int score = context.CountCommonAncestors(*entry); score >= bestScore) best = entry, bestScore = score;
    return best;
}

std::optional<std::vector<CTreeDocument::Change>> CTreeDocument::GetChangesSince(uint64_t count) const {
    if (count + 1 < m_firstListed) return {};
    return std::vector<Change>(m_changes.begin() + static_cast<std::ptrdiff_t>(count + 1 - m_firstListed),
                               m_changes.end());
}

void CTreeDocument::Count(Change change) {
    if (m_bulk > 0) return;
    ++m_changeCount;
    m_changes.push_back(std::move(change));
    if (m_changes.size() > ListedChanges) {
        m_changes.pop_front();
        ++m_firstListed;
    }
    Touch();
}

void CTreeDocument::Touch() {
    SetModifiedFlag();
    if (m_saving || m_closing) return;
    PostAutoSave();
    auto tell = [this] {
        if (auto root = dynamic_cast<ProjectRoot*>(m_root.get())) root->AfterChanges();
        g_DocumentChanged.Notify(*this);
    };
    g_Jobs.PostJob("DocumentChanged", 100, tell, this);
}

void CTreeDocument::OnEntryChanged(CTreeEntry& entry) {
    if (entry.GetType().Named) GetIndex(entry.GetType()).Move();
    Count({Change::Changed, &entry, &entry});
}

void CTreeDocument::OnEntryInserted(CTreeEntry& entry) {
    auto name = [&](CTreeEntry& e) {
        if (!e.GetType().Named) return;
        auto& index = GetIndex(e.GetType());
        index.Entries.emplace(&e, &e);
        index.Move();
    };
    name(entry);
    ForEachTreeEntry(entry, name);
    Count({Change::Inserted, &entry, &entry});
}

std::vector<CTreeDocument::Change> CTreeDocument::OnBeforeRemove(CTreeEntry& entry) {
    Detach(entry);
    std::vector<Change> removed{{Change::Removed, {}, &entry}};
    ForEachTreeEntry(entry, [&](CTreeEntry& e) { removed.push_back({Change::Removed, {}, &e}); });
    OnRemoved(removed);
    return removed;
}

void CTreeDocument::OnRemoved(const std::vector<Change>& removed) {
    for (auto& change : removed) Count(change);
}

void CTreeDocument::OnEntryMoved(CTreeEntry& entry) {
    auto moved = [&](CTreeEntry& e) {
        if (e.GetType().Named) GetIndex(e.GetType()).Move();
        Count({Change::Removed, {}, &e});
    };
    moved(entry);
    ForEachTreeEntry(entry, moved);
    Count({Change::Inserted, &entry, &entry});
}

void CTreeDocument::OnFilterChange() {
    ++m_changeCount;
    m_changes.clear();
    m_firstListed = m_changeCount + 1;
}

void CTreeDocument::OnBulkChange() {
    OnFilterChange();
    for (auto& [kind, index] : m_names)
        if (index) index->Move();
    Touch();
}
