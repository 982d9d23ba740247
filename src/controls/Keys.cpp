#include "controls/Keys.h"

#include <QApplication>
#include <QPointer>
#include <QTimer>
#include <QWidget>

namespace {

// Lives for a second, or until the mouse says where the user wants to be.
class KeyRelay : public QObject {
public:
    explicit KeyRelay(QWidget& window) : QObject(&window), m_window(window) {
        qApp->installEventFilter(this);
        QTimer::singleShot(1000, this, &KeyRelay::End);
    }
    // It may be handing on the very key that ends it.
    void End() {
        qApp->removeEventFilter(this);
        deleteLater();
    }

private:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (event->type() == QEvent::MouseButtonPress) End();
        if (event->type() != QEvent::KeyPress || QApplication::activePopupWidget() || QApplication::activeModalWidget())
            return false;
        auto from = qobject_cast<QWidget*>(receiver);
        if (!from || from->window() == &m_window || !m_window.isVisible() || !m_window.focusWidget()) return false;
        QApplication::sendEvent(m_window.focusWidget(), event);
        event->accept();
        return true;
    }

    QWidget& m_window;
};

QPointer<KeyRelay> g_relay;

}  // namespace

void BringKeysTo(QWidget& widget) {
    // While one is at work, another window may still be about to become the active one.
    if (!g_relay && QApplication::activeWindow() == widget.window()) return;
    if (g_relay) g_relay->End();
    g_relay = new KeyRelay(*widget.window());
    widget.activateWindow();
}
