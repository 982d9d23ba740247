#include "controls/Keys.h"

#include <QtGui/private/qguiapplication_p.h>
#include <qpa/qplatformscreen.h>
#include <qpa/qplatformwindow.h>
#include <xcb/xcb.h>
#include <xcb/xinput.h>

#include <QAbstractEventDispatcher>
#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QDeadlineTimer>
#include <QMenu>
#include <QMenuBar>
#include <QPointer>
#include <QThread>
#include <QTimer>
#include <QToolBar>
#include <QWidget>
#include <QWindow>

#include "controls/CProgressWnd.h"
#include "controls/CTreeEntryListctrl.h"

namespace {

using Desktop = QWindowSystemInterfacePrivate;

// The event that another window has become active, which Qt has renamed since Debian 12.
template <typename T>
struct ActivationOf {
    using Event = typename T::FocusWindowEvent;
    static constexpr auto Type = T::FocusWindow;
    static constexpr auto Window = &Event::focused;
};
template <typename T>
requires requires { T::ActivatedWindow; }
struct ActivationOf<T> {
    using Event = typename T::ActivatedWindowEvent;
    static constexpr auto Type = T::ActivatedWindow;
    static constexpr auto Window = &Event::activated;
};
using Activation = ActivationOf<Desktop>;

// The caret is there before the desktop says so.
void Activate(QWidget* window) {
    if (QApplication::activeWindow() == window || (window && !window->windowHandle())) return;
    Activation::Event event(window ? window->windowHandle() : nullptr, Qt::ActiveWindowFocusReason);
    QGuiApplicationPrivate::processWindowSystemEvent(&event);
}

// All that comes from the desktop passes here, one event at a time and in the order in which it happened.
class KeyRoad : public QObject, public QWindowSystemEventHandler, public QAbstractNativeEventFilter {
public:
    KeyRoad() : QObject(qApp) {
        m_settling.setSingleShot(true);
        m_leaving.setSingleShot(true);
        m_leaving.setInterval(300);
        connect(&m_leaving, &QTimer::timeout, this, [] { Activate(nullptr); });
        m_goOn.setSingleShot(true);
        connect(&m_goOn, &QTimer::timeout, this, &KeyRoad::GoOn);
        Desktop::installWindowSystemEventHandler(this);
        qApp->installNativeEventFilter(this);
        qApp->installEventFilter(this);
    }
    ~KeyRoad() override {
        Desktop::removeWindowSystemEventhandler(this);
        qDeleteAll(m_waiting);
    }

    void BringTo(QWidget& window) {
        m_front = &window;
        if (m_active != window.windowHandle() || m_settling.isActive()) m_settling.start(2000);
    }

    bool sendEvent(Desktop::WindowSystemEvent* event) override {
        if (Wait(*event)) return true;
        if (event->type == Desktop::Key) {
            m_leaving.stop();
            m_left = nullptr;
            auto& key = static_cast<Desktop::KeyEvent&>(*event);
            MarkRepetition(key);
            Address(key.window);
        } else if (event->type == Desktop::Mouse) {
            OnMouse(static_cast<Desktop::MouseEvent&>(*event));
        } else if (event->type == Activation::Type) {
            const QWindow* active = static_cast<Activation::Event&>(*event).*Activation::Window;
            OnActivated(active);
            // Between two windows the keyboard may have no owner for a moment; that is no reason to close a list.
            active ? m_leaving.stop() : m_leaving.start();
            if (!active) return true;
        }
        const QPointer<QWidget> asked = QApplication::activeModalWidget();
        const bool wasAsked = asked;
        const bool sent = QWindowSystemEventHandler::sendEvent(event);
        // What the answer leads to comes first, and then what was typed behind it.
        if (wasAsked && !(asked && asked->isVisible())) {
            m_closing = QThread::currentThread()->loopLevel();
            m_goOn.start(0);
        }
        return sent;
    }

    // What was pressed or clicked while its window closed would be dropped. Until then a menu gets all clicks.
    bool nativeEventFilter(const QByteArray& kind, void* message, qintptr*) override {
        if (kind != "xcb_generic_event_t" || !m_front) return false;
        const auto isGone = [](xcb_window_t id) {
            return std::ranges::none_of(QGuiApplication::allWindows(), [id](const QWindow* window) {
                return window->handle() && window->winId() == id;
            });
        };
        auto& key = *static_cast<xcb_key_press_event_t*>(message);
        auto& button = *static_cast<xcb_input_button_press_event_t*>(message);
        const int type = key.response_type & 0x7f;
        if (type == XCB_KEY_PRESS || type == XCB_KEY_RELEASE) {
            if (isGone(key.event)) key.event = m_front->winId();
        } else if (type == XCB_GE_GENERIC &&
                   (button.event_type == XCB_INPUT_BUTTON_PRESS || button.event_type == XCB_INPUT_BUTTON_RELEASE)) {
            // In 65536ths of a pixel.
            const QPoint place(button.root_x >> 16, button.root_y >> 16);
            const QWindow* below = isGone(button.event) ? m_front->screen()->handle()->topLevelAt(place) : nullptr;
            if (!below) return false;
            const QPoint inside = below->handle()->mapFromGlobal(place);
            button.event = below->winId(), button.event_x = inside.x() * 65536, button.event_y = inside.y() * 65536;
        }
        return false;
    }

    // A letter that is put together, as "é" of two keys, comes at once: before the keys that wait. It gets behind them.
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::InputMethod) return false;
        const auto& input = static_cast<const QInputMethodEvent&>(*event);
        const bool waits = Desktop::windowSystemEventsQueued() || !m_waiting.empty();
        if (!waits || input.commitString().isEmpty() || !input.preeditString().isEmpty() || input.replacementLength())
            return false;
        Desktop::windowSystemEventQueue.append(new Desktop::KeyEvent(
            QGuiApplication::focusWindow(), 0, QEvent::KeyPress, Qt::Key_unknown, {}, input.commitString()));
        return true;
    }

private:
    // A window that can be in front: no list, no hint, no floating toolbar, and nothing that waits for an answer.
    static QWidget* AsFront(const QWindow* window) {
        if (!window || !window->isVisible() || window->isModal() || window->type() == Qt::Popup ||
            window->type() == Qt::ToolTip || (window->flags() & Qt::WindowDoesNotAcceptFocus))
            return nullptr;
        const auto all = QApplication::topLevelWidgets();
        const auto found = std::ranges::find(all, window, &QWidget::windowHandle);
        return found == all.end() ? nullptr : *found;
    }

    // A key that is held down is released and pressed again in the same moment. Qt overlooks that when the press comes
    // a little later.
    void MarkRepetition(Desktop::KeyEvent& key) {
        const std::pair now(key.key, key.timestamp);
        if (key.keyType == QEvent::KeyRelease) m_released = now;
        if (key.keyType == QEvent::KeyPress && m_released == now) key.repeat = true;
    }

    void Address(QPointer<QWindow>& window) {
        QWidget* popup = QApplication::activePopupWidget();
        QWidget* target = popup ? popup : QApplication::activeModalWidget();
        if (!target) target = m_front && m_front->isVisible() ? m_front.get() : AsFront(window);
        if (!target || !target->windowHandle()) return;
        window = target->windowHandle();
        if (popup) return;
        FollowClosing(window);
        Activate(target);
    }

    void OnMouse(Desktop::MouseEvent& event) {
        const QPointer<QWidget> left = std::exchange(m_left, nullptr);
        if (event.buttonType == QEvent::MouseButtonPress) ClosePopupsBeside(event.globalPos.toPoint());
        // A list that has closed since the click lay over what the user meant.
        if (event.window && !event.window->isVisible())
            if (QWindow* below = QGuiApplication::topLevelAt(event.globalPos.toPoint())) {
                event.window = below;
                event.localPos = below->mapFromGlobal(event.globalPos);
            }
        QWidget* clicked = event.buttonType == QEvent::MouseButtonPress ? AsFront(event.window) : nullptr;
        // Beside a question, a click means nothing.
        if (!clicked || QApplication::activeModalWidget()) return;
        // Menus and toolbars are about what has the keys. This click may have taken them from a floating pane already.
        QWidget* pane = m_front == clicked ? left : m_front;
        const bool stays = pane && IsPane(*pane) && IsOnBar(clicked->childAt(event.localPos.toPoint()));
        m_front = stays ? pane : clicked;
        // The desktop does not see the click that closes a menu.
        if (m_front == clicked && m_active == clicked->windowHandle()) return m_settling.stop();
        m_settling.start(2000);
        Activate(m_front);
        m_front->activateWindow();
    }

    // Who clicks into a field goes on typing there, also where a menu or a calculator is still open beside it. What has
    // opened it takes such a click itself.
    static void ClosePopupsBeside(QPoint place) {
        const QWidget* below = QApplication::widgetAt(place);
        if (!below || below->window()->windowType() == Qt::Popup || IsOnBar(below)) return;
        while (QWidget* popup = QApplication::activePopupWidget()) {
            const QWidget* opener = popup->parentWidget();
            // A context menu belongs to a whole window or list, where any place may be meant.
            const bool hasParts = opener && !qobject_cast<const QMenu*>(popup);
            if (opener == below || (hasParts && opener->isAncestorOf(below)) || !popup->close()) return;
        }
    }

    // One that shows pages takes no command, and who looked there goes on typing in the form.
    static bool IsPane(const QWidget& window) {
        return window.isVisible() && window.windowType() == Qt::Tool && window.findChild<CTreeEntryListctrl*>();
    }
    static bool IsOnBar(const QWidget* widget) {
        while (widget && !qobject_cast<const QToolBar*>(widget) && !qobject_cast<const QMenuBar*>(widget))
            widget = widget->parentWidget();
        return widget;
    }

    void FollowClosing(const QWindow* window) {
        connect(window, &QWindow::visibleChanged, this, &KeyRoad::OnVisible, Qt::UniqueConnection);
    }

    void OnActivated(const QWindow* window) {
        m_active = window;
        if (window) FollowClosing(window);
        QWidget* active = AsFront(window);
        // It has followed. Whoever chooses another window now, as by Alt+Tab, gets it.
        if (active && active == m_front && m_settling.isActive()) m_settling.start(300);
        if (!active || active == m_front) return;
        if (m_settling.isActive() && m_front && m_front->isVisible())
            m_front->activateWindow();
        else
            m_left = std::exchange(m_front, active);
    }

    // Before a window closes that has the keyboard. Else this would belong to nobody until the desktop takes notice.
    void OnVisible(bool visible) {
        const auto* window = static_cast<QWindow*>(sender());
        const QWindow* next = window->transientParent();
        if (visible || !next || !next->isVisible() || QGuiApplication::platformName() != u"xcb") return;
        xcb_connection_t* server = qApp->nativeInterface<QNativeInterface::QX11Application>()->connection();
        auto getHolder = [server] {
            const std::unique_ptr<xcb_get_input_focus_reply_t, decltype(&std::free)> reply(
                xcb_get_input_focus_reply(server, xcb_get_input_focus(server), nullptr), &std::free);
            return reply ? reply->focus : 0;
        };
        // Who answers at once is faster than the desktop, which would take the keyboard to a window that is gone.
        for (QDeadlineTimer patience(window->isModal() && m_active != window ? 200 : 0);
             getHolder() == next->winId() && !patience.hasExpired();)
            QThread::msleep(1);
        if (getHolder() == window->winId())
            xcb_set_input_focus(server, XCB_INPUT_FOCUS_PARENT, next->winId(), XCB_CURRENT_TIME);
    }

    // Keeps the event for later if its turn has not come yet.
    bool Wait(const Desktop::WindowSystemEvent& event) {
        const QWidget* modal = QApplication::activeModalWidget();
        const bool behindOthers = m_closing || (!modal && !m_waiting.empty());
        if (event.type == Desktop::Key) {
            const auto& key = static_cast<const Desktop::KeyEvent&>(event);
            const bool atWork = qobject_cast<const CProgressWnd*>(modal) && key.key != Qt::Key_Escape;
            if (!behindOthers && !atWork) return false;
            m_waiting.push_back(new Desktop::KeyEvent(key));
        } else if (event.type == Desktop::Mouse && behindOthers) {
            m_waiting.push_back(new Desktop::MouseEvent(static_cast<const Desktop::MouseEvent&>(event)));
        } else {
            return false;
        }
        if (!m_goOn.isActive()) m_goOn.start(0);
        return true;
    }

    void GoOn() {
        // The answered window's own loop may still be at its last round. It is not asked twice: a window can also
        // close without one.
        const bool closing = m_closing && QThread::currentThread()->loopLevel() >= m_closing;
        if (closing && !std::exchange(m_askedLoop, true)) return m_goOn.start(0);
        if (!m_closing && QApplication::activeModalWidget()) return m_goOn.start(50);
        m_closing = 0;
        m_askedLoop = false;
        for (auto event = m_waiting.rbegin(); event != m_waiting.rend(); ++event)
            Desktop::windowSystemEventQueue.prepend(*event);
        m_waiting.clear();
        QAbstractEventDispatcher::instance()->wakeUp();
    }

    // The last key, and when.
    std::pair<int, ulong> m_released;
    QPointer<QWidget> m_front;
    // The one that was in front before, until a key or the mouse tells why it no longer is.
    QPointer<QWidget> m_left;
    // What the desktop has brought to the front.
    QPointer<const QWindow> m_active;
    // Runs while the desktop may still be about to bring another window to the front.
    QTimer m_settling;
    // Runs while the program may still get the keyboard back.
    QTimer m_leaving;
    // The level of the event loop of the window that has just been answered, until that has ended.
    int m_closing = 0;
    bool m_askedLoop = false;
    std::vector<Desktop::WindowSystemEvent*> m_waiting;
    QTimer m_goOn;
};

QPointer<KeyRoad> g_road;

}  // namespace

void RouteKeys() { g_road = new KeyRoad; }

void BringKeysTo(QWidget& widget) {
    QWidget& window = *widget.window();
    if (g_road) g_road->BringTo(window);
    // Not from another program.
    if (QApplication::activeWindow()) Activate(&window);
    window.activateWindow();
}
