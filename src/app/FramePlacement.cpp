#include "app/FramePlacement.h"

#include <QDockWidget>
#include <QGuiApplication>
#include <QScreen>
#include <QTimer>
#include <QToolBar>
#include <QWindow>

#include "app/StoredBytes.h"
#include "layout_defaults/ShippedLayout.h"

namespace {

const CString Placement = "WindowPlacement";
// The border that a desktop puts around a window. Its real size is known only once the window is shown.
constexpr QMargins Decoration(4, 32, 4, 4);
// Room for the list of bookings, the form of a whole booking, and the balances.
constexpr QSize FirstWindow(1600, 960);
// Enough of a title to see and to drag it.
constexpr QSize Handle(100, 16);

// The room on the screen that holds most of the window, else on the main screen.
QRect GetRoom(const QRect& window) {
    const auto overlap = [&](const QScreen* screen) {
        const QRect part = screen->availableGeometry() & window;
        return qint64(part.width()) * part.height();
    };
    // Of equal ones the first is taken, which is the main screen.
    return std::ranges::max(QGuiApplication::screens(), {}, overlap)->availableGeometry();
}

QRect MoveInto(const QRect& room, QRect window) {
    window.setSize(window.size().boundedTo(room.size()));
    window.moveTo(std::clamp(window.x(), room.x(), room.x() + room.width() - window.width()),
                  std::clamp(window.y(), room.y(), room.y() + room.height() - window.height()));
    return window;
}

// The bars and panes that float.
QWidgetList GetFloating(const QWidget& frame) {
    QWidgetList windows = frame.findChildren<QWidget*>();
    windows.removeIf([](QWidget* child) {
        return !child->isWindow() || !(qobject_cast<QDockWidget*>(child) || qobject_cast<QToolBar*>(child));
    });
    return windows;
}

// The desktop keeps a window above the frame only if the frame was there first.
void ShowAfter(QWidget& frame, QWidget& window) {
    const auto show = [&window] {
        window.setAttribute(Qt::WA_ShowWithoutActivating);
        window.show();
        window.setAttribute(Qt::WA_ShowWithoutActivating, false);
    };
    window.hide();
    QTimer::singleShot(0, &window, [&frame, &window, show] {
        window.windowHandle()->setTransientParent(frame.windowHandle());
        show();
    });
    // A busy desktop may carry out the hiding only after the showing, and take the window away again.
    constexpr int Later = 1000;
    QTimer::singleShot(Later, &window, [&window, show] {
        // The user may have docked the window meanwhile.
        if (window.isWindow() && window.isVisible() && !window.windowHandle()->isExposed()) window.hide(), show();
    });
}

}  // namespace

void LoadWindowPlacement(QWidget& frame) {
    if (frame.restoreGeometry(ReadWorkspaceBytes(Placement))) return;
    const auto stored = ReadSeededWindowPlacement();
    const auto [rect, maximised] = stored.value_or(WindowPlacement{});
    QRect wanted(rect.Left, rect.Top, rect.Width(), rect.Height());
    const QRect room = GetRoom(wanted);
    if (!stored) wanted.setSize(FirstWindow), wanted.moveCenter(room.center());
    const bool fits = room.width() >= wanted.width() && room.height() >= wanted.height();
    const QRect place = MoveInto(room, wanted);
    frame.move(place.topLeft());
    frame.resize(place.size().shrunkBy(Decoration));
    if (maximised || !fits) frame.setWindowState(Qt::WindowMaximized);
}

void SaveWindowPlacement(const QWidget& frame) { StoreWorkspaceBytes(Placement, frame.saveGeometry()); }

void BringIntoSight(QWidget& window) {
    const QRect all = window.frameGeometry(), title(all.topLeft(), QSize(all.width(), Handle.height()));
    for (const QScreen* screen : QGuiApplication::screens()) {
        const QRect part = screen->availableGeometry() & title;
        if (part.width() >= std::min(Handle.width(), all.width()) && part.height() >= Handle.height() / 2) return;
    }
    const QRect place = MoveInto(GetRoom(all), all);
    window.resize(window.size() - (all.size() - place.size()));
    window.move(place.topLeft());
}

void KeepInSight(QWidget& frame) {
    const auto bringAll = [&frame] {
        if (!frame.isMaximized()) BringIntoSight(frame);
        for (QWidget* window : GetFloating(frame)) BringIntoSight(*window);
    };
    bringAll();
    for (QWidget* window : GetFloating(frame))
        if (window->isVisible()) ShowAfter(frame, *window);
    QObject::connect(qGuiApp, &QGuiApplication::screenRemoved, &frame, bringAll, Qt::QueuedConnection);
}
