// A window that opens unasked takes the keyboard from somebody who is typing: their next blank or Return would press
// its button. So the window takes no keys until the keyboard has rested for a moment.
#pragma once

#include <QDeadlineTimer>
#include <QObject>
#include <QPointer>
#include <QWidget>

class TypingGuard : public QObject {
public:
    static constexpr int Rest = 1000;  // milliseconds
    TypingGuard();

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    QPointer<QWidget> m_unasked;
    QDeadlineTimer m_rested;
};
