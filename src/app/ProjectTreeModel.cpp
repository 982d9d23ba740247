#include "app/ProjectTreeModel.h"

#include <unordered_set>

#include "bookings/Buchungszeile.h"
#include "controls/Icons.h"
#include "controls/QtText.h"
#include "tree/CTreeDocument.h"
#include "tree/EntryType.h"

struct ProjectTreeModel::Row {
    WeakEntry<> Entry;
    Row* Parent = nullptr;
    int Number = 0;  // among its siblings
    bool IsOpen = false;
    std::vector<std::unique_ptr<Row>> Children;

    void NumberChildrenFrom(size_t first) {
        for (size_t i = first; i < Children.size(); ++i) Children[i]->Number = static_cast<int>(i);
    }
};

namespace {

template <class F>
void ForEachShownChild(CTreeEntry& parent, F visit) {
    for (auto& list : parent.GetType().GetLists()) {
        for (auto& child : list.In(parent).GetAll())
            if (child->IsShownInTree()) visit(*child);
    }
}

bool IsOnlyChild(const CTreeEntry& entry) {
    int count = 0;
    ForEachShownChild(*entry.GetParent(), [&](CTreeEntry&) { ++count; });
    return count == 1;
}

QIcon GetEntryIcon(const CTreeEntry& entry) { return GetEntryIcon(entry.GetType().Name, entry.GetImage()); }

}  // namespace

ProjectTreeModel::ProjectTreeModel(CTreeEntry& root) { Rebuild(root); }

ProjectTreeModel::~ProjectTreeModel() = default;

// Rows

ProjectTreeModel::Row& ProjectTreeModel::RowAt(const QModelIndex& index) const {
    return *static_cast<Row*>(index.internalPointer());
}

QModelIndex ProjectTreeModel::IndexOf(const Row& row) const {
    return createIndex(row.Number, 0, const_cast<Row*>(&row));
}

void ProjectTreeModel::Insert(Row& parent, size_t position, CTreeEntry& entry) {
    auto row = std::make_unique<Row>();
    row->Entry = &entry;
    row->Parent = &parent;
    parent.Children.insert(parent.Children.begin() + static_cast<std::ptrdiff_t>(position), std::move(row));
    parent.NumberChildrenFrom(position);
}

void ProjectTreeModel::Open(Row& row, const CTreeEntry* first) {
    if (std::exchange(row.IsOpen, true) || !row.Entry) return;
    // During a bulk change the work may be going along this very list.
    if (auto document = row.Entry->GetDocument(); !document || !document->IsInBulkChange()) row.Entry->SortChildren();
    // `first` comes first in its list too: "Go to amount" goes on from it to the next entry there.
    if (first)
        std::ranges::stable_partition(first->GetParentArray()->GetEntries(),
                                      [&](auto& child) { return child.get() == first; });
    ForEachShownChild(*row.Entry, [&](CTreeEntry& child) { Insert(row, row.Children.size(), child); });
}

ProjectTreeModel::Row* ProjectTreeModel::FindChild(const Row& parent, const CTreeEntry& entry) {
    auto found = std::find_if(parent.Children.begin(), parent.Children.end(),
                              [&](auto& child) { return child->Entry == &entry; });
    return found == parent.Children.end() ? nullptr : found->get();
}

ProjectTreeModel::Row* ProjectTreeModel::Find(const CTreeEntry& entry) const {
    if (m_root->Entry == &entry) return m_root.get();
    Row* parent = entry.GetParent() ? Find(*entry.GetParent()) : nullptr;
    return parent ? FindChild(*parent, entry) : nullptr;
}

CTreeEntry* ProjectTreeModel::GetEntry(const QModelIndex& index) const {
    return index.isValid() ? RowAt(index).Entry.get() : nullptr;
}

QModelIndex ProjectTreeModel::GetRow(const CTreeEntry& entry) const {
    if (m_root->Entry == &entry) return IndexOf(*m_root);
    if (!entry.GetParent()) return {};
    const QModelIndex parent = GetRow(*entry.GetParent());
    if (!parent.isValid()) return {};
    Open(RowAt(parent));
    const Row* row = FindChild(RowAt(parent), entry);
    return row ? IndexOf(*row) : QModelIndex();
}

std::vector<QModelIndex> ProjectTreeModel::Rebuild(CTreeEntry& root) {
    std::unordered_set<const CTreeEntry*> open{&root};
    const std::function<void(const Row&)> collect = [&](const Row& row) {
        if (!row.IsOpen) return;
        for (auto entry = row.Entry.get(); entry && open.insert(entry).second;) entry = entry->GetParent();
        for (auto& child : row.Children) collect(*child);
    };
    if (m_root) collect(*m_root);

    beginResetModel();
    m_root = std::make_unique<Row>();
    m_root->Entry = &root;
    endResetModel();

    std::vector<QModelIndex> rows;
    const std::function<void(Row&)> reopen = [&](Row& row) {
        if (!open.contains(row.Entry.get())) return;
        Open(row);
        rows.push_back(IndexOf(row));
        for (auto& child : row.Children) reopen(*child);
    };
    reopen(*m_root);
    return rows;
}

void ProjectTreeModel::OnInserted(CTreeEntry& entry, const CTreeEntry* predecessor) {
    Row* parent = Find(*entry.GetParent());
    if (!parent || !entry.IsShownInTree() || FindChild(*parent, entry)) return;
    if (!parent->IsOpen) {
        // A new first child stays on top while it is typed, as in an open row; the next new one comes above it.
        if (!IsOnlyChild(entry)) return Open(*parent, predecessor ? nullptr : &entry);
        // The first child brings the sign that the row can be opened.
        parent->IsOpen = true;
    }
    const Row* before = predecessor ? FindChild(*parent, *predecessor) : nullptr;
    const int position = before ? before->Number + 1 : predecessor ? static_cast<int>(parent->Children.size()) : 0;
    beginInsertRows(IndexOf(*parent), position, position);
    Insert(*parent, static_cast<size_t>(position), entry);
    endInsertRows();
}

void ProjectTreeModel::OnRemove(const CTreeEntry& entry) {
    Row* parent = entry.GetParent() ? Find(*entry.GetParent()) : nullptr;
    if (!parent) return;
    if (!parent->IsOpen && entry.IsShownInTree() && IsOnlyChild(entry)) {
        // The children are not sorted now: the removal has already looked up the entry's place.
        parent->IsOpen = true;
        Insert(*parent, 0, const_cast<CTreeEntry&>(entry));
    }
    const Row* row = FindChild(*parent, entry);
    if (!row) return;
    const int position = row->Number;
    beginRemoveRows(IndexOf(*parent), position, position);
    parent->Children.erase(parent->Children.begin() + position);
    parent->NumberChildrenFrom(static_cast<size_t>(position));
    endRemoveRows();
}

void ProjectTreeModel::Close(const QModelIndex& index) {
    Row& row = RowAt(index);
    if (!row.IsOpen) return;
    if (!row.Children.empty()) beginRemoveRows(index, 0, static_cast<int>(row.Children.size()) - 1);
    const bool had = !row.Children.empty();
    row.Children.clear();
    row.IsOpen = false;
    if (had) endRemoveRows();
}

// What the view asks

QModelIndex ProjectTreeModel::index(int row, int column, const QModelIndex& parent) const {
    if (!hasIndex(row, column, parent)) return {};
    return IndexOf(parent.isValid() ? *RowAt(parent).Children[static_cast<size_t>(row)] : *m_root);
}

QModelIndex ProjectTreeModel::parent(const QModelIndex& index) const {
    const Row* parent = index.isValid() ? RowAt(index).Parent : nullptr;
    return parent ? IndexOf(*parent) : QModelIndex();
}

int ProjectTreeModel::rowCount(const QModelIndex& parent) const {
    if (!parent.isValid()) return 1;
    Open(RowAt(parent));
    return static_cast<int>(RowAt(parent).Children.size());
}

bool ProjectTreeModel::hasChildren(const QModelIndex& parent) const {
    if (!parent.isValid()) return true;
    const Row& row = RowAt(parent);
    return row.IsOpen ? !row.Children.empty() : row.Entry && row.Entry->HasChildren(true);
}

bool ProjectTreeModel::IsMarked(const CTreeEntry& entry) const {
    return std::find(m_marks.begin(), m_marks.end(), &entry) != m_marks.end();
}

void ProjectTreeModel::SetPreview(CTreeEntry* entry, const CTreeEntry* typed) {
    m_typed = typed ? entry : nullptr;
    if (!typed) return;
    m_typedText = ToQt(GetTreeCaption(*typed));
}

QVariant ProjectTreeModel::data(const QModelIndex& index, int role) const {
    CTreeEntry* entry = GetEntry(index);
    if (!entry) return {};
    if (role == MarkedRole) return IsMarked(*entry);
    if (role != Qt::DisplayRole && role != Qt::DecorationRole) return {};
    const bool typed = m_typed == entry;
    if (!typed) entry->PrepareDisplay();
    if (role == Qt::DecorationRole) return GetEntryIcon(*entry);
    return typed ? m_typedText : ToQt(GetTreeCaption(*entry));
}
