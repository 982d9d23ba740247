// The title of a pane: its picture and name, the pin, and buttons to float and to close it. It leaves the mouse to the
// pane, which is dragged by it.
#pragma once

#include <QWidget>
#include <functional>

class QToolButton;

class PaneTitle : public QWidget {
public:
    enum State { Docked, Floating, Folded };
    struct Handlers {
        std::function<void()> Pin, Float = {}, Close;
    };

    // Name and picture are those of the parent.
    PaneTitle(QWidget& parent, State state, const Handlers& handlers);
    void SetState(State state);

protected:
    void paintEvent(QPaintEvent*) override;
    void changeEvent(QEvent* event) override;

private:
    QToolButton* AddButton(const std::function<void()>& handler);

    State m_state;
    QToolButton *m_pin, *m_float, *m_close;
};

// For a pane that lies over something else: it floats, or it is auto-hidden and open.
void DrawPaneFrame(QWidget& pane);
