#include "controls/ReferencePicker.h"

#include <QApplication>
#include <QKeyEvent>
#include <QListView>
#include <QScreen>
#include <QStringListModel>

#include "controls/CTreeFormView.h"
#include "controls/QtText.h"
#include "tree/CTreeDocument.h"
#include "tree/Session.h"

namespace {

class PickerEdit : public CFigureEdit {
public:
    explicit PickerEdit(ReferencePicker::Completion completion) : m_completion(std::move(completion)) {}

protected:
    CString Tidied(const CString& text) const override { return m_completion ? m_completion(text) : text; }

private:
    ReferencePicker::Completion m_completion;
};

std::vector<CString> GetNames(const EntryType& kind, const QWidget& picker) {
    // When the user comes back from another project, the field gets the focus while that project is still the active
    // one.
    const QWidget* above = &picker;
    while (above && !qobject_cast<const CTreeFormView*>(above)) above = above->parentWidget();
    const CTreeEntry* entry =
        above ? static_cast<const CTreeFormView*>(above)->GetEntry() : g_Session.SelectedEntry.get();
    const CTreeDocument* document = entry ? entry->GetDocument() : g_Session.ActiveDocument;
    return document ? document->GetNames(kind) : std::vector<CString>();
}

// Whether the key is for the form or the program, not for the field or its list.
bool IsForOthers(const QKeyEvent& key) {
    return key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab ||
           (key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F35) || (key.modifiers() & Qt::ControlModifier) ||
           (key.key() == Qt::Key_Plus && key.modifiers() == Qt::KeypadModifier);
}

}  // namespace

ReferencePicker::ReferencePicker(const EntryType& kind, QWidget* parent)
    : ReferencePicker([&kind, this] { return GetNames(kind, *this); }, {}, parent) {}

ReferencePicker::ReferencePicker(Choices choices, Completion completion, QWidget* parent)
    : QComboBox(parent),
      m_choices(std::move(choices)),
      m_list(new QListView(this)),
      m_offered(new QStringListModel(this)) {
    setEditable(true);
    setLineEdit(new PickerEdit(std::move(completion)));
    setInsertPolicy(NoInsert);
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(12);
    setCompleter(nullptr);
    connect(lineEdit(), &QLineEdit::textEdited, this, [this](const QString& text) {
        if (text.isEmpty() || !Offer(text)) CloseList();
    });
    connect(this, &QComboBox::textActivated, this, [this] { GetEdit().NotifyChange(); });

    // The list must not take the keyboard focus: the desktop takes its time to give it back, and the next keys would go
    // astray.
    m_list->setWindowFlags(Qt::ToolTip);
    m_list->setAttribute(Qt::WA_ShowWithoutActivating);
    m_list->setFocusPolicy(Qt::NoFocus);
    m_list->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_list->setUniformItemSizes(true);
    m_list->setModel(m_offered);
    connect(m_list, &QListView::clicked, this, [this](const QModelIndex& index) {
        Mark(index.row());
        hidePopup();
    });
}

void ReferencePicker::PickByPosition(std::function<int()> meant) {
    m_meant = std::move(meant);
    // When the edit is left, QComboBox would pick the first choice that has its text.
    disconnect(lineEdit(), &QLineEdit::editingFinished, this, nullptr);
}

void ReferencePicker::Refill() {
    QStringList names;
    if (m_choices)
        for (const CString& name : m_choices()) names << ToQt(name.Trimmed());
    if (!m_meant) names.removeDuplicates();
    bool same = names.size() == count();
    for (int i = 0; same && i < count(); ++i) same = itemText(i) == names[i];
    QLineEdit& edit = GetEdit();
    const QString text = edit.text();
    // The list opens at the name that is shown, not at the one picked last.
    int shown = m_meant ? m_meant() : static_cast<int>(names.indexOf(text));
    if (shown < 0 || shown >= names.size()) shown = -1;
    if (same && shown == currentIndex()) return;

    const int caret = edit.cursorPosition();
    const bool typed = edit.isModified();
    const QSignalBlocker quiet(this), quietEdit(edit);
    if (!same) {
        clear();
        addItems(names);
    }
    setCurrentIndex(shown);
    edit.setText(text);
    edit.setCursorPosition(caret);
    edit.setModified(typed);
}

bool ReferencePicker::Offer(const QString& part) {
    QStringList names;
    m_places.clear();
    for (int i = 0; i < count(); ++i) {
        if (!itemText(i).contains(part, Qt::CaseInsensitive)) continue;
        names << itemText(i);
        m_places.push_back(i);
    }
    m_typed.reset();
    m_offered->setStringList(names);
    if (names.isEmpty()) return false;

    PlaceList();
    if (!m_list->isVisible()) qApp->installEventFilter(this);
    m_list->show();
    return true;
}

void ReferencePicker::PlaceList() {
    constexpr int MostRows = 16;
    const int rows = std::min(m_offered->rowCount(), MostRows);
    QRect place(mapToGlobal(QPoint(0, height())),
                QSize(width(), rows * m_list->sizeHintForRow(0) + 2 * m_list->frameWidth()));
    if (place.bottom() > screen()->availableGeometry().bottom()) place.moveBottom(mapToGlobal(QPoint()).y() - 1);
    m_list->setGeometry(place);
}

void ReferencePicker::Mark(int row) {
    if (!m_typed) m_typed = lineEdit()->text();
    const QModelIndex index = m_offered->index(std::clamp(row, 0, m_offered->rowCount() - 1));
    m_list->setCurrentIndex(index);
    m_list->scrollTo(index);
    lineEdit()->setText(index.data().toString());
}

void ReferencePicker::showPopup() {
    Refill();
    if (!Offer({})) return;
    // The text is marked, so that typing replaces it by another name.
    lineEdit()->selectAll();
    // The list opens at the name that is shown, and an arrow key goes on from there.
    const QModelIndex shown = m_offered->index(currentIndex());
    m_list->setCurrentIndex(shown);
    m_list->scrollTo(shown, QAbstractItemView::PositionAtCenter);
}

void ReferencePicker::hidePopup() {
    const bool picked = m_list->isVisible() && m_typed;
    CloseList();
    if (!picked) return;
    setCurrentIndex(m_places[m_list->currentIndex().row()]);
    Q_EMIT textActivated(currentText());
}

void ReferencePicker::CloseList() {
    if (!m_list->isVisible()) return;
    qApp->removeEventFilter(this);
    m_list->hide();
}

void ReferencePicker::focusInEvent(QFocusEvent* event) {
    if (!m_list->isVisible()) Refill();
    QComboBox::focusInEvent(event);
}

void ReferencePicker::focusOutEvent(QFocusEvent* event) {
    // The desktop may report late that it had taken the keyboard for a moment.
    if (event->reason() != Qt::ActiveWindowFocusReason) hidePopup();
    QComboBox::focusOutEvent(event);
}

// Filters the events of the whole program while the list is open.
bool ReferencePicker::eventFilter(QObject* receiver, QEvent* event) {
    auto* widget = qobject_cast<QWidget*>(receiver);
    const bool elsewhere = widget && !m_list->isAncestorOf(widget) && !isAncestorOf(widget) && widget != this;
    switch (event->type()) {
        case QEvent::KeyPress:
            if (IsForOthers(*static_cast<QKeyEvent*>(event))) hidePopup();
            break;
        case QEvent::MouseButtonPress:
        case QEvent::Wheel:
            if (elsewhere) hidePopup();
            break;
        case QEvent::Move:
        case QEvent::Resize:
            if (widget && widget->isAncestorOf(this)) PlaceList();
            break;
        case QEvent::Hide:
            if (widget && widget->isAncestorOf(this)) hidePopup();
            break;
        // A question lies over the form, and the list would lie over the question.
        case QEvent::WindowBlocked:
            if (widget && widget->isAncestorOf(this)) CloseList();
            break;
        // The user has gone to another window of the program.
        case QEvent::WindowDeactivate:
            if (widget == window() && QApplication::activeWindow()) hidePopup();
            break;
        case QEvent::ApplicationStateChange:
            if (QGuiApplication::applicationState() != Qt::ApplicationActive) hidePopup();
            break;
        default:
            break;
    }
    return false;
}

bool ReferencePicker::TakeListKey(const QKeyEvent& key) {
    const int row = m_list->currentIndex().row(), last = m_offered->rowCount() - 1;
    constexpr int Page = 10;
    switch (key.key()) {
        case Qt::Key_Down:
            Mark(row + 1);
            return true;
        case Qt::Key_Up:
            Mark(row < 0 ? last : row - 1);
            return true;
        case Qt::Key_PageDown:
            Mark(row + Page);
            return true;
        case Qt::Key_PageUp:
            Mark(row - Page);
            return true;
        case Qt::Key_Escape:
            if (m_typed) lineEdit()->setText(*m_typed);
            CloseList();
            return true;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            // Without a name to pick, Return presses a dialog's OK.
            hidePopup();
            return row >= 0;
        default:
            return false;
    }
}

void ReferencePicker::keyPressEvent(QKeyEvent* event) {
    if (m_list->isVisible() && TakeListKey(*event)) return event->accept();
    // An arrow key opens the list. It must not step through accounts, which would be written at once.
    if (event->key() == Qt::Key_Up || event->key() == Qt::Key_Down) {
        // Behind a typed text, the list opens as if it had been open since the typing.
        const bool typed = lineEdit()->isModified() && !lineEdit()->text().isEmpty() &&
                           findText(lineEdit()->text(), Qt::MatchExactly) < 0;
        return typed && Offer(lineEdit()->text()) ? Mark(0) : showPopup();
    }
    if (event->key() == Qt::Key_PageUp || event->key() == Qt::Key_PageDown) return event->ignore();
    QComboBox::keyPressEvent(event);
}

void ReferencePicker::mousePressEvent(QMouseEvent* event) {
    // A click that does not reach the edit is on the arrow beside it.
    if (event->button() == Qt::LeftButton) m_list->isVisible() ? hidePopup() : showPopup();
}

// The wheel must not step through accounts either, even while the picker has the caret.
void ReferencePicker::wheelEvent(QWheelEvent* event) { event->ignore(); }
