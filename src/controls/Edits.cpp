#include "controls/Edits.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QFocusEvent>
#include <QRegularExpression>
#include <QScrollBar>
#include <QTextBlock>

#include "controls/Calculator.h"
#include "controls/DataFormats.h"
#include "controls/Exchange.h"
#include "controls/Icons.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "resources/pictures.h"
#include "resources/strings/bookings.h"
#include "resources/strings/forms.h"

// Replaces only what differs from the text to be stored, so that the caret and the undo steps stay. `replace` gets the
// place, the length and the new text. False when nothing differs.
template <class Replace>
static bool ReplaceUnstorable(const QString& shown, const QString& stored, Replace replace) {
    if (shown == stored) return false;
    const auto [from, with] = std::mismatch(shown.begin(), shown.end(), stored.begin(), stored.end());
    const auto [end, withEnd] = std::mismatch(shown.rbegin(), std::make_reverse_iterator(from), stored.rbegin(),
                                              std::make_reverse_iterator(with));
    replace(from - shown.begin(), end.base() - from, QString(with, withEnd.base() - with));
    return true;
}

// A cell copied from a table comes with a line break, which an edit of one line would keep unseen.
static QString InOneLine(const QString& text) {
    static const QRegularExpression lineBreak(QStringLiteral("[\r\n]"));
    return text.split(lineBreak, Qt::SkipEmptyParts).join(u' ');
}

// Whether the focus came by Tab, Shift+Tab or a label's letter.
static bool CameByKey(const QFocusEvent& event) {
    const Qt::FocusReason reason = event.reason();
    return reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason || reason == Qt::ShortcutFocusReason;
}

// Whether the edit loses the focus only for a look into a menu, another window, a voucher or another project. Typing
// goes on in it afterwards.
static bool ComesBack(const QWidget& edit, const QFocusEvent& event) {
    const QWidget* next = QApplication::focusWidget();
    while (next && !next->property(OnlyLookedAt).isValid()) next = next->parentWidget();
    const Qt::FocusReason reason = event.reason();
    return next || reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason ||
           reason == Qt::ActiveWindowFocusReason || !edit.isVisible();
}

CNotifyChangeEdit::CNotifyChangeEdit(QWidget* parent) : QLineEdit(parent) {
    connect(this, &QLineEdit::textEdited, this, &CNotifyChangeEdit::NotifyChange);
}

CString CNotifyChangeEdit::GetText() const { return FromQt(text()); }

void CNotifyChangeEdit::SetText(const CString& text) {
    // Saving in the middle of typing fills the edit anew. The caret stays where it was, also during a look elsewhere.
    const int caret = cursorPosition();
    // A rule may fill an edit that is empty or marked. The new text is marked too, so that typing replaces it.
    const bool isMarked = hasFocus() && selectedText() == this->text();
    m_before = text;
    setText(ToQt(text));
    setCursorPosition(caret);
    if (isMarked) selectAll();
    Doubt(false);
}

void CNotifyChangeEdit::SetTextNotify(const CString& text) {
    if (GetText() == text) return;
    const bool isMarked = hasSelectedText() && selectedText() == this->text();
    // Inserted as if it were typed, so that undoing brings the old text back: the wheel is easily turned by mistake.
    selectAll();
    insert(ToQt(text));
    if (isMarked) selectAll();
}

void CNotifyChangeEdit::NotifyChange() {
    // Each insert() changes the text, which calls this function again: it does the rest then.
    if (ReplaceUnstorable(text(), AsStored(InOneLine(text())), [this](int at, int length, const QString& with) {
            setSelection(at, length);
            insert(with);
        }))
        return;
    setModified(true);
    // A text that a button puts in is complete, and can be judged at once.
    if (m_doubtful || !hasFocus()) Doubt(!GetObjection().empty());
    const CString before = std::exchange(m_before, GetText());
    Q_EMIT NewValue(before, m_before);
}

void CNotifyChangeEdit::Doubt(bool on) {
    if (on == m_doubtful) return;
    m_doubtful = on;
    setToolTip(on ? ToQt(GetObjection()) : QString());
    if (on)
        SetBkColor(*this, GetColors().Note);
    else
        setPalette({}), setAutoFillBackground(false);
}

void CNotifyChangeEdit::Tidy() {
    if (!isModified()) return;
    Doubt(!GetObjection().empty());
    const CString typed = GetText(), tidied = Tidied(typed);
    if (typed == tidied) return;
    setText(ToQt(tidied));
    setModified(true);
    m_before = tidied;
}

void CNotifyChangeEdit::Step(int steps) {
    if (const auto text = Stepped(steps); text && !isReadOnly()) SetTextNotify(*text);
}

// When the window becomes active, QLineEdit takes the mark away if the edit has no focus a moment later, as when a menu
// has opened another window.
bool CNotifyChangeEdit::event(QEvent* event) {
    return event->type() == QEvent::WindowActivate ? QWidget::event(event) : QLineEdit::event(event);
}

void CNotifyChangeEdit::focusOutEvent(QFocusEvent* event) {
    if (!ComesBack(*this, *event)) {
        Tidy();
        return QLineEdit::focusOutEvent(event);
    }
    // During a look elsewhere "77" must not become "77,00", so the text is not tidied. For most other reasons,
    // QLineEdit would take the mark away.
    QFocusEvent look(QEvent::FocusOut, Qt::PopupFocusReason);
    QLineEdit::focusOutEvent(&look);
}

void CNotifyChangeEdit::paste() {
    const QMimeData* copied = QGuiApplication::clipboard()->mimeData();
    if (!copied || !HoldsEntry(*copied)) QLineEdit::paste();
}

void CNotifyChangeEdit::dragEnterEvent(QDragEnterEvent* event) {
    if (HoldsEntry(*event->mimeData())) return event->ignore();
    QLineEdit::dragEnterEvent(event);
}

void CNotifyChangeEdit::keyPressEvent(QKeyEvent* event) {
    const bool up = event->key() == Qt::Key_Up;
    if ((up || event->key() == Qt::Key_Down) && Stepped(0)) return Step(up ? 1 : -1);
    if (event->matches(QKeySequence::Paste) && !isReadOnly()) return paste();
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) Tidy();
    QLineEdit::keyPressEvent(event);
}

void CNotifyChangeEdit::wheelEvent(QWheelEvent* event) {
    // Scrolling through a form must not change what lies under the pointer.
    const int turned = event->angleDelta().y();
    if (!hasFocus() || turned == 0 || !Stepped(0)) return event->ignore();
    Step(turned > 0 ? 1 : -1);
    event->accept();
}

CMemoEdit::CMemoEdit(QWidget* parent) : QPlainTextEdit(parent) {
    setTabChangesFocus(true);
    connect(this, &QPlainTextEdit::textChanged, this, &CMemoEdit::Changed);
}

// A read-only edit of several lines looks locked as the other edits do.
void CMemoEdit::changeEvent(QEvent* event) {
    if (event->type() == QEvent::ReadOnlyChange) {
        viewport()->setBackgroundRole(isReadOnly() ? QPalette::Window : QPalette::Base);
        update();
    }
    QPlainTextEdit::changeEvent(event);
}

// In a read-only text, QPlainTextEdit knows Home and End only without Ctrl.
void CMemoEdit::keyPressEvent(QKeyEvent* event) {
    const bool start = event->matches(QKeySequence::MoveToStartOfDocument);
    if (!isReadOnly() || !(start || event->matches(QKeySequence::MoveToEndOfDocument)))
        return QPlainTextEdit::keyPressEvent(event);
    verticalScrollBar()->triggerAction(start ? QScrollBar::SliderToMinimum : QScrollBar::SliderToMaximum);
}

void CMemoEdit::SelectForTyping() {
    if (isReadOnly()) return;
    if (blockCount() == 1)
        selectAll();
    else
        moveCursor(QTextCursor::End);
}

void CMemoEdit::focusInEvent(QFocusEvent* event) {
    QPlainTextEdit::focusInEvent(event);
    if (CameByKey(*event)) SelectForTyping();
}

// A mark that stays would look as if the edit still had the focus.
void CMemoEdit::focusOutEvent(QFocusEvent* event) {
    if (QTextCursor caret = textCursor(); caret.hasSelection() && !isReadOnly() && !ComesBack(*this, *event)) {
        caret.clearSelection();
        setTextCursor(caret);
    }
    QPlainTextEdit::focusOutEvent(event);
}

bool CMemoEdit::canInsertFromMimeData(const QMimeData* source) const {
    return !HoldsEntry(*source) && QPlainTextEdit::canInsertFromMimeData(source);
}

// QPlainTextEdit can't take data without any format, which an empty clipboard has.
void CMemoEdit::insertFromMimeData(const QMimeData* source) {
    if (source->hasText() && !HoldsEntry(*source)) QPlainTextEdit::insertFromMimeData(source);
}

// Unlike toPlainText, this keeps hard blanks.
static QString Shown(const QPlainTextEdit& edit) {
    return edit.document()->toRawText().replace(QChar::ParagraphSeparator, u'\n').replace(QChar::LineSeparator, u'\n');
}

CString CMemoEdit::GetText() const { return FromQt(Shown(*this)); }

void CMemoEdit::SetText(const CString& text) {
    const QSignalBlocker filling(this);
    m_before = text;
    setPlainText(ToQt(text));
}

void CMemoEdit::SetTextNotify(const CString& text) {
    if (GetText() == text) return;
    setPlainText(ToQt(text));
}

void CMemoEdit::Changed() {
    const QString shown = Shown(*this);
    if (ReplaceUnstorable(shown, AsStored(shown), [this](int at, int length, const QString& with) {
            QTextCursor place(document());
            place.joinPreviousEditBlock();
            place.setPosition(at);
            place.setPosition(at + length, QTextCursor::KeepAnchor);
            place.insertText(with);
            place.endEditBlock();
        }))
        return;
    // Qt also reports a change when only a format has changed.
    CString now = GetText();
    if (now == m_before) return;
    const CString before = std::exchange(m_before, std::move(now));
    Q_EMIT NewValue(before, m_before);
}

// The text is marked before the edit's menu can open, so that "Paste" replaces it. After a look elsewhere, a text that
// the user had begun to type is not marked, unless a click leads back.
void CFigureEdit::focusInEvent(QFocusEvent* event) {
    CNotifyChangeEdit::focusInEvent(event);
    if (event->reason() == Qt::MouseFocusReason) m_isFirstClick = true;
    if (m_isFirstClick) selectAll();
}

void CFigureEdit::focusOutEvent(QFocusEvent* event) {
    if (!ComesBack(*this, *event)) m_isFirstClick = true;
    CNotifyChangeEdit::focusOutEvent(event);
}

// Once something is typed, the next click sets the caret to correct it.
void CFigureEdit::keyPressEvent(QKeyEvent* event) {
    CNotifyChangeEdit::keyPressEvent(event);
    if (!hasSelectedText()) m_isFirstClick = text().isEmpty();
}

void CFigureEdit::mouseReleaseEvent(QMouseEvent* event) {
    // Every click marks "0,00": there is nothing to correct in it.
    static const QRegularExpression nothing(QStringLiteral("^[0.,]*$"));
    const bool isFirst = std::exchange(m_isFirstClick, false) || text().contains(nothing);
    // The pasted text replaces the old one. QLineEdit would put it between the digits.
    if (isFirst && event->button() == Qt::MiddleButton && !isReadOnly() &&
        !QGuiApplication::clipboard()->text(QClipboard::Selection).isEmpty())
        clear();
    CNotifyChangeEdit::mouseReleaseEvent(event);
    // A drag marks a part of the text. A single marked digit only means that the hand shook.
    if (isFirst && selectedText().size() <= 1) selectAll();
}

// A double click marks the whole text. QLineEdit would mark only what stands before the point.
void CFigureEdit::mouseDoubleClickEvent(QMouseEvent* event) {
    CNotifyChangeEdit::mouseDoubleClickEvent(event);
    deselect();
    m_isFirstClick = true;
}

CNumEdit::CNumEdit(QWidget* parent, int decimals) : CFigureEdit(parent), m_decimals(decimals) {
    setAlignment(Qt::AlignRight | Qt::AlignVCenter);
}

std::optional<double> CNumEdit::Read(const CString& text) const {
    if (m_decimals == 0) return ReadInteger(text);
    return ReadDouble(text);
}

CString CNumEdit::GetObjection() const {
    return GetNumber() ? CString() : LoadStr(m_decimals == 0 ? Str::WholeNumberWanted : Str::InvalidNumber);
}

// A text that is no number stays, to be refused and corrected.
CString CNumEdit::Tidied(const CString& text) const {
    const auto number = Read(text);
    return number ? ShowDouble(*number, m_decimals) : text;
}

CEditMitRechner::CEditMitRechner(QWidget* parent) : CNumEdit(parent) {
    QAction* button = addAction(GetIcon(Img::Calculator), QLineEdit::TrailingPosition);
    connect(button, &QAction::triggered, this, [this] {
        if (!isReadOnly()) new Calculator(*this);
    });
}

std::optional<double> CEditMitRechner::Read(const CString& text) const { return ReadAmount(text); }

CFormelEdit::CFormelEdit(QWidget* parent) : CNotifyChangeEdit(parent), m_result(new QLabel(this)) {
    m_result->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_result->setTextFormat(Qt::PlainText);
    m_result->setContentsMargins(FormSpacing, 0, FormSpacing, 0);
}

void CFormelEdit::ShowResult(const CString& result) {
    m_result->setText(ToQt(result));
    m_result->setVisible(!result.empty());
    setTextMargins(0, 0, result.empty() ? 0 : m_result->sizeHint().width(), 0);
    PlaceResult();
}

void CFormelEdit::PlaceResult() {
    const int width = m_result->sizeHint().width();
    m_result->setGeometry(this->width() - width, 0, width, height());
}

void CFormelEdit::resizeEvent(QResizeEvent* event) {
    CNotifyChangeEdit::resizeEvent(event);
    PlaceResult();
}

CString CDateEdit::GetObjection() const {
    return GetText().Trimmed() == NoDate || ReadDate(GetText()).IsValid() ? CString()
                                                                          : LoadStr(Str::EnteredDateInvalid);
}

CString CDateEdit::Tidied(const CString& text) const {
    const COleDateTime date = ReadDate(text);
    return date.IsValid() ? ShowDate(date) : text;
}

// Counts from today when there is no date yet.
static COleDateTime Moved(COleDateTime date, int days) { return (date.IsValid() ? date : GetCurrentTime()) + days; }

std::optional<CString> CDateEdit::Stepped(int days) const { return ShowDate(Moved(ReadDate(GetText()), days)); }

CString CDateTimeEdit::GetObjection() const {
    const CString text = GetText();
    return text.Trimmed().empty() || ReadDateTime(text).IsValid() ? CString() : LoadStr(Str::EnteredDateInvalid);
}

CString CDateTimeEdit::Tidied(const CString& text) const {
    const COleDateTime date = ReadDateTime(text);
    return date.IsValid() ? ShowDateTime(date) : text;
}

std::optional<CString> CDateTimeEdit::Stepped(int days) const {
    return ShowDateTime(Moved(ReadDateTime(GetText()), days));
}

CDirectorySelection::CDirectorySelection(CNotifyChangeEdit* edit, QWidget* parent) : QToolButton(parent) {
    setText(QStringLiteral("…"));
    connect(this, &QToolButton::clicked, edit, [edit] {
        if (const auto folder = UserInterface::Current().ChooseFolder({}, edit->GetText()))
            edit->SetTextNotify(*folder);
    });
}
