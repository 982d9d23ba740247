#include "app/PaneTitle.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QStyleOption>
#include <QStylePainter>
#include <QToolButton>

#include "controls/Icons.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/Resources.h"
#include "resources/pictures.h"
#include "resources/strings/pane_titles.h"

namespace {

// PictureRoom is the room to the left of the name.
constexpr int PictureRoom = 32, ButtonSize = 20, Height = 24, Gap = 12;

void Describe(QToolButton& button, StringId name, int picture) {
    button.setText(ToQt(LoadStr(name)));
    button.setToolTip(button.text());
    button.setIcon(GetIcon(picture));
}

}  // namespace

PaneTitle::PaneTitle(QWidget& parent, State state, const Handlers& handlers) : QWidget(&parent) {
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(PictureRoom, 0, 2, 0);
    row->setSpacing(0);
    row->addStretch();
    m_pin = AddButton(handlers.Pin);
    m_float = AddButton(handlers.Float);
    m_close = AddButton(handlers.Close);
    SetState(state);
}

QToolButton* PaneTitle::AddButton(const std::function<void()>& handler) {
    auto* button = new QToolButton;
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::NoFocus);
    button->setFixedSize(ButtonSize, ButtonSize);
    if (handler) connect(button, &QToolButton::clicked, this, handler);
    layout()->addWidget(button);
    return button;
}

void PaneTitle::SetState(State state) {
    if (state == Folded)
        Describe(*m_pin, Str::UnfoldPane, Img::UnfoldPane);
    else
        Describe(*m_pin, Str::FoldPane, Img::FoldPane);
    Describe(*m_float, state == Floating ? Str::DockPaneAgain : Str::FloatPane, Img::FloatPane);
    Describe(*m_close, Str::HidePane, Img::Close);
    m_pin->setVisible(state != Floating);
    m_float->setVisible(state != Folded);
}

void PaneTitle::TakeHead(QWidget* head) {
    if (!(m_head = head)) return;
    static_cast<QHBoxLayout*>(layout())->insertWidget(0, head, 1);
    // The controls must fit between the edges of the title.
    for (QWidget* control : head->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
        control->setFixedHeight(Height - 2);
    ShareWidth();
}

QSize PaneTitle::sizeHint() const { return {layout()->sizeHint().width(), Height}; }

// The name is the first to be cut.
QSize PaneTitle::minimumSizeHint() const {
    const int name = layout()->contentsMargins().left() - PictureRoom;
    return {layout()->minimumSize().width() - name, Height};
}

void PaneTitle::ShareWidth() {
    const int name = m_head ? fontMetrics().horizontalAdvance(parentWidget()->windowTitle()) + Gap : 0;
    const int room = std::max(0, width() - minimumSizeHint().width());
    layout()->setContentsMargins(PictureRoom + std::min(name, room), 0, 2, 0);
    update();
}

void PaneTitle::paintEvent(QPaintEvent*) {
    QStyleOptionDockWidget option;
    option.initFrom(this);
    const QWidget* next = m_head && !m_head->isHidden() ? m_head.get() : m_pin->isHidden() ? m_float : m_pin;
    const int room = next->x() - PictureRoom;
    option.title = fontMetrics().elidedText(parentWidget()->windowTitle(), Qt::ElideRight, room);
    QStylePainter(this).drawControl(QStyle::CE_DockWidgetTitle, option);
}

bool PaneTitle::event(QEvent* event) {
    // The head may also come, go and grow while the title keeps its width.
    if (event->type() == QEvent::Resize || event->type() == QEvent::LayoutRequest) ShareWidth();
    return QWidget::event(event);
}

void DrawPaneFrame(QWidget& pane) {
    QPainter painter(&pane);
    painter.setPen(GetColors().FadedInk);
    painter.setBrush(pane.palette().window());
    painter.drawRect(pane.rect().adjusted(0, 0, -1, -1));
}
