// The rows of the project tree. They are the model's own and change only when the project's hints say so, because hints
// come after an insertion and before a removal. What a row shows is asked from its entry whenever it is painted.
// During a bulk change they stay as they were, so a row may be painted whose entry has moved or is gone.
#pragma once

#include <QAbstractItemModel>
#include <QIcon>
#include <memory>
#include <vector>

#include "tree/WeakEntry.h"

class ProjectTreeModel : public QAbstractItemModel {
    Q_OBJECT

public:
    explicit ProjectTreeModel(CTreeEntry& root);
    ~ProjectTreeModel() override;

    // Null for a row whose entry is gone.
    CTreeEntry* GetEntry(const QModelIndex& index) const;
    // Opens the rows above the entry; not valid when it isn't shown.
    QModelIndex GetRow(const CTreeEntry& entry) const;

    // Makes all rows anew. Entries whose children were listed are open again, wherever they stand now; returns their
    // rows.
    std::vector<QModelIndex> Rebuild(CTreeEntry& root);
    // A parent that is not open yet lists its children now: in order, but for a new first child.
    void OnInserted(CTreeEntry& entry, const CTreeEntry* predecessor);
    void OnRemove(const CTreeEntry& entry);
    // Forgets the children; they are put in order and listed anew when the row is opened again.
    void Close(const QModelIndex& index);

    // Whether the entry is marked. The view shows it beside the caption, which stays in its columns.
    static constexpr int MarkedRole = Qt::UserRole;
    void SetMarks(std::vector<WeakEntry<>> marks) { m_marks = std::move(marks); }
    const std::vector<WeakEntry<>>& GetMarks() const { return m_marks; }
    // Shows the entry's caption as it will be with what is being typed; null: as it is.
    void SetPreview(CTreeEntry* entry, const CTreeEntry* typed);

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& = {}) const override { return 1; }
    bool hasChildren(const QModelIndex& parent = {}) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override {
        return QAbstractItemModel::flags(index) | Qt::ItemIsDragEnabled | Qt::ItemIsDropEnabled;
    }
    QVariant data(const QModelIndex& index, int role) const override;

private:
    struct Row;
    QModelIndex IndexOf(const Row& row) const;
    Row& RowAt(const QModelIndex& index) const;
    // Null when the entry has no row yet.
    Row* Find(const CTreeEntry& entry) const;
    static Row* FindChild(const Row& parent, const CTreeEntry& entry);
    static void Open(Row& row, const CTreeEntry* first = nullptr);
    bool IsMarked(const CTreeEntry& entry) const;
    static void Insert(Row& parent, size_t position, CTreeEntry& entry);

    std::unique_ptr<Row> m_root;
    std::vector<WeakEntry<>> m_marks;
    WeakEntry<> m_typed;
    QString m_typedText;
};
