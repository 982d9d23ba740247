#include "app/CProjectTree.h"

#include <QContextMenuEvent>
#include <QDrag>
#include <QGuiApplication>
#include <QMenu>
#include <QMimeData>
#include <QPainter>
#include <QScrollBar>
#include <QToolTip>

#include "app/CMainFrame.h"
#include "controls/DataFormats.h"
#include "controls/Look.h"
#include "resources/menus.h"
#include "resources/strings/tree.h"
#include "tree/CTreeEntry.h"
#include "tree/Deletion.h"
#include "tree/Paste.h"

namespace {

// Tells a drag that began in this process from one of another program, or of a second instance of this one.
const QString DragFormat = QStringLiteral("application/x-kalu-drag");
WeakEntry<> g_pDragEntry;

QByteArray GetDragToken() { return QByteArray::number(QCoreApplication::applicationPid()); }

CTreeEntry* GetDraggedEntry(const QMimeData& data) {
    return data.data(DragFormat) == GetDragToken() ? g_pDragEntry.get() : nullptr;
}

bool IsCopy(const QDropEvent& event) { return event.modifiers() & Qt::ControlModifier; }

// Grey, half way between a row and a border.
QColor GetQuietMark() {
    const QColor a = GetColors().Row, b = GetColors().Border;
    return {(a.red() + b.red()) / 2, (a.green() + b.green()) / 2, (a.blue() + b.blue()) / 2};
}

bool IsCtrlClick() {
    return (QGuiApplication::mouseButtons() & Qt::LeftButton) &&
           (QGuiApplication::keyboardModifiers() & Qt::ControlModifier);
}

}  // namespace

// The selected row is always the current one, and another row is selected only when the form agrees.
class CProjectTree::Selection : public QItemSelectionModel {
public:
    explicit Selection(CProjectTree& tree) : QItemSelectionModel(&tree.m_model, &tree), m_tree(tree) {}

    void Show(const QModelIndex& index) {
        QItemSelectionModel::setCurrentIndex(index, NoUpdate);
        QItemSelectionModel::select(QItemSelection(index, index), ClearAndSelect);
    }
    void setCurrentIndex(const QModelIndex& index, SelectionFlags) override {
        if (index.isValid()) m_tree.Choose(index);
    }
    void select(const QItemSelection&, SelectionFlags) override {}

private:
    CProjectTree& m_tree;
};

CProjectTree::CProjectTree(CTreeEntry& root, QWidget* parent)
    : QTreeView(parent), m_model(root), m_selection(new Selection(*this)) {
    setModel(&m_model);
    setSelectionModel(m_selection);
    setHeaderHidden(true);
    // The tree is narrow, and a booking stands three levels deep.
    setRootIsDecorated(false);
    setIndentation(11);
    setUniformRowHeights(true);
    setFrameShape(QFrame::NoFrame);
    setEditTriggers(NoEditTriggers);
    setDragDropMode(DragDrop);
    setDropIndicatorShown(false);
    connect(this, &QTreeView::collapsed, this, &CProjectTree::OnCollapsed);
    expand(m_model.GetRow(root));
}

// Selection

void CProjectTree::Mark(CTreeEntry& entry, bool keepOthers) {
    std::vector<WeakEntry<>> marks;
    if (keepOthers) marks = m_model.GetMarks();
    if (std::erase(marks, &entry) == 0) marks.emplace_back(&entry);
    m_model.SetMarks(std::move(marks));
    viewport()->update();
}

void CProjectTree::Choose(const QModelIndex& index) {
    if (index == currentIndex()) {
        if (CTreeEntry* entry = GetSelectedEntry(); entry && IsCtrlClick()) Mark(*entry, true);
        return;
    }
    // The input that the form hands over may change the tree, and move the row.
    const QPersistentModelIndex target = index;
    if (!CommitForm()) return;
    CTreeEntry* entry = m_model.GetEntry(target);
    if (!entry) return;
    Mark(*entry, IsCtrlClick());
    m_selection->Show(target);
    Q_EMIT Selected(*entry);
}

bool CProjectTree::SelectEntry(CTreeEntry& entry) {
    m_typed = false;
    const bool moves = &entry != GetSelectedEntry();
    if (moves) Choose(m_model.GetRow(entry));
    if (&entry != GetSelectedEntry()) return false;
    // Choose keeps the other marks after a click with Ctrl. Ctrl and the button may be held elsewhere, as when a
    // marking is drawn on a voucher.
    if (moves) Mark(entry, false);
    OpenAbove(currentIndex());
    // Some rows below the entry come into sight too: for a booking, those that were entered before it.
    QModelIndex below = currentIndex();
    for (int i = 0; i < 5 && indexBelow(below).isValid(); ++i) below = indexBelow(below);
    scrollTo(below);
    scrollTo(currentIndex());
    return true;
}

void CProjectTree::ShowSelected(CTreeEntry& entry) {
    const QModelIndex index = m_model.GetRow(entry);
    if (!index.isValid()) return;
    OpenAbove(index);
    Mark(entry, false);
    m_selection->Show(index);
}

// Rows

// Opens the rows from below, so that they are laid out only once.
void CProjectTree::OpenAbove(QModelIndex index) {
    while ((index = index.parent()).isValid()) expand(index);
}

void CProjectTree::OnCollapsed(const QModelIndex& index) {
    bool below = false;
    for (QModelIndex above = currentIndex().parent(); above.isValid() && !below; above = above.parent())
        below = above == index;
    if (below) Choose(index);
    if (below && currentIndex() != index)
        expand(index);
    else
        m_model.Close(index);
}

void CProjectTree::OnInserted(CTreeEntry& entry, const CTreeEntry* predecessor) {
    m_model.OnInserted(entry, predecessor);
    const QModelIndex row = m_model.GetRow(entry);
    OpenAbove(row);
    // A group that is pasted or dropped behind an unfolded one would arrive out of sight.
    if (hasFocus()) scrollTo(row);
}

CTreeEntry& CProjectTree::Rebuild(CTreeEntry& root) {
    const auto getSurvivor = [&](const QModelIndex& index) {
        CTreeEntry* entry = m_model.GetEntry(index);
        return entry && &entry->GetRoot() == &root ? entry : nullptr;
    };
    CTreeEntry* selected = nullptr;
    for (QModelIndex index = currentIndex(); index.isValid() && !selected; index = index.parent())
        selected = getSurvivor(index);
    if (!selected) selected = &root;
    const int place = verticalScrollBar()->value();
    const bool wasInSight = visualRect(currentIndex()).intersects(viewport()->rect());
    const QModelIndex topRow = indexAt({0, 0});
    CTreeEntry* top = getSurvivor(topRow);
    // The view must not follow an entry that was moved elsewhere.
    if (top && top->GetParent() != m_model.GetEntry(topRow.parent())) top = nullptr;

    for (const QModelIndex& row : m_model.Rebuild(root)) expand(row);
    ShowSelected(*selected);
    executeDelayedItemsLayout();
    if (top)
        scrollTo(m_model.GetRow(*top), PositionAtTop);
    else
        verticalScrollBar()->setValue(place);
    if (wasInSight) scrollTo(currentIndex());
    return *selected;
}

void CProjectTree::Refill(const CTreeEntry& entry) {
    const WeakEntry<> selected = GetSelectedEntry();
    const QModelIndex index = m_model.GetRow(entry);
    if (!index.isValid()) return;
    m_model.Close(index);
    if (selected && selected.get() != GetSelectedEntry()) ShowSelected(*selected);
}

void CProjectTree::SetPreview(CTreeEntry* entry, const CTreeEntry* typed) {
    m_model.SetPreview(entry, typed);
    viewport()->update();
}

void CProjectTree::drawRow(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const {
    // The selected row has colour and a rim only while the tree has the keyboard focus.
    QStyleOptionViewItem row = option;
    row.palette.setColor(QPalette::Highlight, hasFocus() ? GetColors().Selected : GetQuietMark());
    const bool marked = index.data(ProjectTreeModel::MarkedRole).toBool();
    if (marked) painter->fillRect(option.rect, GetColors().OtherRow);
    QTreeView::drawRow(painter, row, index);
    if (marked) painter->fillRect(0, option.rect.top(), 3, option.rect.height(), GetColors().Accent);
    if (hasFocus() && index == currentIndex()) {
        painter->setPen(GetColors().Accent);
        painter->drawRect(0, option.rect.top(), viewport()->width() - 1, option.rect.height() - 1);
    }
    if (index != m_dropTarget) return;
    painter->setPen(GetColors().Accent);
    painter->drawRoundedRect(QRectF(visualRect(index)).adjusted(0.5, 0.5, -0.5, -0.5), 3, 3);
}

// A caption that is cut off is shown whole under the pointer.
bool CProjectTree::viewportEvent(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QTreeView::viewportEvent(event);
    auto* help = static_cast<QHelpEvent*>(event);
    const QModelIndex index = indexAt(help->pos());
    const QRect place = visualRect(index);
    const bool cut = index.isValid() && sizeHintForIndex(index).width() > place.width();
    QToolTip::showText(help->globalPos(), cut ? index.data().toString() : QString(), viewport(), place);
    return true;
}

// The selected row stays in sight when the tree gets lower.
void CProjectTree::resizeEvent(QResizeEvent* event) {
    const bool wasInSight = visualRect(currentIndex()).intersects(QRect({}, event->oldSize()));
    QTreeView::resizeEvent(event);
    if (wasInSight && event->size().height() < event->oldSize().height()) scrollTo(currentIndex());
}

// Keys and mouse

bool CProjectTree::event(QEvent* event) {
    if (event->type() != QEvent::KeyPress) return QTreeView::event(event);
    auto* key = static_cast<QKeyEvent*>(event);
    if (key->key() != Qt::Key_Tab || key->modifiers()) return QTreeView::event(event);
    // After a search, Tab does not lead into the form: the user may have meant to type there, and would overwrite the
    // entry that the search has found.
    if (!m_typed) Q_EMIT TabPressed();
    return true;
}

void CProjectTree::keyPressEvent(QKeyEvent* event) {
    // An arrow key ends a search, and so does a pause in the typing. The keys' own times count, since the program may
    // get them late.
    const bool moves = event->key() >= Qt::Key_Home && event->key() <= Qt::Key_PageDown;
    const bool types = event->key() < Qt::Key_Escape;  // from Escape on, keys have no letter
    const auto pause = event->timestamp() - m_searched;
    // The first arrow key after letters may be meant for a list of accounts in a form. Only the next one is surely for
    // the tree.
    if (moves && m_search.isEmpty()) m_typed = false;
    if (moves || (types && pause > static_cast<quint64>(QApplication::keyboardInputInterval()))) m_search.clear();
    if (types) m_searched = event->timestamp();
    if (event->matches(QKeySequence::Copy))
        g_pMainFrame->SendCommand(Cmd::Copy);
    else if (event->matches(QKeySequence::Paste))
        g_pMainFrame->SendCommand(Cmd::Paste);
    else if (auto entry = GetSelectedEntry(); event->matches(QKeySequence::Delete) && entry && !entry->IsEditierbar())
        RefuseFor(*entry, Str::CannotDelete);  // the command is disabled, and would say nothing
    else if (event->matches(QKeySequence::Delete))
        g_pMainFrame->SendCommand(Cmd::Delete);
    // Left does not fold the root, which has no sign to unfold it by.
    else if (event->key() != Qt::Key_Left || currentIndex().parent().isValid())
        QTreeView::keyPressEvent(event);
}

// Goes to the next unfolded row that begins with the typed letters.
void CProjectTree::keyboardSearch(const QString& typed) {
    const bool begins = m_search.isEmpty();
    // The keys that fold and unfold come here too.
    if (begins && QStringLiteral("+-*").contains(typed)) return;
    m_search += typed;
    m_typed = true;
    // The same letter again and again goes from row to row.
    const bool repeated = m_search.count(m_search.front()) == m_search.size();
    const QString wanted = repeated ? m_search.first(1) : m_search;
    auto next = [this](const QModelIndex& row) {
        const QModelIndex below = indexBelow(row);
        return below.isValid() ? below : m_model.index(0, 0);
    };
    const QModelIndex start = begins || repeated ? next(currentIndex()) : currentIndex();
    QModelIndex row = start;
    do {
        if (row.data().toString().startsWith(wanted, Qt::CaseInsensitive)) return setCurrentIndex(row);
        row = next(row);
    } while (row != start);
}

void CProjectTree::mousePressEvent(QMouseEvent* event) {
    m_search.clear();
    m_typed = false;
    QTreeView::mousePressEvent(event);
}

void CProjectTree::mouseDoubleClickEvent(QMouseEvent* event) {
    CTreeEntry* entry = m_model.GetEntry(indexAt(event->position().toPoint()));
    // The first click has selected its row, which may have moved since, as when rules add to the booking above it.
    if (!entry || entry != GetSelectedEntry()) return;
    if (event->button() == Qt::LeftButton) setExpandsOnDoubleClick(entry->OnDoubleClick());
    QTreeView::mouseDoubleClickEvent(event);
}

void CProjectTree::contextMenuEvent(QContextMenuEvent* event) {
    const bool byKey = event->reason() == QContextMenuEvent::Keyboard;
    const QModelIndex index = byKey ? currentIndex() : indexAt(event->pos());
    CTreeEntry* entry = GetSelectedEntry();
    // The click was on another entry, but the form did not let go of the selected one.
    if (!entry || m_model.GetEntry(index) != entry) return;
    const CMenu menu = entry->BuildContextMenu();
    if (menu.Items.empty()) return;
    const QPoint place = byKey ? viewport()->mapToGlobal(visualRect(index).bottomLeft()) : event->globalPos();
    g_pMainFrame->CreatePopup(menu)->exec(place);
}

// Drag and drop

std::unique_ptr<QMimeData> CProjectTree::CreateDragData(CTreeEntry& entry) {
    g_pDragEntry = &entry;
    const std::optional<COleDataSource> source = entry.CreateDataSource();
    auto data = source ? ToMimeData(*source) : std::make_unique<QMimeData>();
    data->setData(DragFormat, GetDragToken());
    return data;
}

void CProjectTree::startDrag(Qt::DropActions) {
    CTreeEntry* entry = GetSelectedEntry();
    // An entry that a lock keeps in its place can still be copied. If the user drops it elsewhere to move it, a message
    // says why it stays.
    auto canGo = [&] { return entry->CanEdit() || !Ask<CttLoeschfrage>(*entry, {{}, entry}).Hindernis.empty(); };
    if (!entry || !canGo() || !CommitForm() || !(entry = GetSelectedEntry())) return;
    auto* drag = new QDrag(this);
    drag->setMimeData(CreateDragData(*entry).release());
    drag->setPixmap(viewport()->grab(visualRect(currentIndex())));
    drag->exec(Qt::CopyAction | Qt::MoveAction, Qt::MoveAction);
}

void CProjectTree::SetDropTarget(const QModelIndex& index) {
    m_dropTarget = index;
    viewport()->update();
}

void CProjectTree::dragEnterEvent(QDragEnterEvent* event) {
    // Data from another program are read once, and not at every move.
    if (!GetDraggedEntry(*event->mimeData())) m_foreignData = FromMimeData(*event->mimeData());
    event->accept();
}

void CProjectTree::dragMoveEvent(QDragMoveEvent* event) {
    // The base class scrolls near the edges.
    QTreeView::dragMoveEvent(event);
    const QModelIndex index = indexAt(event->position().toPoint());
    CTreeEntry* target = m_model.GetEntry(index);
    const CTreeEntry* dragged = GetDraggedEntry(*event->mimeData());
    const bool taken = target && (dragged ? CanDropEntry(*target, *dragged) : CanPasteData(*target, m_foreignData));
    SetDropTarget(taken ? index : QModelIndex());
    event->setDropAction(IsCopy(*event) || !dragged ? Qt::CopyAction : Qt::MoveAction);
    event->setAccepted(taken);
}

void CProjectTree::dragLeaveEvent(QDragLeaveEvent* event) {
    SetDropTarget({});
    QTreeView::dragLeaveEvent(event);
}

void CProjectTree::dropEvent(QDropEvent* event) {
    QDragLeaveEvent over;
    dragLeaveEvent(&over);
    CTreeEntry* target = m_model.GetEntry(indexAt(event->position().toPoint()));
    CTreeEntry* dragged = GetDraggedEntry(*event->mimeData());
    event->setDropAction(IsCopy(*event) || !dragged ? Qt::CopyAction : Qt::MoveAction);
    event->setAccepted(target && (dragged ? DropEntry(*target, *dragged, IsCopy(*event))
                                          : PasteData(*target, FromMimeData(*event->mimeData())) != nullptr));
}
