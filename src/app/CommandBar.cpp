#include "app/CommandBar.h"

#include <QDrag>
#include <QToolButton>
#include <QWindow>

#include "app/FrameToolbars.h"
#include "controls/Icons.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "resources/strings/customize.h"

namespace {

// The line that shows where a drop lands, in the accent colour of the present look.
class DropMark : public QWidget {
public:
    using QWidget::QWidget;

protected:
    void paintEvent(QPaintEvent*) override { QPainter(this).fillRect(rect(), GetColors().Accent); }
};

// Tells a drag that was let go from one that Escape has ended.
class ReleaseWatch : public QObject {
public:
    // The filter is installed only once the drag runs: the drag swallows the events, and the filter installed last gets
    // them first.
    ReleaseWatch() {
        QTimer::singleShot(0, this, [this] { qApp->installEventFilter(this); });
    }
    bool WasReleased() const { return m_released; }

protected:
    bool eventFilter(QObject*, QEvent* event) override {
        m_released |= event->type() == QEvent::MouseButtonRelease;
        return false;
    }

private:
    bool m_released = false;
};

// The picture that follows the pointer: the command as a button shows it.
QPixmap GetDragPicture(const QAction* action) {
    if (action && !action->icon().isNull()) return action->icon().pixmap(CommandBar::IconSize);
    QLabel name(action ? action->text() : ToQt(LoadStr(Str::CustomizeSeparator)));
    name.setMargin(3);
    return name.grab();
}

const DraggedButton* GetDragged(const QDropEvent& event) {
    return dynamic_cast<const DraggedButton*>(event.mimeData());
}

}  // namespace

CommandBar::CommandBar(FrameToolbars& owner, ToolbarResource resource)
    : QToolBar(ToQt(LoadStr(resource.Title))),
      m_owner(owner),
      m_resource(std::move(resource)),
      m_dropMark(new DropMark(this)) {
    setObjectName(QString::number(GetId()));
    setAcceptDrops(true);
    m_dropMark->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_dropMark->hide();
    auto* room = new QWidget;
    room->setFixedSize(30, 30);
    m_room = addWidget(room);
}

// The buttons

void CommandBar::SetButtons(const std::vector<ToolbarButton>& buttons) {
    m_buttons.clear();
    for (const ToolbarButton& button : buttons) {
        if (button.Command ? m_owner.GetAction(button.Command) && Find(button.Command) < 0
                           : !m_buttons.empty() && m_buttons.back().Command)
            m_buttons.push_back(button);
    }
    if (!m_buttons.empty() && !m_buttons.back().Command) m_buttons.pop_back();
    Rebuild();
}

void CommandBar::Reset() {
    std::vector<ToolbarButton> buttons;
    for (const int command : m_resource.Commands) buttons.push_back({command});
    SetButtons(buttons);
}

int CommandBar::Find(int command) const {
    const auto found = std::ranges::find(m_buttons, command, &ToolbarButton::Command);
    return command && found != m_buttons.end() ? int(found - m_buttons.begin()) : -1;
}

void CommandBar::Put(ToolbarButton button, int before) {
    before = std::clamp(before, 0, int(m_buttons.size()));
    m_buttons.insert(m_buttons.begin() + before, button);
    Rebuild();
    Q_EMIT ButtonChosen(before);
}

void CommandBar::Insert(int command, int before) {
    const int index = Find(command);
    if (index < 0) return Put({command}, before);
    m_buttons[index].Hidden = false;
    Move(index, before);
}

void CommandBar::Move(int index, int before) {
    const ToolbarButton button = m_buttons.at(index);
    m_buttons.erase(m_buttons.begin() + index);
    Put(button, before > index ? before - 1 : before);
}

void CommandBar::Remove(int index) {
    if (index < 0 || index >= std::ssize(m_buttons)) return;
    m_buttons.erase(m_buttons.begin() + index);
    Rebuild();
}

void CommandBar::ShowButton(int command, bool on) {
    if (const int index = Find(command); index >= 0) {
        m_buttons[index].Hidden = !on;
        Rebuild();
    } else if (on) {
        Put({command}, int(std::ranges::find(m_resource.Commands, command) - m_resource.Commands.begin()));
    }
}

void CommandBar::Rebuild() {
    for (const auto& [action, index] : std::exchange(m_shown, {})) {
        removeAction(action);
        if (action->isSeparator()) delete action;
    }
    const auto show = [this](QAction* action, int index) {
        m_shown.emplace_back(action, index);
        widgetForAction(action)->installEventFilter(this);
    };
    // A separator shows only between two buttons in sight.
    std::optional<int> separator;
    for (int i = 0; i < std::ssize(m_buttons); ++i) {
        const auto [command, hidden] = m_buttons[i];
        if (hidden) continue;
        if (!command) {
            if (!m_shown.empty()) separator = i;
            continue;
        }
        if (separator) show(insertSeparator(m_buttonList), *separator);
        separator.reset();
        insertAction(m_buttonList, m_owner.GetAction(command));
        show(m_owner.GetAction(command), i);
    }
    m_room->setVisible(m_shown.empty());
    Q_EMIT ButtonsChanged();
}

bool CommandBar::event(QEvent* event) {
    // Qt does not fit a floating bar to its buttons.
    if (event->type() == QEvent::LayoutRequest && isFloating()) resize(sizeHint());
    // A floating bar must not take the focus: keys, "Copy" and "Paste" belong to the form. Qt sets the flags anew at
    // every drag.
    if (event->type() == QEvent::Show && isFloating()) windowHandle()->setFlag(Qt::WindowDoesNotAcceptFocus);
    return QToolBar::event(event);
}

// The list at the end

void CommandBar::AddButtonList() {
    auto* menu = new QMenu(this);
    connect(menu, &QMenu::aboutToShow, this, [this, menu] { FillButtonList(*menu); });
    auto* button = new QToolButton;
    connect(button, &QToolButton::clicked, menu,
            [button, menu] { menu->popup(button->mapToGlobal(button->rect().bottomLeft())); });
    button->setAutoRaise(true);
    connect(this, &QToolBar::iconSizeChanged, button, &QToolButton::setIconSize);
    button->setFocusPolicy(Qt::NoFocus);
    button->setIcon(GetIcon(Img::ButtonList));
    button->setToolTip(ToQt(LoadStr(Str::ShowOrHideButtons)));
    button->installEventFilter(this);
    m_buttonList = addWidget(button);
}

void CommandBar::FillButtonList(QMenu& menu) {
    menu.clear();
    std::vector<ToolbarButton> offered = m_buttons;
    for (const int command : m_resource.Commands)
        if (Find(command) < 0) offered.push_back({.Command = command, .Hidden = true});
    for (const auto [command, hidden] : offered) {
        if (!command) continue;
        // The item has no picture, which would stand in the place of the tick.
        QAction* item = menu.addAction(m_owner.GetAction(command)->text());
        item->setCheckable(true);
        item->setChecked(!hidden);
        connect(item, &QAction::triggered, this, [this, command](bool on) { ShowButton(command, on); });
    }
    m_owner.AddCustomizeItem(menu);
}

// Dragging

bool CommandBar::eventFilter(QObject* receiver, QEvent* event) {
    switch (event->type()) {
        case QEvent::ToolTip:
            return !m_owner.GetSwitches().Tooltips;
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
        case QEvent::MouseMove:
        case QEvent::MouseButtonRelease:
            return OnMouse(*static_cast<QWidget*>(receiver), *static_cast<QMouseEvent*>(event));
        default:
            return false;
    }
}

bool CommandBar::OnMouse(const QWidget& button, const QMouseEvent& event) {
    const auto shown = std::ranges::find(m_shown, &button, [this](auto& item) { return widgetForAction(item.first); });
    if (shown == m_shown.end()) return false;
    const auto [action, index] = *shown;

    if (event.type() == QEvent::MouseMove) {
        if (!m_pressedAt || !(event.buttons() & Qt::LeftButton)) return false;
        if ((event.pos() - *m_pressedAt).manhattanLength() < QApplication::startDragDistance()) return true;
        m_pressedAt.reset();
        Drag(*this, std::make_unique<DraggedButton>(m_buttons[index].Command, this, index),
             action->isSeparator() ? nullptr : action);
        return true;
    }
    if (event.button() != Qt::LeftButton) return false;
    const bool wasPressed = std::exchange(m_pressedAt, {}).has_value();
    if (event.type() == QEvent::MouseButtonRelease) return wasPressed;
    // Any other modifier may be held with Alt: many desktops keep Alt alone for moving windows.
    if (!(event.modifiers() & Qt::AltModifier) && !m_owner.IsCustomizing()) return false;
    m_pressedAt = event.pos();
    Q_EMIT ButtonChosen(index);
    return true;
}

void CommandBar::Drag(QWidget& source, std::unique_ptr<DraggedButton> dragged, const QAction* action) {
    CommandBar* const from = dragged->From;
    const int index = dragged->Index;
    // The drag starts from the window: a list that starts one also moves its own rows.
    auto* drag = new QDrag(source.window());
    drag->setMimeData(dragged.release());
    drag->setPixmap(GetDragPicture(action));
    // The picture stays clear of the pointer, so that the mark of the drop can be seen.
    drag->setHotSpot({-18, -18});
    if (from) drag->setDragCursor(GetCommandIcon(Cmd::Delete).pixmap(IconSize), Qt::IgnoreAction);
    const ReleaseWatch watch;
    const bool taken = drag->exec(from ? Qt::MoveAction : Qt::CopyAction) != Qt::IgnoreAction;
    if (from && !taken && watch.WasReleased()) from->Remove(index);
}

void CommandBar::Drop(const DraggedButton& dragged, int before) {
    if (dragged.From == this) return Move(dragged.Index, before);
    if (dragged.From) dragged.From->Remove(dragged.Index);
    Insert(dragged.Command, before);
}

CommandBar::Gap CommandBar::FindGap(QPoint position) const {
    const bool across = orientation() == Qt::Horizontal;
    const auto lineAt = [across](const QRect& box, bool behind) {
        return across ? QRect(behind ? box.right() : box.left() - 1, box.top(), 2, box.height())
                      : QRect(box.left(), behind ? box.bottom() : box.top() - 1, box.width(), 2);
    };
    // The nearest side of a button: a bar that is too long for its place opens into several rows.
    Gap nearest{int(m_buttons.size()), lineAt(rect().adjusted(12, 4, -4, -4), false)};
    int least = std::numeric_limits<int>::max();
    for (const auto& [action, index] : m_shown) {
        const QWidget* button = widgetForAction(action);
        if (button->isHidden()) continue;
        for (const bool behind : {false, true}) {
            const QRect line = lineAt(button->geometry(), behind);
            const int distance = (line.center() - position).manhattanLength();
            if (distance >= least) continue;
            least = distance;
            nearest = {index + behind, line};
        }
    }
    return nearest;
}

void CommandBar::dragEnterEvent(QDragEnterEvent* event) {
    if (GetDragged(*event)) event->acceptProposedAction();
}

void CommandBar::dragMoveEvent(QDragMoveEvent* event) {
    m_dropMark->setGeometry(FindGap(event->position().toPoint()).Line);
    m_dropMark->raise();
    m_dropMark->show();
    event->acceptProposedAction();
}

void CommandBar::dragLeaveEvent(QDragLeaveEvent*) { m_dropMark->hide(); }

void CommandBar::dropEvent(QDropEvent* event) {
    m_dropMark->hide();
    const DraggedButton* dragged = GetDragged(*event);
    if (!dragged) return;
    Drop(*dragged, FindGap(event->position().toPoint()).Before);
    event->acceptProposedAction();
}
