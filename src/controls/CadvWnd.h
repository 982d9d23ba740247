// The base of windows that draw all of themselves: the picture of a voucher, a chart.
#pragma once

#include <QWidget>

class CadvWnd : public QWidget {
public:
    explicit CadvWnd(QWidget* parent = nullptr);

    // Without a background of its own, the window has the colour of the look's lists and edits.
    void SetBackground(const QColor& color) { m_background = color; }
    void Redraw() { update(); }

protected:
    virtual void Draw(QPainter& painter, const QRect& rect) = 0;

private:
    void paintEvent(QPaintEvent*) override;

    QColor m_background;
};
