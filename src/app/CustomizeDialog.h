// Puts the commands of the menus on the toolbars. It is modeless, and every change shows on the bars at once.
#pragma once

#include <QDialog>

#include "platform/Resources.h"

class CommandBar;
class FrameToolbars;
class QGridLayout;
class QLabel;
class QLayout;
class QListWidget;
class QPushButton;

class CustomizeDialog : public QDialog {
public:
    CustomizeDialog(FrameToolbars& toolbars, QWidget* parent);

private:
    class ButtonList;

    void CreateLists(QGridLayout& grid);
    void CreateButtons(QGridLayout& grid);
    QLayout* CreateSwitches();
    template <class Action>
    QPushButton* CreateButton(StringId text, Action action);
    void Follow(CommandBar& bar, int row);

    CommandBar& GetBar() const;
    void ShowCommands();
    void ShowButtons();
    void EnableButtons();
    // Adds the command behind the marked button.
    void Add(int command);

    FrameToolbars& m_toolbars;
    QListWidget *m_menus, *m_bars;
    ButtonList *m_commands, *m_buttons;
    QLabel* m_buttonsLabel = nullptr;
    QPushButton *m_remove = nullptr, *m_up = nullptr, *m_down = nullptr;
};
