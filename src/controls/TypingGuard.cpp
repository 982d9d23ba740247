#include "controls/TypingGuard.h"

#include <QApplication>

#include "platform/UserInterface.h"

TypingGuard::TypingGuard() { qApp->installEventFilter(this); }

bool TypingGuard::eventFilter(QObject* receiver, QEvent* event) {
    if (event->type() != QEvent::Show && event->type() != QEvent::KeyPress) return false;
    auto* widget = qobject_cast<QWidget*>(receiver);
    if (!widget) return false;
    const bool opens = event->type() == QEvent::Show && widget->isWindow() && widget->isModal() && Unasked::IsNow();
    if (opens) m_unasked = widget;
    const bool stray = event->type() == QEvent::KeyPress && widget->window() == m_unasked && !m_rested.hasExpired();
    if (opens || stray) m_rested.setRemainingTime(Rest);
    return stray;
}
