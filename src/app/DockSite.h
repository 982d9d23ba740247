// The projects with the docked panes around them. Each pane has the size that the user gave it, whatever else is shown
// or hidden; in a small window the panes give way, and come back when it grows.
#pragma once

#include <QMainWindow>
#include <QSet>
#include <QTimer>
#include <map>

inline bool IsSide(Qt::DockWidgetArea edge) {
    return edge == Qt::LeftDockWidgetArea || edge == Qt::RightDockWidgetArea;
}
// Whether the pane is shown, and not behind another tab.
bool IsInFront(const QDockWidget& dock);

class DockSite : public QMainWindow {
public:
    DockSite(QWidget& projects, QWidget& parent);

    // `first` is the pane's size when it is shown for the first time, bounded to a fifth of the window's width and a
    // third of its height. The width counts at the sides, the height above and below.
    void Manage(QDockWidget& dock, QSize first, bool showsPages);
    // The width of a pane at a side, the height of one above or below.
    int GetExtent(QDockWidget& dock);
    void SetExtent(QDockWidget& dock, int extent);
    // Call it when the pane has come to its place. The pane takes the size that the user gave to those it shares the
    // place with, or else the largest that they and the pane were shipped with.
    void Settle(QDockWidget& dock);
    // A pane for pages floats in a window of its own until the user has docked it. That window leaves the form, the
    // panes and the upper rows of the project's tree in sight.
    void FloatPages(QDockWidget& dock);
    void Fit();
    void ToggleFloating(QDockWidget& dock);

    void Save(QDataStream& stream) const;
    bool Restore(QDataStream& stream);
    // Whether the layout is an old one, in which the groups of panes at the bottom lay one above the other.
    bool IsStacked() const { return m_isStacked; }
    void SetUnstacked() { m_isStacked = false; }
    // Restores the places that saveState gave, and drops the user's sizes.
    void Reset(const QByteArray& state);

    QMenu* createPopupMenu() override;

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    struct Sizes {
        QSize First, Wanted{0, 0};  // 0: not shown there yet
        int InRow = 0;              // the width that the user gave it beside others above or below; 0: none
        bool ShowsPages = false;
    };
    std::vector<QDockWidget*> GetDocksInFront() const;
    // The pane's place, with the tabs below it.
    QRect GetPlace(const QDockWidget& dock) const;
    // Panes with the same band stand in one column at a side, or in one row above or below.
    std::pair<Qt::DockWidgetArea, int> GetBand(QDockWidget& dock) const;
    int Measure(QDockWidget& dock) const;
    void Fit(Qt::Orientation direction);
    // Panes side by side in a row above or below get the width that the user gave them, else what their contents need.
    void ShareRows();
    void NoteDraggedSizes();
    // A tab that is dragged off its row takes its pane along.
    bool TearOff(QTabBar& tabs, const QMouseEvent& move);

    std::map<QDockWidget*, Sizes> m_sizes;
    std::map<QDockWidget*, QSize> m_beforeDrag;
    // Panes that are shown for the first time. They are the last to give way, until the window gets smaller.
    QSet<QString> m_new;
    // The room that the panes leave to the projects; less where the user has dragged the panes further.
    QSize m_room;
    QTimer m_fitSoon;
    // Qt sends resize events while its layout is half built.
    bool m_resetting = false, m_isStacked = false;
};
