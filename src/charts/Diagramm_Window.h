// A chart on the screen: in the colours of the look, and with its read-out under the pointer.
#pragma once

#include "charts/CXYDiagramm.h"
#include "controls/CadvWnd.h"

class DiagrammWindow : public CadvWnd {
public:
    // The chart outlives the window.
    explicit DiagrammWindow(CXYDiagramm& chart, QWidget* parent = nullptr);

    const CXYDiagramm& GetChart() const { return m_chart; }

private:
    void Draw(QPainter& painter, const QRect& rect) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent*) override { ShowCursor(false); }
    void hideEvent(QHideEvent*) override { ShowCursor(false); }
    void ShowCursor(bool on);

    CXYDiagramm& m_chart;
    CPoint m_pointer;
};
