#include "app/DockSite.h"

#include <QDockWidget>
#include <QGuiApplication>
#include <QLayout>
#include <QMouseEvent>
#include <QStyle>
#include <QTabBar>

#include "app/CProjectTree.h"
#include "app/PaneTitle.h"
#include "app/ProjectWindow.h"
#include "controls/Look.h"

namespace {

// Room for a tree beside the whole form of a booking.
constexpr QSize ProjectRoom(230 + ProjectWindow::FormRoom, 545);
// Panes don't get smaller than this.
constexpr QSize LeastPane(160, 90);
constexpr int DraggedWidth = 720;
// The least room in which a page can be read.
constexpr QSize PageRoom(360, 300);

Qt::Orientation Across(Qt::DockWidgetArea edge) { return IsSide(edge) ? Qt::Horizontal : Qt::Vertical; }
int& Along(Qt::Orientation direction, QSize& size) {
    return direction == Qt::Horizontal ? size.rwidth() : size.rheight();
}
int Along(Qt::Orientation direction, const QSize& size) {
    return direction == Qt::Horizontal ? size.width() : size.height();
}

}  // namespace

// Qt moves what lies behind a tab out of the window.
bool IsInFront(const QDockWidget& dock) {
    return !dock.isHidden() && (dock.isFloating() || dock.geometry().right() >= 0);
}

DockSite::DockSite(QWidget& projects, QWidget& parent) : QMainWindow(&parent), m_room(ProjectRoom) {
    setWindowFlags(Qt::Widget);
    setDockOptions(AllowNestedDocks | AllowTabbedDocks);
    setCentralWidget(&projects);
    m_fitSoon.setSingleShot(true);
    connect(&m_fitSoon, &QTimer::timeout, this, qOverload<>(&DockSite::Fit));
}

void DockSite::Manage(QDockWidget& dock, QSize first, bool showsPages) {
    m_sizes[&dock] = {.First = first, .ShowsPages = showsPages};
    dock.installEventFilter(this);
    connect(&dock, &QDockWidget::topLevelChanged, this, [this, &dock](bool floating) {
        if (m_resetting) return;
        // Qt is still docking the pane or taking it out.
        QTimer::singleShot(0, this, [this, &dock, floating] { floating ? Fit() : Settle(dock); });
        // A pane dragged off at the window's whole width would have its buttons beyond the screen.
        if (floating && QGuiApplication::mouseButtons())
            dock.resize(std::min(dock.width(), std::max(DraggedWidth, QCursor::pos().x() - dock.x() + 100)),
                        dock.height());
    });
}

void DockSite::ToggleFloating(QDockWidget& dock) {
    const QPoint before = dock.mapToGlobal(QPoint());
    QRect place({}, dock.size().boundedTo({DraggedWidth, height() * 2 / 3}));
    dock.setFloating(!dock.isFloating());
    if (!dock.isFloating() || dock.pos() != before) return;
    // A pane that floats for the first time stays where it was: it would look docked, and cover what has moved up.
    place.moveCenter(mapToGlobal(rect().center()));
    dock.setGeometry(place);
}

void DockSite::FloatPages(QDockWidget& dock) {
    const Sizes& sizes = m_sizes.at(&dock);
    if (!sizes.ShowsPages || !sizes.Wanted.isNull() || dock.isFloating()) return;
    QRect place(centralWidget()->pos(), QSize(PageRoom.width(), centralWidget()->height()));
    for (const CProjectTree* tree : centralWidget()->findChildren<CProjectTree*>())
        if (tree->isVisible()) place = QRect(tree->mapTo(this, QPoint()), tree->size());
    place.setTop(place.top() + place.height() / 3);
    // The window may cover the blank margin of the form.
    place.setRight(place.right() + FormMargin);
    place.setLeft(std::max(0, std::min(place.left(), place.right() - PageRoom.width())));
    place.setSize(place.size().expandedTo(PageRoom));
    dock.setFloating(true);
    dock.setGeometry(place.translated(mapToGlobal(QPoint())));
}

QMenu* DockSite::createPopupMenu() { return static_cast<QMainWindow*>(window())->createPopupMenu(); }

// Sizes

int DockSite::GetExtent(QDockWidget& dock) {
    const Qt::Orientation direction = Across(dockWidgetArea(&dock));
    const Sizes& sizes = m_sizes.at(&dock);
    const int wanted = Along(direction, sizes.Wanted);
    const int share = Along(direction, window()->size()) / (direction == Qt::Horizontal ? 5 : 3);
    return wanted > 0 ? wanted : std::min(Along(direction, sizes.First), share);
}

void DockSite::SetExtent(QDockWidget& dock, int extent) {
    for (QDockWidget* tab : tabifiedDockWidgets(&dock) + QList{&dock})
        if (Sizes& sizes = m_sizes.at(tab); tab == &dock || !sizes.ShowsPages || !tab->isHidden())
            Along(Across(dockWidgetArea(&dock)), sizes.Wanted) = extent;
}

std::vector<QDockWidget*> DockSite::GetDocksInFront() const {
    std::vector<QDockWidget*> docks;
    for (const auto& [dock, sizes] : m_sizes)
        if (IsInFront(*dock) && !dock->isFloating()) docks.push_back(dock);
    return docks;
}

QRect DockSite::GetPlace(const QDockWidget& dock) const {
    const QRect place = dock.geometry();
    for (const QTabBar* tabs : findChildren<QTabBar*>(Qt::FindDirectChildrenOnly))
        if (!tabs->isHidden() && tabs->pos() == place.bottomLeft() + QPoint(0, 1)) return place | tabs->geometry();
    return place;
}

std::pair<Qt::DockWidgetArea, int> DockSite::GetBand(QDockWidget& dock) const {
    const Qt::DockWidgetArea edge = dockWidgetArea(&dock);
    return {edge, IsSide(edge) ? dock.x() : dock.y()};
}

int DockSite::Measure(QDockWidget& dock) const { return Along(Across(dockWidgetArea(&dock)), GetPlace(dock).size()); }

void DockSite::Settle(QDockWidget& dock) {
    if (dock.isFloating() || dock.isHidden() || !isVisible()) return;
    layout()->activate();
    QDockWidget* model = &dock;
    for (QDockWidget* other : GetDocksInFront())
        if (other != &dock && GetBand(*other) == GetBand(dock)) model = other;
    for (QDockWidget* tab : tabifiedDockWidgets(&dock))
        if (!tab->isHidden()) model = tab;
    if (m_sizes.at(model).Wanted.isNull() || m_new.contains(model->objectName())) m_new << dock.objectName();
    // A shipped size was made for the contents of its own pane, so the larger of the two counts.
    const int own = m_sizes.at(model).Wanted.isNull() ? GetExtent(dock) : 0;
    SetExtent(dock, std::max(own, GetExtent(*model)));
    Fit();
}

void DockSite::ShareRows() {
    std::map<std::pair<Qt::DockWidgetArea, int>, QList<QDockWidget*>> rows;
    for (QDockWidget* dock : GetDocksInFront())
        if (!IsSide(dockWidgetArea(dock))) rows[GetBand(*dock)] << dock;
    for (const auto& [band, row] : rows) {
        int needed = 0, room = 0;
        for (QDockWidget* dock : row) needed += dock->widget()->sizeHint().width(), room += dock->width();
        QList<int> widths;
        for (QDockWidget* dock : row) {
            const int users = m_sizes.at(dock).InRow;
            widths << (users ? users : room * dock->widget()->sizeHint().width() / needed);
        }
        resizeDocks(row, widths, Qt::Horizontal);
    }
}

void DockSite::Fit() {
    if (!isVisible() || m_resetting) return;
    layout()->activate();
    Fit(Qt::Horizontal);
    Fit(Qt::Vertical);
    ShareRows();
    layout()->activate();
}

void DockSite::Fit(Qt::Orientation direction) {
    QList<QDockWidget*> docks;
    struct Band {
        int Wanted = 0, Spare = 0;
        bool IsNew = false;
    };
    std::map<std::pair<Qt::DockWidgetArea, int>, Band> bands;
    for (QDockWidget* dock : GetDocksInFront()) {
        if (Across(dockWidgetArea(dock)) != direction) continue;
        docks << dock;
        Band& band = bands[GetBand(*dock)];
        band.Wanted = std::max(band.Wanted, GetExtent(*dock));
        band.Spare = std::max(0, band.Wanted - Along(direction, LeastPane));
        band.IsNew = m_new.contains(dock->objectName());
    }

    // Each band gives the same share of what it can spare; new panes give only when the others have given all.
    const int separator = style()->pixelMetric(QStyle::PM_DockWidgetSeparatorExtent, nullptr, this);
    int lacking = Along(direction, m_room) - Along(direction, size()), spare = 0, newSpare = 0;
    for (const auto& [place, band] : bands)
        lacking += band.Wanted + separator, (band.IsNew ? newSpare : spare) += band.Spare;
    const auto shareOf = [](int part, int whole) { return whole ? std::clamp(double(part) / whole, 0.0, 1.0) : 0; };
    const double share = shareOf(lacking, spare);
    const double newShare = shareOf(lacking - spare, newSpare);

    QList<int> extents;
    for (QDockWidget* dock : docks) {
        const Band& band = bands.at(GetBand(*dock));
        extents << band.Wanted - qRound((band.IsNew ? newShare : share) * band.Spare);
    }
    if (!docks.empty()) resizeDocks(docks, extents, direction);
}

// The sizes at the end of a drag are the user's, also those of the panes that had given way.
void DockSite::NoteDraggedSizes() {
    const auto before = std::exchange(m_beforeDrag, {});
    for (const Qt::Orientation direction : {Qt::Horizontal, Qt::Vertical}) {
        std::vector<QDockWidget*> docks = GetDocksInFront();
        std::erase_if(docks,
                      [&](auto* dock) { return !before.contains(dock) || Across(dockWidgetArea(dock)) != direction; });
        if (std::ranges::all_of(docks, [&](auto* dock) { return Measure(*dock) == Along(direction, before.at(dock)); }))
            continue;
        for (QDockWidget* dock : docks) SetExtent(*dock, Measure(*dock));
        Along(direction, m_room) = Along(direction, centralWidget()->size().boundedTo(ProjectRoom));
    }
    // The widths in a row are the user's too, unless a pane has come or gone by the drag.
    const std::vector<QDockWidget*> shown = GetDocksInFront();
    if (shown.size() != before.size()) return;
    for (QDockWidget* dragged : shown) {
        const int width = GetPlace(*dragged).width();
        if (IsSide(dockWidgetArea(dragged)) || !before.contains(dragged) || width == before.at(dragged).width())
            continue;
        for (QDockWidget* dock : tabifiedDockWidgets(dragged) + QList{dragged}) m_sizes.at(dock).InRow = width;
    }
}

bool DockSite::event(QEvent* event) {
    const bool handled = QMainWindow::event(event);
    switch (event->type()) {
        case QEvent::MouseButtonPress:
            for (QDockWidget* dock : GetDocksInFront()) m_beforeDrag[dock] = GetPlace(*dock).size();
            break;
        case QEvent::MouseButtonRelease:
            NoteDraggedSizes();
            break;
        case QEvent::ChildPolished:
            if (auto* tabs = qobject_cast<QTabBar*>(static_cast<QChildEvent*>(event)->child())) {
                tabs->installEventFilter(this);
                for (QWidget* arrow : tabs->findChildren<QWidget*>()) arrow->setFocusPolicy(Qt::NoFocus);
            }
            break;
        case QEvent::Resize:
            if (const QSize before = static_cast<QResizeEvent*>(event)->oldSize(); before.boundedTo(size()) != before)
                m_new.clear();
            [[fallthrough]];
        case QEvent::Show:
            Fit();
            break;
        default:
            break;
    }
    return handled;
}

bool DockSite::eventFilter(QObject* receiver, QEvent* event) {
    const QEvent::Type type = event->type();
    if (auto* tabs = qobject_cast<QTabBar*>(receiver))
        return type == QEvent::MouseMove && TearOff(*tabs, *static_cast<QMouseEvent*>(event));
    // Qt draws no frame around a pane that has a title of its own.
    if (auto* dock = qobject_cast<QDockWidget*>(receiver); type == QEvent::Paint && dock && dock->isFloating())
        DrawPaneFrame(*dock);
    // While a pane is dragged, the layout stands still. The panes are fitted when the drag has ended.
    if (type == QEvent::MouseButtonRelease) m_fitSoon.start();
    return false;
}

// Qt does this itself only where whole groups of tabs may float, too.
bool DockSite::TearOff(QTabBar& tabs, const QMouseEvent& move) {
    const int distance = std::abs(move.pos().y() - tabs.height() / 2);
    if (move.buttons() != Qt::LeftButton || distance < tabs.height()) return false;
    for (QDockWidget* dock : GetDocksInFront()) {
        if (!GetPlace(*dock).contains(tabs.geometry())) continue;
        const auto send = [&](QWidget& to, QEvent::Type type, QPoint at, Qt::MouseButtons held) {
            QMouseEvent event(type, at, move.globalPosition(), Qt::LeftButton, held, move.modifiers());
            QCoreApplication::sendEvent(&to, &event);
        };
        // The drag goes on as if the pane were dragged by its title.
        const QPoint title = dock->titleBarWidget()->geometry().topLeft() + QPoint(40, 10);
        send(tabs, QEvent::MouseButtonRelease, move.pos(), Qt::NoButton);
        send(*dock, QEvent::MouseButtonPress, title, Qt::LeftButton);
        send(*dock, QEvent::MouseMove, title + QPoint(0, dock->height()), Qt::LeftButton);
        return true;
    }
    return false;
}

// The stored layout

void DockSite::Save(QDataStream& stream) const {
    QMap<QString, QSize> wanted;
    QMap<QString, int> inRow;
    for (const auto& [dock, sizes] : m_sizes)
        wanted[dock->objectName()] = sizes.Wanted, inRow[dock->objectName()] = sizes.InRow;
    stream << saveState() << wanted << m_new << m_room;
    if (!m_isStacked) stream << inRow;
}

bool DockSite::Restore(QDataStream& stream) {
    QByteArray state;
    QMap<QString, QSize> wanted;
    QMap<QString, int> inRow;
    stream >> state >> wanted >> m_new >> m_room;
    m_isStacked = stream.atEnd();
    if (!m_isStacked) stream >> inRow;
    for (auto& [dock, sizes] : m_sizes)
        sizes.Wanted = wanted.value(dock->objectName(), {0, 0}), sizes.InRow = inRow.value(dock->objectName());
    if (stream.status() != QDataStream::Ok || !restoreState(state)) return false;
    // An old layout gave a hidden pane for pages the size of the panes around it.
    for (auto& [dock, sizes] : m_sizes)
        if (m_isStacked && sizes.ShowsPages && dock->isHidden()) sizes.Wanted = {0, 0};
    return true;
}

void DockSite::Reset(const QByteArray& state) {
    m_new.clear();
    m_room = ProjectRoom;
    m_isStacked = false;
    m_resetting = true;
    for (auto& [dock, sizes] : m_sizes) sizes.Wanted = {0, 0}, sizes.InRow = 0, dock->setFloating(false);
    restoreState(state);
    m_resetting = false;
    Fit();
}
