#include "controls/TypingGuard.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>

#include "platform/UserInterface.h"

// A letter or a digit means nothing to a button: the user is still typing, even after a longer look at the next
// voucher.
static bool IsTyped(const QKeyEvent& key) {
    const QString text = key.text();
    return !text.isEmpty() && text.front().isPrint() && text.front() != u' ' &&
           !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
}

TypingGuard::TypingGuard() { qApp->installEventFilter(this); }

bool TypingGuard::eventFilter(QObject* receiver, QEvent* event) {
    // ShortcutOverride counts as a key too: otherwise Alt and a letter would press a button.
    const bool key = event->type() == QEvent::KeyPress || event->type() == QEvent::ShortcutOverride;
    if (!key && event->type() != QEvent::Show) return false;
    auto* widget = qobject_cast<QWidget*>(receiver);
    if (!widget) return false;
    const bool opens = !key && widget->isWindow() && widget->isModal() && Unasked::IsNow();
    if (opens) m_unasked = widget;
    const bool typed = key && qobject_cast<QAbstractButton*>(widget) && IsTyped(*static_cast<QKeyEvent*>(event));
    const bool stray = key && widget->window() == m_unasked && (typed || !m_rested.hasExpired());
    if (opens || stray) m_rested.setRemainingTime(Rest);
    if (stray) event->accept();
    return stray;
}
