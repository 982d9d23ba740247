// An auto-hidden pane: a tab at an edge of the window, and the panel that it opens over the project until the focus
// leaves it.
#pragma once

#include <QPointer>
#include <QWidget>

#include "app/PaneTitle.h"

class DockSite;
class PaneContents;
class QAbstractButton;
class QDockWidget;

class FoldedPane : public QWidget {
public:
    // Borrows the dock's contents until Release.
    FoldedPane(QDockWidget& dock, DockSite& site, const PaneTitle::Handlers& handlers);
    // Gives the contents back, and deletes the panel and its tab.
    void Release();

    // The tab, for the strip at the pane's edge.
    QAbstractButton& GetTab() const { return *m_tab; }
    bool IsOpen() const { return !isHidden(); }
    void Open();
    void Close();

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent*) override;

private:
    void Place();
    void DragTo(const QPoint& pointer);
    // Whether the user has turned to something outside of this pane. Menus, toolbars and dialogs may be about the pane.
    bool IsElsewhere(const QWidget* widget) const;

    QDockWidget& m_dock;
    DockSite& m_site;
    PaneContents& m_contents;
    const Qt::DockWidgetArea m_edge;
    QAbstractButton* m_tab;
    QWidget* m_grip;
    QPointer<QWidget> m_focusBefore;
};

// The first control that Tab would lead to, else `contents` itself.
QWidget& FindFocusTaker(QWidget& contents);
