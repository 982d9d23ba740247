#include "tree/CTreeEntry.h"

#include <numeric>

#include "tree/EntryType.h"
#include "tree/Observers.h"
#include "util/Guards.h"
#include "util/Numbers.h"

void detail::Release(EntryAnchor* anchor) {
    if (anchor && --anchor->References == 0) delete anchor;
}

detail::EntryAnchor* detail::AnchorOf(CTreeEntry* entry) {
    // The entry itself holds the first reference.
    if (!entry->m_anchor) entry->m_anchor = new EntryAnchor{entry, 1};
    return entry->m_anchor;
}

CTreeEntry::~CTreeEntry() {
    if (m_anchor) m_anchor->Entry = nullptr;
    detail::Release(m_anchor);
}

const EntryType& CTreeEntry::GetType() const {
    if (!m_type) m_type = &EntryType::Of(typeid(*this));
    return *m_type;
}

bool CTreeEntry::IsKindOf(const EntryType& type) const { return GetType().IsKindOf(type); }

CTreeEntry& CTreeEntry::GetRoot() {
    auto entry = this;
    while (entry->m_parent) entry = entry->m_parent;
    return *entry;
}

CTreeDocument* CTreeEntry::GetDocument() const {
    auto entry = this;
    while (!entry->m_document && entry->m_parent) entry = entry->m_parent;
    return entry->m_document;
}

const ChildListInfo* CTreeEntry::GetParentList() const {
    if (m_parent && m_parentArray)
        for (auto& list : m_parent->GetType().GetLists())
            if (&list.In(*m_parent) == m_parentArray) return &list;
    return nullptr;
}

bool CTreeEntry::IsBelow(const CTreeEntry& other) const {
    auto entry = this;
    while (entry && entry != &other) entry = entry->m_parent;
    return entry != nullptr;
}

bool CTreeEntry::IsEvaluatedWithAllAbove() const {
    auto entry = this;
    while (entry && entry->IsEvaluated()) entry = entry->m_parent;
    return entry == nullptr;
}

bool CTreeEntry::GetPath(std::vector<CString>& path) const {
    if (m_parent)
        m_parent->GetPath(path);
    else
        path.clear();
    if (const ChildListInfo* list = GetParentList()) path.push_back(list->Name);
    if (!m_note) return false;
    path.push_back(IntStr(GetId()));
    return true;
}

int CTreeEntry::CountCommonAncestors(const CTreeEntry& other) const {
    auto ancestors = [](const CTreeEntry* entry) {
        std::vector<const CTreeEntry*> list;
        while ((entry = entry->m_parent)) list.push_back(entry);
        return list;
    };
    auto mine = ancestors(this), theirs = ancestors(&other);
    // Both lists end with the root.
    auto common = std::mismatch(mine.rbegin(), mine.rend(), theirs.rbegin(), theirs.rend());
    return static_cast<int>(common.first - mine.rbegin());
}

ChildArray* CTreeEntry::GetChildArray(const CString& name) {
    auto& lists = GetType().GetLists();
    for (auto& list : lists)
        if (list.Name == name) return &list.In(*this);
    return nullptr;
}

int CTreeEntry::GetImage() const { return GetType().Image; }

void CTreeEntry::SortChildren() {
    for (auto& list : GetType().GetLists()) {
        if (!list.Key) continue;
        const auto entries = list.In(*this).GetEntries();
        std::vector<SortKey> keys;
        keys.reserve(entries.size());
        for (auto& entry : entries) keys.push_back(list.Key(*entry));
        auto precedes = [&](size_t a, size_t b) { return list.Descending ? keys[b] < keys[a] : keys[a] < keys[b]; };
        std::vector<size_t> order(entries.size());
        std::iota(order.begin(), order.end(), size_t{0});
        if (std::is_sorted(order.begin(), order.end(), precedes)) continue;
        std::stable_sort(order.begin(), order.end(), precedes);
        std::vector<std::unique_ptr<CTreeEntry>> sorted;
        sorted.reserve(entries.size());
        for (size_t i : order) sorted.push_back(std::move(entries[i]));
        std::ranges::move(sorted, entries.begin());
    }
}

bool CTreeEntry::HasChildren(bool onlyShown) const {
    for (auto& list : GetType().GetLists()) {
        for (auto& child : list.In(*this).GetAll())
            if (!onlyShown || child->IsShownInTree()) return true;
    }
    return false;
}

bool CTreeEntry::CanDelete() { return WaitForWorkerThreads(2000); }

bool CTreeEntry::CanAcceptChild(const EntryType& type) const { return GetType().GetListFor(type) != nullptr; }

void CTreeEntry::OnChanged(const CTreeEntry&) {}

void CTreeEntry::OnSelected() { g_EntrySelected.Notify(*this); }
