#include "controls/ReferencePicker.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QCompleter>
#include <QKeyEvent>
#include <QWindow>

#include "controls/QtText.h"
#include "tree/CTreeDocument.h"
#include "tree/Session.h"

namespace {

class PickerEdit : public CNotifyChangeEdit {
public:
    explicit PickerEdit(ReferencePicker::Completion completion) : m_completion(std::move(completion)) {}

protected:
    CString Tidied(const CString& text) const override { return m_completion ? m_completion(text) : text; }

private:
    ReferencePicker::Completion m_completion;
};

std::vector<CString> GetNames(const EntryType& kind) {
    const CTreeEntry* entry = g_Session.SelectedEntry.get();
    const CTreeDocument* document = entry ? entry->GetDocument() : g_Session.ActiveDocument;
    return document ? document->GetNames(kind) : std::vector<CString>();
}

// The offered names come up unasked, so the click that closes them is meant for what it hits, such as OK.
bool PassOnClick(QWidget& list, const QMouseEvent& click, const QWidget& window) {
    const QPoint place = click.globalPosition().toPoint();
    if (list.geometry().contains(place) || !window.geometry().contains(place)) return false;
    list.hide();
    // At once: the release may be waiting already.
    QMouseEvent press(click.type(), window.mapFromGlobal(place), place, click.button(), click.buttons(),
                      click.modifiers());
    QApplication::sendEvent(window.windowHandle(), &press);
    return true;
}

}  // namespace

ReferencePicker::ReferencePicker(const EntryType& kind, QWidget* parent)
    : ReferencePicker([&kind] { return GetNames(kind); }, {}, parent) {}

ReferencePicker::ReferencePicker(Choices choices, Completion completion, QWidget* parent)
    : QComboBox(parent), m_choices(std::move(choices)) {
    setEditable(true);
    setLineEdit(new PickerEdit(std::move(completion)));
    setInsertPolicy(NoInsert);
    setMaxVisibleItems(16);
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(12);
    // Never completes in the field itself: "1" may be all that is meant.
    completer()->setCompletionMode(QCompleter::PopupCompletion);
    completer()->setFilterMode(Qt::MatchContains);
    completer()->setMaxVisibleItems(16);
    connect(this, &QComboBox::textActivated, this, [this] { GetEdit().NotifyChange(); });
}

void ReferencePicker::PickByPosition(std::function<int()> meant) {
    m_meant = std::move(meant);
    // Leaving the edit would pick the first choice that has its text.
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

void ReferencePicker::showPopup() {
    Refill();
    view()->installEventFilter(this);
    QComboBox::showPopup();
    // Else its first name would count as reached without being marked, and an arrow would skip it.
    if (currentIndex() < 0) view()->selectionModel()->clear();
}

void ReferencePicker::LeaveList(QKeyEvent* key) {
    const QModelIndexList marked = view()->selectionModel()->selectedIndexes();
    hidePopup();
    if (!marked.empty()) {
        setCurrentIndex(marked.front().row());
        Q_EMIT textActivated(currentText());
    }
    QApplication::sendEvent(this, key);
}

void ReferencePicker::focusInEvent(QFocusEvent* event) {
    Refill();
    completer()->popup()->installEventFilter(this);
    QComboBox::focusInEvent(event);
}

bool ReferencePicker::eventFilter(QObject* receiver, QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress && receiver == completer()->popup())
        return PassOnClick(*completer()->popup(), *static_cast<QMouseEvent*>(event), *window());
    if (event->type() != QEvent::KeyPress) return QComboBox::eventFilter(receiver, event);
    auto* key = static_cast<QKeyEvent*>(event);
    if (receiver != completer()->popup()) {
        const bool leaves = receiver == view() && (key->key() == Qt::Key_Tab || key->key() == Qt::Key_Backtab);
        if (leaves) LeaveList(key);
        return leaves;
    }
    // The offered names take all keys for the field alone; those of commands are meant for the form and the program.
    const bool command = (key->key() >= Qt::Key_F1 && key->key() <= Qt::Key_F35) ||
                         key->modifiers() == Qt::ControlModifier ||
                         (key->key() == Qt::Key_Plus && key->modifiers() == Qt::KeypadModifier);
    // So is Return, as long as none of them is marked: it presses a dialog's OK.
    const bool confirms = (key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter) &&
                          !completer()->popup()->selectionModel()->hasSelection();
    if (!command && !confirms) return false;
    completer()->popup()->hide();
    QApplication::sendEvent(confirms ? static_cast<QWidget*>(this) : lineEdit(), event);
    return true;
}

void ReferencePicker::keyPressEvent(QKeyEvent* event) {
    // An arrow opens the list; it must not walk through accounts that are written at once.
    if (event->key() == Qt::Key_Up || event->key() == Qt::Key_Down) return showPopup();
    if (event->key() == Qt::Key_PageUp || event->key() == Qt::Key_PageDown) return event->ignore();
    QComboBox::keyPressEvent(event);
}

// Nor must the wheel, even while the caret is here.
void ReferencePicker::wheelEvent(QWheelEvent* event) { event->ignore(); }
