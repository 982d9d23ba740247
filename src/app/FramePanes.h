// The middle of the main frame: the projects, the panes docked around them or floating, and at the edges the tabs of
// those that are auto-hidden. Panes go by their number (DockPane).
#pragma once

#include <QPointer>
#include <QWidget>
#include <functional>
#include <map>

#include "panes/DockPanes.h"

class DockSite;
class FoldedPane;
class QBoxLayout;
class QDockWidget;

class FramePanes : public QWidget {
public:
    // In the shipped arrangement.
    FramePanes(QWidget& projects, QWidget& frame);
    ~FramePanes() override;

    PaneContents& GetContents(int id) const { return *m_panes.at(id).Contents; }
    // The pane that the widget belongs to, be it in its title. Null: none.
    const PaneContents* FindWith(const QWidget* widget) const;
    // Also behind another tab, or auto-hidden.
    bool IsShown(int id) const;
    // Shows it in front, and opens an auto-hidden one.
    void Show(int id);
    void Hide(int id);
    // Hides a pane that is in sight, and brings any other into sight. True when it had not been shown.
    bool Toggle(int id);
    // The window is one in which a pane floats, or the frame.
    bool HasPaneIn(const QWidget* window) const;
    // What had the keys before a look at vouchers, as long as it is in sight.
    QWidget* GetLookedFrom() const { return m_lookedFrom && m_lookedFrom->isVisible() ? m_lookedFrom.get() : nullptr; }
    // Where panes float, on the screen.
    std::vector<QRect> GetFloating() const;

    // An item for each pane, checked while it is shown.
    QList<QAction*> GetListItems() const;
    std::function<void(const DockPane&)> OnChosen;
    void UpdateTabs();

    void Save(QDataStream& stream) const;
    // After false, Reset is due.
    bool Restore(QDataStream& stream);
    void Reset();

private:
    struct Slot {
        QDockWidget* Dock;  // hidden and empty while it is auto-hidden, and keeps its place
        PaneContents* Contents;
        QAction* Item;
        FoldedPane* Folded = nullptr;
    };
    void Create(const DockPane& pane);
    void Arrange();
    // In a layout of older days only: what is out of sight below comes beside what is there, no longer on it.
    void Unstack();
    void Fold(int id);
    void Unfold(int id);

    DockSite* m_site;
    std::map<int, Slot> m_panes;
    std::map<Qt::DockWidgetArea, QBoxLayout*> m_strips;
    QByteArray m_shipped;
    QPointer<QWidget> m_lookedFrom;
};
