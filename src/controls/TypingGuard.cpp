#include "controls/TypingGuard.h"

#include <QApplication>
#include <QWidget>

TypingGuard::TypingGuard() { qApp->installEventFilter(this); }

bool TypingGuard::eventFilter(QObject* receiver, QEvent* event) {
    if (event->type() != QEvent::Show && event->type() != QEvent::KeyPress) return false;
    const auto* widget = qobject_cast<QWidget*>(receiver);
    if (!widget || !widget->window()->isModal()) return false;
    const bool stray = event->type() == QEvent::KeyPress && !m_rested.hasExpired();
    if (stray || (event->type() == QEvent::Show && widget->isWindow())) m_rested.setRemainingTime(Rest);
    return stray;
}
