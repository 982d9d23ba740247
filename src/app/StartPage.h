// What the main frame shows while no project is open.
#pragma once

#include <QWidget>

class StartPage : public QWidget {
public:
    using QWidget::QWidget;

protected:
    void paintEvent(QPaintEvent* event) override;
};
