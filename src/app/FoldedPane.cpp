#include "app/FoldedPane.h"

#include <QApplication>
#include <QBoxLayout>
#include <QDockWidget>
#include <QKeyEvent>
#include <QStyleOption>
#include <QStylePainter>
#include <QToolButton>

#include "app/DockSite.h"
#include "controls/Keys.h"
#include "panes/DockPanes.h"

namespace {

constexpr int GripWidth = 5, LeastExtent = 80, LeastPageExtent = 320;

// The tab of an auto-hidden pane. At the sides its text runs from top to bottom.
class EdgeTab : public QToolButton {
public:
    explicit EdgeTab(bool turned) : m_turned(turned) {
        setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
        setAutoRaise(true);
        setCheckable(true);
        setFocusPolicy(Qt::NoFocus);
        setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Maximum);
    }
    QSize sizeHint() const override { return Turned(QToolButton::sizeHint()); }
    // A tab can shrink to its picture, so that many tabs don't enlarge the window.
    QSize minimumSizeHint() const override {
        const int height = QToolButton::sizeHint().height();
        return {height, height};
    }

private:
    QSize Turned(const QSize& size) const { return m_turned ? size.transposed() : size; }
    void paintEvent(QPaintEvent*) override {
        QStyleOptionToolButton option;
        initStyleOption(&option);
        option.rect.setSize(Turned(size()));
        QStylePainter painter(this);
        if (m_turned) painter.translate(width(), 0), painter.rotate(90);
        painter.drawComplexControl(QStyle::CC_ToolButton, option);
    }

    const bool m_turned;
};

QBoxLayout::Direction Inwards(Qt::DockWidgetArea edge) {
    if (IsSide(edge)) return edge == Qt::LeftDockWidgetArea ? QBoxLayout::LeftToRight : QBoxLayout::RightToLeft;
    return edge == Qt::TopDockWidgetArea ? QBoxLayout::TopToBottom : QBoxLayout::BottomToTop;
}

}  // namespace

QWidget& FindFocusTaker(QWidget& contents) {
    for (QWidget* child : contents.findChildren<QWidget*>())
        if (child->isVisible() && child->isEnabled() && (child->focusPolicy() & Qt::TabFocus)) return *child;
    return contents;
}

FoldedPane::FoldedPane(QDockWidget& dock, DockSite& site, const PaneTitle::Handlers& handlers)
    : QWidget(site.parentWidget()),
      m_dock(dock),
      m_site(site),
      m_contents(static_cast<PaneContents&>(*dock.widget())),
      m_edge(site.dockWidgetArea(&dock)),
      m_tab(new EdgeTab(IsSide(m_edge))),
      m_grip(new QWidget) {
    hide();
    setWindowTitle(dock.windowTitle());
    setWindowIcon(dock.windowIcon());
    // A click on the title counts as a click into the pane.
    setFocusPolicy(Qt::ClickFocus);

    m_tab->setText(dock.windowTitle());
    m_tab->setIcon(dock.windowIcon());
    connect(m_tab, &QAbstractButton::clicked, this, [this] { IsOpen() ? Close() : Open(); });

    IsSide(m_edge) ? m_grip->setFixedWidth(GripWidth) : m_grip->setFixedHeight(GripWidth);
    m_grip->setCursor(IsSide(m_edge) ? Qt::SplitHCursor : Qt::SplitVCursor);
    auto* pane = new QVBoxLayout;
    auto* title = new PaneTitle(*this, PaneTitle::Folded, handlers);
    title->TakeHead(m_contents.GetHead());
    pane->addWidget(title);
    dock.setWidget(nullptr);
    pane->addWidget(&m_contents, 1);
    m_contents.show();
    auto* all = new QBoxLayout(Inwards(m_edge), this);
    all->setContentsMargins(1, 1, 1, 1);
    all->setSpacing(0);
    all->addLayout(pane);
    all->addWidget(m_grip);

    connect(qApp, &QApplication::focusChanged, this, [this](QWidget* before, QWidget* now) {
        if (!IsOpen() || !IsElsewhere(now)) return;
        // Contents that change may hide the widget that had the focus. The user has not left the pane then.
        if (before && isAncestorOf(before) && !before->isVisible()) return FindFocusTaker(*this).setFocus();
        Close();
    });
}

void FoldedPane::Release() {
    Close();
    m_dock.setWidget(&m_contents);
    static_cast<PaneTitle*>(m_dock.titleBarWidget())->TakeHead(m_contents.GetHead());
    // Deleted later, since the panel's own pin may have called this.
    m_tab->hide();
    m_tab->deleteLater();
    deleteLater();
}

void FoldedPane::Open() {
    if (IsOpen()) return;
    m_focusBefore = window()->focusWidget();
    Place();
    show();
    raise();
    m_tab->setChecked(true);
    qApp->installEventFilter(this);
    // For the field that loses the focus, this reason means a mere look: typing goes on there afterwards.
    FindFocusTaker(*this).setFocus(Qt::PopupFocusReason);
    BringKeysTo(*this);
    m_contents.SetSeen(true);
}

void FoldedPane::Close() {
    if (!IsOpen()) return;
    qApp->removeEventFilter(this);
    m_tab->setChecked(false);
    m_contents.SetSeen(false);
    const bool hadFocus = isAncestorOf(window()->focusWidget());
    // Otherwise Qt would give the focus to whatever widget comes next.
    if (hadFocus) window()->focusWidget()->clearFocus();
    hide();
    if (hadFocus)
        (m_focusBefore && m_focusBefore->isVisible() ? *m_focusBefore : FindFocusTaker(m_site))
            .setFocus(Qt::PopupFocusReason);
}

void FoldedPane::Place() {
    const QRect all = m_site.geometry();
    // The panel lies over the form, so it may be as wide as pages need.
    const int extent = std::max(m_site.GetExtent(m_dock), m_contents.ShowsPages() ? LeastPageExtent : 0);
    QRect place = all;
    if (IsSide(m_edge))
        place.setWidth(std::min(extent, all.width()));
    else
        place.setHeight(std::min(extent, all.height()));
    if (m_edge == Qt::RightDockWidgetArea || m_edge == Qt::BottomDockWidgetArea)
        place.moveBottomRight(all.bottomRight());
    setGeometry(place);
}

void FoldedPane::DragTo(const QPoint& pointer) {
    const QPoint at = m_site.mapFromGlobal(pointer);
    const int all = IsSide(m_edge) ? m_site.width() : m_site.height(), from = IsSide(m_edge) ? at.x() : at.y();
    const int extent = m_edge == Qt::LeftDockWidgetArea || m_edge == Qt::TopDockWidgetArea ? from : all - from;
    m_site.SetExtent(m_dock, std::max(LeastExtent, std::min(extent + GripWidth / 2, all)));
    Place();
}

bool FoldedPane::IsElsewhere(const QWidget* widget) const {
    if (!widget || isAncestorOf(widget) || widget == m_tab || widget == parentWidget()) return false;
    return parentWidget()->isAncestorOf(widget) || qobject_cast<QDockWidget*>(widget->window());
}

// Filters the events of the whole program while the panel is open.
bool FoldedPane::eventFilter(QObject* receiver, QEvent* event) {
    const QEvent::Type type = event->type();
    if (receiver == &m_site && (type == QEvent::Resize || type == QEvent::Move)) Place();
    if (receiver == m_grip && type == QEvent::MouseMove && static_cast<QMouseEvent*>(event)->buttons())
        DragTo(static_cast<QMouseEvent*>(event)->globalPosition().toPoint());
    // A click elsewhere closes the panel, even if what is clicked takes no focus.
    if (type == QEvent::MouseButtonPress && IsElsewhere(qobject_cast<QWidget*>(receiver))) Close();
    return false;
}

void FoldedPane::keyPressEvent(QKeyEvent* event) { event->key() == Qt::Key_Escape ? Close() : event->ignore(); }

void FoldedPane::paintEvent(QPaintEvent*) { DrawPaneFrame(*this); }
