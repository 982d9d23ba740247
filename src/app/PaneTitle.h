// The title of a pane: its picture and name, the head of its contents, the pin, and buttons to float and to close it.
// Mouse events go on to the pane, which is dragged by its title.
#pragma once

#include <QPointer>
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
    // Null: the contents have none.
    void TakeHead(QWidget* head);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    void paintEvent(QPaintEvent*) override;
    bool event(QEvent* event) override;

private:
    QToolButton* AddButton(const std::function<void()>& handler);
    void ShareWidth();

    QPointer<QWidget> m_head;
    QToolButton *m_pin, *m_float, *m_close;
};

// For a pane that lies over something else: it floats, or it is auto-hidden and open.
void DrawPaneFrame(QWidget& pane);
