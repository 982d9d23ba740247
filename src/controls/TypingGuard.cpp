#include "controls/TypingGuard.h"

#include <QApplication>

#include "platform/UserInterface.h"

TypingGuard::TypingGuard() { qApp->installEventFilter(this); }

bool TypingGuard::eventFilter(QObject* receiver, QEvent* event) {
    // Else Alt and a letter would press a button.
    const bool key = event->type() == QEvent::KeyPress || event->type() == QEvent::ShortcutOverride;
    if (!key && event->type() != QEvent::Show) return false;
    auto* widget = qobject_cast<QWidget*>(receiver);
    if (!widget) return false;
    const bool opens = !key && widget->isWindow() && widget->isModal() && Unasked::IsNow();
    if (opens) m_unasked = widget;
    const bool stray = key && widget->window() == m_unasked && !m_rested.hasExpired();
    if (opens || stray) m_rested.setRemainingTime(Rest);
    if (stray) event->accept();
    return stray;
}
