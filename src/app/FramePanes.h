// The middle of the main frame: the projects, the panes docked around them or floating, and at the edges the tabs of
// auto-hidden panes. Panes go by their number (DockPane).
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
    // Begins with the shipped arrangement.
    FramePanes(QWidget& projects, QWidget& frame);
    ~FramePanes() override;

    PaneContents& GetContents(int id) const { return *m_panes.at(id).Contents; }
    // The pane that the widget belongs to, be it in its title. Null: none.
    const PaneContents* FindWith(const QWidget* widget) const;
    // Whether the pane is shown, be it behind another tab or auto-hidden.
    bool IsShown(int id) const;
    // Shows the pane in front, and opens an auto-hidden one.
    void Show(int id);
    void Hide(int id);
    // Hides a pane that is in sight, and brings any other into sight. True when it had not been shown.
    bool Toggle(int id);
    // Whether the window is the frame, or one in which a pane floats.
    bool HasPaneIn(const QWidget* window) const;
    // The widget that had the focus before a look at vouchers; null when it is no longer in sight.
    QWidget* GetLookedFrom() const { return m_lookedFrom && m_lookedFrom->isVisible() ? m_lookedFrom.get() : nullptr; }
    // The places of the floating panes on the screen.
    std::vector<QRect> GetFloating() const;

    // An item for each pane, checked while it is shown.
    QList<QAction*> GetListItems() const;
    std::function<void(const DockPane&)> OnChosen;
    void UpdateTabs();

    void Save(QDataStream& stream) const;
    // When this is false, the caller must call Reset.
    bool Restore(QDataStream& stream);
    void Reset();

private:
    struct Slot {
        QDockWidget* Dock;  // hidden and empty while the pane is auto-hidden, but keeps its place
        PaneContents* Contents;
        QAction* Item;
        FoldedPane* Folded = nullptr;
    };
    void Create(const DockPane& pane);
    void Arrange();
    // For old layouts only: puts hidden groups at the bottom side by side, where they lay one above the other.
    void Unstack();
    void Fold(int id);
    void Unfold(int id);

    DockSite* m_site;
    std::map<int, Slot> m_panes;
    std::map<Qt::DockWidgetArea, QBoxLayout*> m_strips;
    QByteArray m_shipped;
    QPointer<QWidget> m_lookedFrom;
};
