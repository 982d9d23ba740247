#include "controls/CTreeEntryListctrl.h"

#include <QAbstractTableModel>
#include <QCollator>
#include <QCollatorSortKey>
#include <QHeaderView>
#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <cmath>
#include <map>
#include <numeric>
#include <unordered_set>
#include <variant>

#include "controls/Icons.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/Try.h"
#include "tree/CTreeDocument.h"
#include "tree/EntryType.h"
#include "util/Guards.h"

// Figures stand digit below digit, whatever the desktop's font is.
static QFont WithEqualDigits(QFont font) {
    font.setKerning(false);
    const QFontMetricsF metrics(font);
    if (metrics.horizontalAdvance(u'1') != metrics.horizontalAdvance(u'0'))
        font.setFamily(QStringLiteral("DejaVu Sans"));
    return font;
}

// How many of its first letters `name` shares with another one of `names`, which are sorted.
static qsizetype FindDifference(const std::vector<QString>& names, const QString& name) {
    const auto [before, after] = std::ranges::equal_range(names, name);
    const auto countShared = [&](const QString& other) {
        return std::ranges::mismatch(name, other).in1 - name.begin();
    };
    return std::max(before == names.begin() ? 0 : countShared(before[-1]),
                    after == names.end() ? 0 : countShared(*after));
}

// Cuts the name in the middle. If that would cut off the word at `difference`, the first letters and that word stay.
static QString Shorten(const QString& name, qsizetype difference, const QFontMetrics& metrics, int width) {
    constexpr int Beginning = 4, LongestWord = 8;
    const QString cut = metrics.elidedText(name, Qt::ElideMiddle, width);
    const qsizetype head = cut.indexOf(u'…'), tail = cut.size() - head - 1;
    if (cut == name || difference < head || difference >= name.size() - tail) return cut;
    qsizetype word = difference;
    while (word > 0 && difference - word < LongestWord && name[word - 1].isLetterOrNumber()) --word;
    return metrics.elidedText(name.left(Beginning) + u'…' + name.mid(word), Qt::ElideRight, width);
}

class CTreeEntryListctrl::Model : public QAbstractTableModel {
public:
    Model(CTreeEntryListctrl& list, std::vector<Column> columns)
        : QAbstractTableModel(&list), m_list(list), m_columns(std::move(columns)) {}

    std::vector<Row> Rows;

    // The cell's text, cut to this width.
    QString GetShortText(const QModelIndex& cell, const QFontMetrics& metrics, int width) const {
        const QString text = cell.data().toString();
        return Shorten(text, FindDifference(m_names, text), metrics, width);
    }
    const Column& GetColumn(int column) const { return m_columns[column]; }
    int rowCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : static_cast<int>(Rows.size());
    }
    int columnCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : static_cast<int>(m_columns.size());
    }
    QVariant headerData(int section, Qt::Orientation, int role) const override {
        if (role == Qt::DisplayRole) return ToQt(m_columns[section].Title);
        return role == Qt::TextAlignmentRole ? GetAlignment(section) : QVariant();
    }
    QVariant data(const QModelIndex& index, int role) const override {
        // Ctrl+C asks for the current row even when there is none.
        if (!index.isValid()) return {};
        switch (role) {
            case Qt::DisplayRole:
                return ToQt(m_list.GetText(index.row(), index.column()));
            case Qt::ToolTipRole: {
                if (m_list.sizeHintForIndex(index).width() <= m_list.columnWidth(index.column())) return {};
                // Qt takes a tip that looks like markup for markup, and would break even a short text into many lines.
                const QString text = index.data().toString();
                return QStringLiteral("<p style='white-space:%1'>%2</p>")
                    .arg(QLatin1String(text.size() > 100 ? "normal" : "pre"), text.toHtmlEscaped());
            }
            case Qt::DecorationRole: {
                const CTreeEntry* entry = Rows[index.row()].Entry.get();
                if (!entry || !m_columns[index.column()].HasPicture) return {};
                return GetEntryIcon(entry->GetType().Name, entry->GetImage());
            }
            case Qt::TextAlignmentRole:
                return GetAlignment(index.column());
            case Qt::FontRole: {
                const Row& row = Rows[index.row()];
                const bool isNumber = m_columns[index.column()].IsNumber, isBold = row.IsSum || row.IsHeading;
                if (!isNumber && !isBold) return {};
                QFont font = isNumber ? m_figures : m_list.font();
                font.setBold(isBold);
                return font;
            }
            default:
                return {};
        }
    }

    // False when the rows stand for the same entries as before, and the list has kept its mark.
    bool Reset(std::vector<Row> rows, int column, Qt::SortOrder order) {
        if (column >= 0 && !KeepOrder(rows)) Sort(rows, column, order);
        m_names.clear();
        for (size_t i = 0; i < m_columns.size(); ++i)
            if (m_columns[i].IsDistinct)
                for (const Row& row : rows) m_names.push_back(ToQt(row.Cells[i].Text));
        std::ranges::sort(m_names);
        // A reset between the two clicks of a double click would swallow the double click.
        if (!rows.empty() && std::ranges::equal(rows, Rows, {}, &Row::Entry, &Row::Entry)) {
            Rows = std::move(rows);
            Q_EMIT dataChanged(index(0, 0), index(rowCount() - 1, columnCount() - 1));
            return false;
        }
        beginResetModel();
        Rows = std::move(rows);
        endResetModel();
        return true;
    }
    void Remove(const std::function<bool(const Row&)>& which) {
        for (int last = rowCount() - 1; last >= 0; --last) {
            if (!which(Rows[last])) continue;
            int first = last;
            while (first > 0 && which(Rows[first - 1])) --first;
            beginRemoveRows({}, first, last);
            Rows.erase(Rows.begin() + first, Rows.begin() + last + 1);
            endRemoveRows();
            last = first;
        }
    }

    void sort(int column, Qt::SortOrder order) override {
        if (column < 0 || Rows.empty()) return;
        Q_EMIT layoutAboutToBeChanged();
        const std::vector<int> newPlace = Sort(Rows, column, order);
        for (const QModelIndex& old : persistentIndexList())
            changePersistentIndex(old, index(newPlace[old.row()], old.column()));
        Q_EMIT layoutChanged();
    }

private:
    QVariant GetAlignment(int column) const {
        return QVariant(Qt::AlignVCenter | (m_columns[column].IsNumber ? Qt::AlignRight : Qt::AlignLeft));
    }

    // While the list has the keyboard focus, a command must not move the row that it changes: the arrow keys go on from
    // there. False when there are new rows.
    bool KeepOrder(std::vector<Row>& rows) const {
        if (!m_list.hasFocus() || !m_list.currentIndex().isValid()) return false;
        std::map<std::pair<CTreeEntry*, int>, int> places;
        const auto getKey = [](const Row& row) { return std::pair(row.Entry.get(), row.Item); };
        for (const Row& row : Rows) places.emplace(getKey(row), std::ssize(places));
        const auto isOld = [&](const Row& row) { return row.IsSum || (row.Entry && places.contains(getKey(row))); };
        if (!std::ranges::all_of(rows, isOld)) return false;
        std::ranges::stable_sort(rows, {}, [&](const Row& row) { return row.IsSum ? -1 : places[getKey(row)]; });
        return true;
    }

    // Returns the new place of each row.
    std::vector<int> Sort(std::vector<Row>& rows, int column, Qt::SortOrder order) const {
        // In the "C" locale the collator would compare bytes, and put 1000 before 900.
        QCollator collator(QLocale().language() == QLocale::C ? QLocale(QLocale::English) : QLocale());
        collator.setCaseSensitivity(Qt::CaseInsensitive);
        collator.setNumericMode(true);
        // Rows with equal keys go by their items, so that a running balance reads in the direction of the dates.
        std::vector<std::pair<std::variant<QCollatorSortKey, double>, int>> keys;
        for (const Row& row : rows) {
            if (const Cell cell = m_list.GetCell(row, column); cell.Key)
                keys.emplace_back(*cell.Key, row.Item);
            else
                keys.emplace_back(collator.sortKey(ToQt(cell.Text)), row.Item);
        }
        std::vector<int> places(rows.size()), newPlace(rows.size());
        std::iota(places.begin(), places.end(), 0);
        const auto others = std::ranges::stable_partition(places, [&](int place) { return rows[place].IsSum; });
        std::ranges::stable_sort(
            others, [&](int a, int b) { return order == Qt::DescendingOrder ? keys[b] < keys[a] : keys[a] < keys[b]; });

        std::vector<Row> sorted;
        sorted.reserve(rows.size());
        for (const int place : places) {
            newPlace[place] = static_cast<int>(sorted.size());
            sorted.push_back(std::move(rows[place]));
        }
        rows = std::move(sorted);
        return newPlace;
    }

    CTreeEntryListctrl& m_list;
    std::vector<Column> m_columns;
    std::vector<QString> m_names;  // the texts of the distinct column, sorted
    const QFont m_figures = WithEqualDigits(m_list.font());
};

// Keeps a cell clear of its neighbours. The row has painted the background.
class CTreeEntryListctrl::Delegate : public QStyledItemDelegate {
public:
    explicit Delegate(Model& model) : QStyledItemDelegate(&model), m_model(model) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        QStyleOptionViewItem inner = option;
        inner.rect -= GetMargins(index);
        QStyledItemDelegate::paint(painter, inner, index);
    }
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        return QStyledItemDelegate::sizeHint(option, index).grownBy(GetMargins(index));
    }

protected:
    // A minor column is cut on the left, since the beginning of a key is the same in all rows.
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
        QStyledItemDelegate::initStyleOption(option, index);
        const Column& column = m_model.GetColumn(index.column());
        if (column.IsMinor) option->textElideMode = Qt::ElideLeft;
        // The cell has no place while it is only measured.
        if (!column.IsDistinct || !option->rect.isValid()) return;
        const int margin = option->widget->style()->pixelMetric(QStyle::PM_FocusFrameHMargin, option) + 1;
        option->text = m_model.GetShortText(index, option->fontMetrics, option->rect.width() - 2 * margin);
    }

private:
    QMargins GetMargins(const QModelIndex& index) const {
        constexpr int Indent = 14;
        const int level = m_model.GetColumn(index.column()).ShowsLevel ? m_model.Rows[index.row()].Level : 0;
        return {Padding + level * Indent, 0, Padding, 0};
    }

    const Model& m_model;
};

void CTreeEntryListctrl::GoTo(CTreeEntry& entry) {
    if (CTreeDocument* document = entry.GetDocument())
        document->UpdateAllViews({.What = Hint::Mark, .Entry = &entry, .GoTo = true});
}

CTreeEntryListctrl::CTreeEntryListctrl(std::vector<Column> columns, QWidget* parent)
    : QTreeView(parent), OnChosen(GoTo), m_widths(columns.size()) {
    // The last column takes what is left of the width; a number would stand far from its neighbours there.
    header()->setStretchLastSection(!columns.back().IsNumber && !columns.back().IsWhole);
    m_model = new Model(*this, std::move(columns));
    setModel(m_model);
    setItemDelegate(new Delegate(*m_model));
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    // Room for the titles and one row. A low pane with tabs below it has little more.
    setMinimumHeight(48);
    setSortingEnabled(true);
    header()->setSortIndicator(-1, Qt::AscendingOrder);
    header()->setResizeContentsPrecision(100);

    connect(this, &QTreeView::doubleClicked, this, [this] { Choose(OnChosen); });
    connect(header(), &QHeaderView::sectionResized, this, [this](int column) {
        if (!m_fitting && column < CountFixedColumns()) m_widths[column].IsTheUsers = true;
    });
    // Qt measures only the rows around those in sight, and no amount may be cut off after scrolling.
    const auto fitNumbers = [this] { FitColumns(true); };
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, fitNumbers, Qt::QueuedConnection);
    connect(m_model, &Model::layoutChanged, this, fitNumbers, Qt::QueuedConnection);
    // Many entries may be deleted at once: each with a notice of its own, or in a bulk change with one notice for all.
    m_removeGone.setSingleShot(true);
    connect(&m_removeGone, &QTimer::timeout, this, [this] {
        const auto isGone = [](const Row& row) { return row.Entry.IsGone(); };
        // Removing rows one by one would move all the rows behind each of them.
        if (std::ranges::count_if(GetRows(), isGone) <= 100) return RemoveRows(isGone);
        std::vector<Row> rows = GetRows();
        std::erase_if(rows, isGone);
        SetRows(std::move(rows));
    });
    m_entryDeleted = g_EntryDeleted.Subscribe([this](CTreeEntry&) {
        if (!m_removeGone.isActive()) m_removeGone.start(0);
    });
    m_documentChanged = g_DocumentChanged.Subscribe([this](CTreeDocument&) {
        m_removeGone.start(0);
        viewport()->update();
    });
    m_documentClosed = g_DocumentClosed.Subscribe([this](CTreeDocument&) {
        DeleteAllRows();
        for (Width& width : m_widths) width.Wanted = 0;
    });
}

void CTreeEntryListctrl::SetRows(std::vector<Row> rows) {
    const int before = currentIndex().row(), last = FindLastThatStays(rows);
    const bool isMarked = last == before && last == GetMarkedRow();
    const WeakEntry<> entry = last < 0 ? WeakEntry<>() : GetRows()[last].Entry;
    // An entry may have several rows.
    auto rowsAbove = last < 0 ? 0 : std::count_if(GetRows().begin(), GetRows().begin() + last, [&](const Row& row) {
        return row.Entry == entry;
    });
    const int place = verticalScrollBar()->value(), across = horizontalScrollBar()->value();
    {
        const QSignalBlocker quiet(this);
        if (m_model->Reset(std::move(rows), header()->sortIndicatorSection(), header()->sortIndicatorOrder())) {
            int found = -1;
            for (int i = 0; entry && rowsAbove >= 0 && i < m_model->rowCount(); ++i)
                if (GetRows()[i].Entry == entry) found = i, --rowsAbove;
            const QModelIndex index = m_model->index(found, 0);
            isMarked ? setCurrentIndex(index) : selectionModel()->setCurrentIndex(index, QItemSelectionModel::NoUpdate);
        }
    }
    FitColumns();
    verticalScrollBar()->setValue(place);
    horizontalScrollBar()->setValue(across);
}

// The current row, or the nearest above it whose entry is among the new rows. -1: none.
int CTreeEntryListctrl::FindLastThatStays(const std::vector<Row>& rows) const {
    int last = currentIndex().row();
    if (last < 0) return last;
    std::unordered_set<const CTreeEntry*> staying;
    for (const Row& row : rows) staying.insert(row.Entry.get());
    staying.erase(nullptr);  // sums, and rows of deleted entries
    while (last >= 0 && !staying.contains(GetRows()[last].Entry.get())) --last;
    return last;
}

void CTreeEntryListctrl::SetOtherRows(std::vector<Row> rows) {
    selectionModel()->clear();
    verticalScrollBar()->setValue(0);
    SetRows(std::move(rows));
}

void CTreeEntryListctrl::RemoveRows(const std::function<bool(const Row&)>& which) { m_model->Remove(which); }

const std::vector<CTreeEntryListctrl::Row>& CTreeEntryListctrl::GetRows() const { return m_model->Rows; }

Cell CTreeEntryListctrl::GetCell(const Row& shown, int column) const {
    if (column < static_cast<int>(shown.Cells.size())) return shown.Cells[column];
    if (OnItemCell) return OnItemCell(shown.Item, column);
    return OnCell && shown.Entry ? OnCell(*shown.Entry, column) : Cell();
}

int CTreeEntryListctrl::GetMarkedRow() const {
    const QModelIndexList marked = selectionModel()->selectedRows();
    return marked.isEmpty() ? -1 : marked.front().row();
}

CTreeEntry* CTreeEntryListctrl::GetEntry() const {
    const int row = GetMarkedRow();
    return row < 0 ? nullptr : GetRows()[row].Entry.get();
}

QColor CTreeEntryListctrl::GetRowBkColor(int row) const {
    if (GetRows()[row].IsSum) return GetColors().Hover;
    if (GetText(row, 0) == "-") return GetColors().LightGreen;
    return row % 2 ? GetColors().OtherRow : GetColors().Row;
}

// Shades and lines run across the whole list, however few its columns are.
void CTreeEntryListctrl::drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                                 const QModelIndex& index) const {
    const int row = index.row();
    const QRect band(0, option.rect.top(), viewport()->width(), option.rect.height());
    const QColor marked = hasFocus() ? GetColors().Selected : GetColors().Pressed;
    const bool isMarked = selectionModel()->isSelected(index);
    painter->fillRect(band, isMarked ? marked : GetRowBkColor(row));
    QStyleOptionViewItem cells = option;
    cells.palette.setColor(QPalette::Highlight, marked);
    QTreeView::drawRow(painter, cells, index);
    // A line parts the sums from the other rows.
    if (row + 1 < m_model->rowCount() && GetRows()[row].IsSum != GetRows()[row + 1].IsSum)
        painter->fillRect(band.left(), band.bottom(), band.width(), 1, GetColors().FadedInk);
    if (hasFocus() && isMarked) {
        painter->setPen(GetColors().Accent);
        painter->drawRect(band.adjusted(0, 0, -1, -1));
    }
}

void CTreeEntryListctrl::paintEvent(QPaintEvent* event) {
    QTreeView::paintEvent(event);
    if (m_model->rowCount() > 0) return;
    QPainter painter(viewport());
    painter.setPen(GetColors().FadedInk);
    painter.drawText(viewport()->rect().adjusted(FormMargin, 0, -FormMargin, 0), Qt::AlignCenter | Qt::TextWordWrap,
                     ToQt(WhenEmpty));
}

void CTreeEntryListctrl::MarkRow(int row) {
    if (m_model->rowCount() == 0) return;
    setCurrentIndex(m_model->index(std::clamp(row, 0, m_model->rowCount() - 1), 0));
    scrollTo(currentIndex());
}

void CTreeEntryListctrl::Choose(const std::function<void(CTreeEntry&)>& take) {
    Try([&] {
        if (CTreeEntry* entry = GetEntry()) take(*entry);
    });
}

void CTreeEntryListctrl::keyPressEvent(QKeyEvent* event) {
    // The marked row was below the current one, and has gone.
    if (event->key() == Qt::Key_Up && currentIndex().isValid() && GetMarkedRow() < 0)
        return MarkRow(currentIndex().row());
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter) return QTreeView::keyPressEvent(event);
    if (event->modifiers() & Qt::ControlModifier)
        Q_EMIT CtrlReturnPressed();
    else
        Choose(OnChosen);
}

// Qt would start at the first row without marking it, and Down would lead past it.
void CTreeEntryListctrl::focusInEvent(QFocusEvent* event) {
    const bool isFresh = !currentIndex().isValid();
    QTreeView::focusInEvent(event);
    if (isFresh) selectionModel()->clearCurrentIndex();
}

// No click takes the mark away: Return and the menu would still act on that row.
QItemSelectionModel::SelectionFlags CTreeEntryListctrl::selectionCommand(const QModelIndex& index,
                                                                         const QEvent* event) const {
    const auto command = QTreeView::selectionCommand(index, event);
    return !index.isValid() || command & QItemSelectionModel::Deselect ? QItemSelectionModel::NoUpdate : command;
}

void CTreeEntryListctrl::currentChanged(const QModelIndex& current, const QModelIndex& previous) {
    QTreeView::currentChanged(current, previous);
    // Qt repaints only the cells, but the mark runs on to the edge of the list.
    viewport()->update();
    Q_EMIT ItemChanged();
}

int CTreeEntryListctrl::CountFixedColumns() const {
    return m_model->columnCount() - (header()->stretchLastSection() ? 1 : 0);
}

void CTreeEntryListctrl::FitColumns(bool numbersOnly) {
    constexpr int Widest = 360;
    for (int i = 0; i < CountFixedColumns(); ++i) {
        const Column& column = m_model->GetColumn(i);
        if (m_widths[i].IsTheUsers || (numbersOnly && !column.IsNumber)) continue;
        if (m_holdsTexts && column.LeastWidth && m_widths[i].Wanted) continue;
        // A title keeps room for the arrow that shows the order. That of a minor column gets it only with the arrow.
        const bool isMarked = !column.IsMinor || i == header()->sortIndicatorSection();
        const int title = header()->sectionSizeHint(i) - (isMarked ? 0 : header()->fontMetrics().height());
        const int needed =
            column.IsMinor ? title : std::max({sizeHintForColumn(i), numbersOnly ? 0 : MeasureLongest(i), title});
        m_widths[i].Wanted = std::max(m_widths[i].Wanted, std::min(needed, Widest));
    }
    ShareWidth();
}

int CTreeEntryListctrl::MeasureLongest(int column) const {
    // Long lists keep no cells, but for their sums.
    if (OnCell || OnItemCell || GetRows().empty()) return 0;
    const int lettersPerLevel = m_model->GetColumn(column).ShowsLevel ? 2 : 0;
    int longest = 0;
    // Bold letters are wider: such rows are compared among themselves.
    for (const bool bold : {false, true}) {
        const auto row = std::ranges::max_element(GetRows(), {}, [&](const Row& row) {
            if ((row.IsSum || row.IsHeading) != bold || column >= std::ssize(row.Cells)) return 0;
            return row.Cells[column].Text.GetLength() + row.Level * lettersPerLevel;
        });
        const QModelIndex index = m_model->index(static_cast<int>(row - GetRows().begin()), column);
        longest = std::max(longest, sizeHintForIndex(index).width());
    }
    return longest;
}

void CTreeEntryListctrl::ShareWidth() {
    const auto isOurs = [&](int i) { return m_widths[i].Wanted && !m_widths[i].IsTheUsers; };
    const auto getSpare = [&](int i) {
        const int least = m_model->GetColumn(i).LeastWidth;
        return isOurs(i) && least ? std::max(m_widths[i].Wanted - least, 0) : 0;
    };
    // Leaves room for the scroll bar even while there is none: it comes and goes with the number of rows.
    const int room = contentsRect().width() - verticalScrollBar()->sizeHint().width();
    int right = 0, lacking = 0, spare = 0;
    for (int i = 0; i < CountFixedColumns(); ++i) {
        right += isOurs(i) ? m_widths[i].Wanted : columnWidth(i);
        spare += getSpare(i);
        if (const Column& column = m_model->GetColumn(i); column.LeastWidth || column.IsNumber || column.IsWhole)
            lacking = right - room;
    }
    const double share = spare ? std::clamp(static_cast<double>(lacking) / spare, 0.0, 1.0) : 0;
    const ScopedValue fitting(m_fitting, true);
    for (int i = 0; i < CountFixedColumns(); ++i)
        if (isOurs(i)) setColumnWidth(i, m_widths[i].Wanted - static_cast<int>(std::ceil(getSpare(i) * share)));
}

void CTreeEntryListctrl::resizeEvent(QResizeEvent* event) {
    QTreeView::resizeEvent(event);
    if (event->size().width() != event->oldSize().width()) ShareWidth();
}
