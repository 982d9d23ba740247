#include "controls/ReferencePicker.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QCompleter>
#include <QKeyEvent>

#include "controls/QtText.h"
#include "tree/CTreeDocument.h"
#include "tree/Session.h"

static std::vector<CString> GetNames(const EntryType& kind) {
    const CTreeEntry* entry = g_Session.SelectedEntry.get();
    const CTreeDocument* document = entry ? entry->GetDocument() : g_Session.ActiveDocument;
    return document ? document->GetNames(kind) : std::vector<CString>();
}

ReferencePicker::ReferencePicker(const EntryType& kind, QWidget* parent)
    : ReferencePicker([&kind] { return GetNames(kind); }, parent) {}

ReferencePicker::ReferencePicker(Choices choices, QWidget* parent) : QComboBox(parent), m_choices(std::move(choices)) {
    setEditable(true);
    setLineEdit(new CNotifyChangeEdit);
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

void ReferencePicker::Refill() {
    QStringList names;
    for (const CString& name : m_choices()) names << ToQt(name.Trimmed());
    names.removeDuplicates();
    bool same = names.size() == count();
    for (int i = 0; same && i < count(); ++i) same = itemText(i) == names[i];
    if (same) return;

    QLineEdit& edit = GetEdit();
    const QString text = edit.text();
    const int caret = edit.cursorPosition();
    const bool entered = edit.isModified();
    const QSignalBlocker quiet(this), quietEdit(edit);
    clear();
    addItems(names);
    setCurrentIndex(findText(text, Qt::MatchFixedString | Qt::MatchCaseSensitive));
    edit.setText(text);
    edit.setCursorPosition(caret);
    edit.setModified(entered);
}

void ReferencePicker::showPopup() {
    Refill();
    QComboBox::showPopup();
}

void ReferencePicker::focusInEvent(QFocusEvent* event) {
    Refill();
    completer()->popup()->installEventFilter(this);
    QComboBox::focusInEvent(event);
}

// The offered names take all keys for the field alone; those of commands are meant for the form and the program.
bool ReferencePicker::eventFilter(QObject* receiver, QEvent* event) {
    if (event->type() != QEvent::KeyPress || receiver != completer()->popup())
        return QComboBox::eventFilter(receiver, event);
    const auto* key = static_cast<QKeyEvent*>(event);
    const bool command = (key->key() >= Qt::Key_F1 && key->key() <= Qt::Key_F35) ||
                         key->modifiers() == Qt::ControlModifier ||
                         (key->key() == Qt::Key_Plus && key->modifiers() == Qt::KeypadModifier);
    if (!command) return false;
    completer()->popup()->hide();
    QApplication::sendEvent(lineEdit(), event);
    return true;
}

void ReferencePicker::keyPressEvent(QKeyEvent* event) {
    // An arrow opens the list; it must not walk through accounts that are written at once.
    if (event->key() == Qt::Key_Up || event->key() == Qt::Key_Down) return showPopup();
    QComboBox::keyPressEvent(event);
}
