// A toolbar whose buttons the user arranges: in the customising dialog, or by dragging them.
#pragma once

#include <QMimeData>
#include <QToolBar>
#include <optional>

#include "layout_defaults/ToolbarState.h"
#include "platform/Resources.h"

class FrameToolbars;
struct DraggedButton;

class CommandBar : public QToolBar {
    Q_OBJECT

public:
    static constexpr int IconSize = 22, LargeIconSize = 32;

    CommandBar(FrameToolbars& owner, ToolbarResource resource);

    int GetId() const { return m_resource.Id; }
    const std::vector<ToolbarButton>& GetButtons() const { return m_buttons; }
    // Passes over unknown and repeated commands, and separators that part nothing.
    void SetButtons(const std::vector<ToolbarButton>& buttons);
    // Restores the buttons of the bar's resource.
    void Reset();

    // Puts the command before the button at this index; if it is on the bar already, it moves there.
    void Insert(int command, int before);
    void Move(int index, int before);
    void Remove(int index);
    // Shows or hides the button. A button of the bar's resource that was taken off comes back.
    void ShowButton(int command, bool on);
    void Drop(const DraggedButton& dragged, int before);

    // Ends the bar with the list that shows and hides its buttons.
    void AddButtonList();
    // Drags a button. If it is dropped where nothing takes it, it leaves its bar. A separator has no action.
    static void Drag(QWidget& source, std::unique_ptr<DraggedButton> dragged, const QAction* action);

Q_SIGNALS:
    void ButtonsChanged();
    // The button at this index was clicked while customising, or has just been put there.
    void ButtonChosen(int index);

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    // Where a drop lands: before this index, at this line.
    struct Gap {
        int Before;
        QRect Line;
    };

    void Rebuild();
    void Put(ToolbarButton button, int before);
    void FillButtonList(QMenu& menu);
    bool OnMouse(const QWidget& button, const QMouseEvent& event);
    Gap FindGap(QPoint position) const;
    // -1 when the command is not on the bar.
    int Find(int command) const;

    FrameToolbars& m_owner;
    const ToolbarResource m_resource;
    std::vector<ToolbarButton> m_buttons;
    // The buttons in sight, each with its index in m_buttons.
    std::vector<std::pair<QAction*, int>> m_shown;
    QAction* m_buttonList = nullptr;
    QAction* m_room;  // for a drop on an empty bar
    QWidget* m_dropMark;
    std::optional<QPoint> m_pressedAt;
};

// What a drag carries. It means nothing to another program.
struct DraggedButton : QMimeData {
    static constexpr QLatin1StringView Format{"application/x-kalu-toolbar-button"};

    explicit DraggedButton(int command, CommandBar* from = nullptr, int index = 0)
        : Command(command), From(from), Index(index) {
        setData(Format, {});
    }

    int Command;
    CommandBar* From;  // null: from the list of commands
    int Index;
};
