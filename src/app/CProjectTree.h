// The project tree. One entry is always selected. Before another one is, the form must hand over its input.
#pragma once

#include <QTreeView>
#include <functional>
#include <memory>

#include "app/ProjectTreeModel.h"
#include "platform/DataObject.h"

class QMimeData;

class CProjectTree : public QTreeView {
    Q_OBJECT

public:
    explicit CProjectTree(CTreeEntry& root, QWidget* parent = nullptr);

    // Hands over the form's input, before another entry is selected or the selected one is dragged. False: refused.
    std::function<bool()> CommitForm = [] { return true; };

    CTreeEntry* GetSelectedEntry() const { return m_model.GetEntry(currentIndex()); }
    // Opens the rows above the entry. False when the form refuses, or the entry is not shown.
    bool SelectEntry(CTreeEntry& entry);
    // Only moves the selection: the form is not asked, and Selected is not emitted.
    void ShowSelected(CTreeEntry& entry);

    void OnInserted(CTreeEntry& entry, const CTreeEntry* predecessor);
    void OnRemove(const CTreeEntry& entry) { m_model.OnRemove(entry); }
    // Makes all rows anew; the same ones are open and in sight afterwards. Returns the selected entry: if it is gone,
    // the nearest one above it. The form is not asked, and Selected is not emitted.
    CTreeEntry& Rebuild(CTreeEntry& root);
    // Lists the children of the entry anew.
    void Refill(const CTreeEntry& entry);
    void SetExpanded(const CTreeEntry& entry, bool on) { setExpanded(m_model.GetRow(entry), on); }
    // Shows the entry's caption as it will be with what is being typed; null: as it is.
    void SetPreview(CTreeEntry* entry, const CTreeEntry* typed);

    // What a drag of the entry carries: data for other programs, and the entry itself for the trees of this one.
    static std::unique_ptr<QMimeData> CreateDragData(CTreeEntry& entry);

Q_SIGNALS:
    void Selected(CTreeEntry& entry);
    void TabPressed();

protected:
    bool event(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyboardSearch(const QString& typed) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void startDrag(Qt::DropActions actions) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void drawRow(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    bool viewportEvent(QEvent* event) override;

private:
    class Selection;
    void Choose(const QModelIndex& index);
    void Mark(CTreeEntry& entry, bool keepOthers);
    void OpenAbove(QModelIndex index);
    void OnCollapsed(const QModelIndex& index);
    void SetDropTarget(const QModelIndex& index);

    ProjectTreeModel m_model;
    Selection* m_selection;
    QPersistentModelIndex m_dropTarget;
    QString m_search;
    // When the last key of m_search was pressed.
    quint64 m_searched = 0;
    // Whether a search was typed since a row was chosen.
    bool m_typed = false;
    COleDataObject m_foreignData;  // dragged here from another program
};
