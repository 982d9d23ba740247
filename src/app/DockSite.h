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
// Shown, and not behind another tab.
bool IsInFront(const QDockWidget& dock);

class DockSite : public QMainWindow {
public:
    DockSite(QWidget& projects, QWidget& parent);

    // `first` is its size until it has been shown, bounded to a fifth of the window's width and a third of its height.
    // The width counts at the sides, the height above and below.
    void Manage(QDockWidget& dock, QSize first, bool showsPages);
    // Its width or height at its edge.
    int GetExtent(QDockWidget& dock);
    void SetExtent(QDockWidget& dock, int extent);
    // The pane has come to its place: it takes the size that the user gave those it shares it with, or the largest that
    // they and it were shipped with.
    void Settle(QDockWidget& dock);
    // A pane for pages comes as a window of its own until the user has docked it. It leaves the form, the panes and the
    // upper rows of the project's tree in sight.
    void FloatPages(QDockWidget& dock);
    void Fit();
    void ToggleFloating(QDockWidget& dock);

    void Save(QDataStream& stream) const;
    bool Restore(QDataStream& stream);
    // Whether the layout is still of the time when what came below lay on what was there.
    bool IsStacked() const { return m_isStacked; }
    void SetUnstacked() { m_isStacked = false; }
    // To places that saveState gave, with none of the user's sizes.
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
    // With the tabs below it.
    QRect GetPlace(const QDockWidget& dock) const;
    // Panes with the same band stand in one column at a side, or in one row above or below.
    std::pair<Qt::DockWidgetArea, int> GetBand(QDockWidget& dock) const;
    int Measure(QDockWidget& dock) const;
    void Fit(Qt::Orientation direction);
    // Who stand beside each other above or below: as wide as the user made them, else as their contents need.
    void ShareRows();
    void NoteDraggedSizes();
    // A tab that is dragged off its row takes its pane along.
    bool TearOff(QTabBar& tabs, const QMouseEvent& move);

    std::map<QDockWidget*, Sizes> m_sizes;
    std::map<QDockWidget*, QSize> m_beforeDrag;
    // Shown for the first time, they are the last to give way, until the window gets smaller.
    QSet<QString> m_new;
    // What the panes leave to the projects; less where the user has dragged them further.
    QSize m_room;
    QTimer m_fitSoon;
    // Qt sends resize events while its layout is half built.
    bool m_resetting = false, m_isStacked = false;
};
