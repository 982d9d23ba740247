#include "charts/Diagramm_Window.h"

#include <QMouseEvent>
#include <QPainter>

#include "controls/Look.h"
#include "controls/WindowDC.h"

DiagrammWindow::DiagrammWindow(CXYDiagramm& chart, QWidget* parent) : CadvWnd(parent), m_chart(chart) {
    setMouseTracking(true);
}

void DiagrammWindow::Draw(QPainter& painter, const QRect& rect) {
    const LookColors& colors = GetColors();
    // The curves can still be followed behind the legend.
    QColor backing = colors.Row;
    backing.setAlphaF(0.85f);
    m_chart.Look = {.Dark = colors.Row.lightness() < colors.Ink.lightness(),
                    .Ink = ToColorRef(colors.Ink),
                    .FadedInk = ToColorRef(colors.FadedInk),
                    .Faint = ToColorRef(colors.Border),
                    .Backing = ToColorRef(backing)};
    WindowDC dc(painter);
    m_chart.Paint(dc, {rect.x(), rect.y(), rect.x() + rect.width(), rect.y() + rect.height()});
    // The pointer comes back when the chart has become empty: there is no line to stand for it.
    if (m_chart.CursorAktiv && !m_chart.IsInZeichenflaeche(m_pointer)) ShowCursor(false);
}

void DiagrammWindow::mouseMoveEvent(QMouseEvent* event) {
    m_pointer = {event->pos().x(), event->pos().y()};
    m_chart.CursorX = m_pointer.x;
    ShowCursor(m_chart.IsInZeichenflaeche(m_pointer));
}

void DiagrammWindow::ShowCursor(bool on) {
    const bool wasOn = std::exchange(m_chart.CursorAktiv, on);
    if (on != wasOn) setCursor(on ? Qt::BlankCursor : Qt::ArrowCursor);
    if (on || wasOn) Redraw();
}
