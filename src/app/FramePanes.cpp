#include "app/FramePanes.h"

#include <QAbstractButton>
#include <QAction>
#include <QApplication>
#include <QDockWidget>
#include <QGridLayout>
#include <QTabBar>

#include "app/DockSite.h"
#include "app/FoldedPane.h"
#include "app/FramePlacement.h"
#include "app/PaneTitle.h"
#include "controls/Icons.h"
#include "controls/QtText.h"
#include "layout_defaults/ShippedLayout.h"

namespace {

Qt::DockWidgetArea ToArea(DockEdge edge) {
    if (edge == DockEdge::Left) return Qt::LeftDockWidgetArea;
    if (edge == DockEdge::Right) return Qt::RightDockWidgetArea;
    return edge == DockEdge::Top ? Qt::TopDockWidgetArea : Qt::BottomDockWidgetArea;
}

}  // namespace

FramePanes::FramePanes(QWidget& projects, QWidget& frame) : QWidget(&frame), m_site(new DockSite(projects, *this)) {
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins({});
    grid->setSpacing(0);
    grid->addWidget(m_site, 1, 1);
    grid->setRowStretch(1, 1);
    grid->setColumnStretch(1, 1);
    for (const auto& [edge, row, column] : {std::tuple(Qt::TopDockWidgetArea, 0, 1),
                                            {Qt::LeftDockWidgetArea, 1, 0},
                                            {Qt::RightDockWidgetArea, 1, 2},
                                            {Qt::BottomDockWidgetArea, 2, 1}}) {
        auto* strip = m_strips[edge] = new QBoxLayout(IsSide(edge) ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
        strip->addStretch();
        grid->addLayout(strip, row, column);
    }
    for (const DockPane& pane : GetDockPanes()) Create(pane);
    Arrange();
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget* before) {
        const PaneContents* pane = FindWith(before);
        if (before && HasPaneIn(before->window()) && !(pane && pane->IsOnlyLookedAt())) m_lookedFrom = before;
    });
}

// While they are destroyed, docks still signal their visibility, and fields their focus.
FramePanes::~FramePanes() {
    qApp->disconnect(this);
    for (auto& [id, pane] : m_panes) pane.Dock->disconnect(this), delete pane.Folded;
}

void FramePanes::Create(const DockPane& pane) {
    const int id = pane.Id;
    auto* dock = new QDockWidget(ToQt(LoadStr(pane.Title)), m_site);
    dock->setObjectName(QString::number(id));
    dock->setWindowIcon(GetIcon(id));
    dock->setWidget(RegisterPane::CreateContents(id));
    const LayoutRect shipped = GetShippedDockedRect(id);
    const Slot& slot =
        m_panes[id] = {dock, static_cast<PaneContents*>(dock->widget()), new QAction(dock->windowTitle(), this)};
    m_site->Manage(*dock, {shipped.Width(), shipped.Height()}, slot.Contents->ShowsPages());
    slot.Item->setCheckable(true);
    connect(slot.Item, &QAction::triggered, this, [this, &pane] { OnChosen(pane); });

    auto* title = new PaneTitle(*dock, PaneTitle::Docked,
                                {.Pin = [this, id] { Fold(id); },
                                 .Float = [this, dock] { m_site->ToggleFloating(*dock); },
                                 .Close = [this, id] { Hide(id); }});
    title->TakeHead(slot.Contents->GetHead());
    dock->setTitleBarWidget(title);
    connect(dock, &QDockWidget::topLevelChanged, title,
            [title](bool floating) { title->SetState(floating ? PaneTitle::Floating : PaneTitle::Docked); });
    connect(dock, &QDockWidget::visibilityChanged, this, [this, dock, &slot](bool seen) {
        if (!slot.Folded) slot.Contents->SetSeen(seen);
        // A pane that goes behind another tab would keep the focus, and a command would be about a row out of sight.
        const auto hasKeys = [](const QDockWidget* tab) { return tab->isAncestorOf(QApplication::focusWidget()); };
        if (seen && std::ranges::any_of(m_site->tabifiedDockWidgets(dock), hasKeys))
            FindFocusTaker(*slot.Contents).setFocus();
    });
}

void FramePanes::Arrange() {
    std::map<DockEdge, QDockWidget*> last;
    // All groups come first: beside a pane with tabs Qt makes only further tabs.
    for (const PaneGroup& group : GetShippedPaneGroups()) {
        QDockWidget* dock = m_panes.at(group.Panes.front()).Dock;
        if (QDockWidget* inner = std::exchange(last[group.Edge], dock))
            // Groups one above the other would leave the form no height.
            m_site->splitDockWidget(inner, dock, IsSide(ToArea(group.Edge)) ? Qt::Vertical : Qt::Horizontal);
        else
            m_site->addDockWidget(ToArea(group.Edge), dock);
    }
    for (const PaneGroup& group : GetShippedPaneGroups()) {
        for (const int id : group.Panes) {
            QDockWidget* dock = m_panes.at(id).Dock;
            if (id != group.Panes.front()) m_site->tabifyDockWidget(m_panes.at(group.Panes.front()).Dock, dock);
            dock->setVisible(IsShippedVisible(id));
        }
    }
    m_shipped = m_site->saveState();
}

// Showing and hiding

bool FramePanes::IsShown(int id) const { return m_panes.at(id).Folded || !m_panes.at(id).Dock->isHidden(); }

void FramePanes::Show(int id) {
    const Slot& pane = m_panes.at(id);
    if (pane.Folded) return pane.Folded->Open();
    const bool comes = pane.Dock->isHidden();
    if (comes) m_site->FloatPages(*pane.Dock);
    if (pane.Dock->isFloating()) BringIntoSight(*pane.Dock);
    // The user goes on typing in the field that has the focus.
    pane.Dock->setAttribute(Qt::WA_ShowWithoutActivating);
    pane.Dock->show();
    pane.Dock->setAttribute(Qt::WA_ShowWithoutActivating, false);
    pane.Dock->raise();
    if (comes) m_site->Settle(*pane.Dock);
    UpdateTabs();
}

void FramePanes::Hide(int id) {
    Unfold(id);
    const Slot& pane = m_panes.at(id);
    // Otherwise Qt would give the focus to whatever widget comes next.
    QWidget* before = m_site->centralWidget()->focusWidget();
    if (before && before->isVisible() && pane.Dock->isAncestorOf(window()->focusWidget()))
        before->setFocus(pane.Contents->IsOnlyLookedAt() ? Qt::PopupFocusReason : Qt::MouseFocusReason);
    pane.Dock->hide();
    m_site->Fit();
}

bool FramePanes::Toggle(int id) {
    const Slot& pane = m_panes.at(id);
    const bool shown = IsShown(id);
    (pane.Folded ? pane.Folded->IsOpen() : IsInFront(*pane.Dock)) ? Hide(id) : Show(id);
    return !shown;
}

const PaneContents* FramePanes::FindWith(const QWidget* widget) const {
    for (const auto& [id, pane] : m_panes) {
        const QWidget* whole = pane.Dock;
        if (pane.Folded) whole = pane.Folded;
        if (whole == widget || whole->isAncestorOf(widget)) return pane.Contents;
    }
    return nullptr;
}

bool FramePanes::HasPaneIn(const QWidget* window) const {
    return std::ranges::any_of(m_panes, [&](auto& pane) { return pane.second.Dock->window() == window; });
}

std::vector<QRect> FramePanes::GetFloating() const {
    std::vector<QRect> places;
    for (const auto& [id, pane] : m_panes)
        if (pane.Dock->isFloating() && pane.Dock->isVisible()) places.push_back(pane.Dock->frameGeometry());
    return places;
}

QList<QAction*> FramePanes::GetListItems() const {
    QList<QAction*> items;
    for (const DockPane& pane : GetDockPanes()) {
        items << m_panes.at(pane.Id).Item;
        items.back()->setChecked(IsShown(pane.Id));
    }
    return items;
}

void FramePanes::UpdateTabs() {
    for (QTabBar* tabs : m_site->findChildren<QTabBar*>(Qt::FindDirectChildrenOnly)) {
        // The tabs of hidden panes are only moved out of sight: the Tab key would stop there unseen.
        tabs->setFocusPolicy(tabs->isVisible() && tabs->geometry().intersects(m_site->rect()) ? Qt::TabFocus
                                                                                              : Qt::NoFocus);
        // A few tabs share even a narrow place. Many would all read "Overvi…", so they scroll.
        if (const auto mode = tabs->count() > 3 ? Qt::ElideNone : Qt::ElideRight; tabs->elideMode() != mode)
            tabs->setElideMode(mode);
        // Qt gives the tabs titles, but no pictures.
        for (int i = 0; i < tabs->count(); ++i)
            for (const auto& [id, pane] : m_panes)
                if (tabs->tabText(i) == pane.Dock->windowTitle() &&
                    tabs->tabIcon(i).cacheKey() != pane.Dock->windowIcon().cacheKey())
                    tabs->setTabIcon(i, pane.Dock->windowIcon());
    }
}

// Auto-hide

void FramePanes::Fold(int id) {
    Slot& pane = m_panes.at(id);
    const Qt::DockWidgetArea edge = m_site->dockWidgetArea(pane.Dock);
    if (pane.Folded || pane.Dock->isFloating() || !m_strips.contains(edge)) return;
    Hide(id);
    pane.Contents->SetSeen(false);
    pane.Folded = new FoldedPane(*pane.Dock, *m_site,
                                 {.Pin = [this, id] { Unfold(id), Show(id); }, .Close = [this, id] { Hide(id); }});
    m_strips[edge]->insertWidget(m_strips[edge]->count() - 1, &pane.Folded->GetTab());
}

// The pane is hidden afterwards.
void FramePanes::Unfold(int id) {
    if (FoldedPane* folded = std::exchange(m_panes.at(id).Folded, nullptr)) folded->Release();
}

// The stored layout

void FramePanes::Save(QDataStream& stream) const {
    // The auto-hidden panes in the order of their tabs.
    QList<int> folded;
    for (const auto& [edge, strip] : m_strips)
        for (int i = 0; i < strip->count(); ++i)
            for (const auto& [id, pane] : m_panes)
                if (pane.Folded && &pane.Folded->GetTab() == strip->itemAt(i)->widget()) folded << id;
    stream << folded;
    m_site->Save(stream);
}

bool FramePanes::Restore(QDataStream& stream) {
    QList<int> folded;
    stream >> folded;
    if (!m_site->Restore(stream)) return false;
    if (m_site->IsStacked()) Unstack();
    for (const int id : folded)
        if (m_panes.contains(id)) Fold(id);
    return true;
}

void FramePanes::Unstack() {
    std::vector<std::vector<int>> groups;
    for (const PaneGroup& group : GetShippedPaneGroups())
        if (group.Edge == DockEdge::Bottom) groups.push_back(group.Panes);
    const auto isAway = [this](int id) {
        const QDockWidget* dock = m_panes.at(id).Dock;
        return dock->isHidden() && !dock->isFloating() &&
               m_site->dockWidgetArea(const_cast<QDockWidget*>(dock)) == Qt::BottomDockWidgetArea;
    };
    // The panes that the user sees there stay as they are until they are closed.
    for (size_t i = 0; i + 1 < groups.size(); ++i)
        if (!std::ranges::all_of(groups[i], isAway)) return;
    const auto getFirst = [&](size_t group) { return m_panes.at(groups[group].front()).Dock; };
    QDockWidget* shown = getFirst(groups.size() - 1);
    if (m_site->dockWidgetArea(shown) != Qt::BottomDockWidgetArea || shown->isFloating()) return;
    // No group is split off the pane with tabs, where Qt would make only further tabs.
    m_site->splitDockWidget(getFirst(0), shown, Qt::Horizontal);
    for (size_t i = 1; i + 1 < groups.size(); ++i)
        m_site->splitDockWidget(getFirst(i - 1), getFirst(i), Qt::Horizontal);
    for (const std::vector<int>& group : groups)
        for (const int id : group)
            if (id != group.front()) m_site->tabifyDockWidget(m_panes.at(group.front()).Dock, m_panes.at(id).Dock);
    m_site->SetUnstacked();
}

void FramePanes::Reset() {
    for (const auto& [id, pane] : m_panes) Unfold(id);
    m_site->Reset(m_shipped);
}
