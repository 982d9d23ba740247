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

// Makes the window active for Qt at once, before the desktop reports it.
void Activate(QWidget* window) {
    if (QApplication::activeWindow() == window || (window && !window->windowHandle())) return;
    Activation::Event event(window ? window->windowHandle() : nullptr, Qt::ActiveWindowFocusReason);
    QGuiApplicationPrivate::processWindowSystemEvent(&event);
}

// All events from the desktop pass through this object, one at a time and in the order in which they happened.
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
            // On its way from one window to another, the keyboard focus may be nowhere for a moment. That is no reason
            // to close a list.
            active ? m_leaving.stop() : m_leaving.start();
            if (!active) return true;
        }
        const QPointer<QWidget> asked = QApplication::activeModalWidget();
        const bool wasAsked = asked;
        const bool sent = QWindowSystemEventHandler::sendEvent(event);
        // A question was answered: the program acts on the answer before it takes the keys that were typed after it.
        if (wasAsked && !(asked && asked->isVisible())) {
            m_closing = QThread::currentThread()->loopLevel();
            m_goOn.start(0);
        }
        return sent;
    }

    // Qt would drop a key or a click whose window has closed meanwhile. That happens to clicks beside a menu, too: it
    // gets all clicks until it has closed.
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
            // XInput counts in 65536ths of a pixel.
            const QPoint place(button.root_x >> 16, button.root_y >> 16);
            const QWindow* below = isGone(button.event) ? m_front->screen()->handle()->topLevelAt(place) : nullptr;
            if (!below) return false;
            const QPoint inside = below->handle()->mapFromGlobal(place);
            button.event = below->winId(), button.event_x = inside.x() * 65536, button.event_y = inside.y() * 65536;
        }
        return false;
    }

    // A letter that is composed of two keys, such as "é", comes at once, before the keys that wait. It is put behind
    // them.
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
    // The window's widget if it can be in front. Lists, tool tips, floating toolbars and modal dialogs can't.
    static QWidget* AsFront(const QWindow* window) {
        if (!window || !window->isVisible() || window->isModal() || window->type() == Qt::Popup ||
            window->type() == Qt::ToolTip || (window->flags() & Qt::WindowDoesNotAcceptFocus))
            return nullptr;
        const auto all = QApplication::topLevelWidgets();
        const auto found = std::ranges::find(all, window, &QWidget::windowHandle);
        return found == all.end() ? nullptr : *found;
    }

    // For a key that is held down, the desktop sends a release and a press with the same time. Qt overlooks the
    // repetition when the press comes a little later.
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
        // The clicked list has closed since. The click goes to the window below, which the user meant.
        if (event.window && !event.window->isVisible())
            if (QWindow* below = QGuiApplication::topLevelAt(event.globalPos.toPoint())) {
                event.window = below;
                event.localPos = below->mapFromGlobal(event.globalPos);
            }
        QWidget* clicked = event.buttonType == QEvent::MouseButtonPress ? AsFront(event.window) : nullptr;
        // While a question is open, a click beside it means nothing.
        if (!clicked || QApplication::activeModalWidget()) return;
        // Commands of menus and toolbars are for the window with the focus, so a floating pane keeps it. This click may
        // already have taken it from the pane.
        QWidget* pane = m_front == clicked ? left : m_front;
        const bool stays = pane && IsPane(*pane) && IsOnBar(clicked->childAt(event.localPos.toPoint()));
        m_front = stays ? pane : clicked;
        // The desktop does not see a click that closes a menu, so the window may have to be activated here.
        if (m_front == clicked && m_active == clicked->windowHandle()) return m_settling.stop();
        m_settling.start(2000);
        Activate(m_front);
        m_front->activateWindow();
    }

    // Closes a menu or a calculator that is open beside the clicked field, so that the user can type there. The widget
    // that has opened it handles such a click itself.
    static void ClosePopupsBeside(QPoint place) {
        const QWidget* below = QApplication::widgetAt(place);
        if (!below || below->window()->windowType() == Qt::Popup || IsOnBar(below)) return;
        while (QWidget* popup = QApplication::activePopupWidget()) {
            const QWidget* opener = popup->parentWidget();
            // A context menu's parent is a whole window or list, and any field in it may be meant.
            const bool hasParts = opener && !qobject_cast<const QMenu*>(popup);
            if (opener == below || (hasParts && opener->isAncestorOf(below)) || !popup->close()) return;
        }
    }

    // Whether the window is a floating pane with a list. A pane that shows pages takes no commands, and after a look at
    // it typing goes on in the form.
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
        // The desktop has followed the program. If another window becomes active a little later, the user has chosen
        // it, as by Alt+Tab.
        if (active && active == m_front && m_settling.isActive()) m_settling.start(300);
        if (!active || active == m_front) return;
        if (m_settling.isActive() && m_front && m_front->isVisible())
            m_front->activateWindow();
        else
            m_left = std::exchange(m_front, active);
    }

    // Before a window with the keyboard focus closes, hands the focus to the window that it belongs to. Otherwise no
    // window would have it until the desktop takes notice.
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
        // A question may be answered before the desktop has given it the focus. Without this wait, the desktop would
        // give the focus to a window that is gone.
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
        // The event loop of the answered window may still be in its last round. It is waited for only once, since a
        // window can also close without a loop of its own.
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

    // The key that was released last, and when.
    std::pair<int, ulong> m_released;
    QPointer<QWidget> m_front;
    // The window that was in front before, until a key or the mouse tells why it no longer is.
    QPointer<QWidget> m_left;
    // The window that has the keyboard focus as far as the desktop has told.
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
    // While another program has the focus, Qt must not take the window for active.
    if (QApplication::activeWindow()) Activate(&window);
    window.activateWindow();
}
