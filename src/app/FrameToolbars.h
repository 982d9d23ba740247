// The toolbars of the main frame: the commands that can stand on them, and their buttons and switches in the settings.
// Their places, and whether they are shown, belong to the frame's layout.
#pragma once

#include <QObject>
#include <QPointer>
#include <map>
#include <vector>

#include "platform/Menu.h"

class CMainFrame;
class CommandBar;
class QAction;
class QDialog;
class QMenu;

class FrameToolbars : public QObject {
    Q_OBJECT

public:
    struct Switches {
        bool Tooltips = true, ShortcutKeys = true, LargeIcons = false;
    };
    struct MenuCommands {
        QString Title;
        std::vector<int> Commands;
    };

    // Adds the bars with their stored buttons to the frame, which owns them and this object.
    explicit FrameToolbars(CMainFrame& frame);

    // Called at the exit: stores the program's version, and the buttons if the layout is saved.
    void Save() const;
    // Restores the shipped buttons and switches.
    void Reset();

    const std::vector<CommandBar*>& GetBars() const { return m_bars; }
    const std::vector<MenuCommands>& GetMenus() const { return m_menus; }
    // What a button of this command shows and does. Null for a command that can stand on no bar.
    QAction* GetAction(int command) const;

    const Switches& GetSwitches() const { return m_switches; }
    // The switches are stored at once.
    void SetSwitches(const Switches& switches);

    // Opens the dialog for customising, or brings it to the front.
    void Customize();
    // While that dialog is open, buttons are dragged and not pressed.
    bool IsCustomizing() const;
    // Ends a menu with the item that opens the dialog.
    void AddCustomizeItem(QMenu& menu) const;

Q_SIGNALS:
    void SwitchesChanged();

private:
    struct Command {
        QAction* Action;
        QString Key;  // as its menu item spells it
    };

    void AddCommands(const std::vector<MenuItem>& items, const QString& submenu);
    void Load();
    void StoreButtons() const;
    void ApplySwitches();

    CMainFrame& m_frame;
    std::vector<CommandBar*> m_bars;
    std::vector<MenuCommands> m_menus;
    std::map<int, Command> m_commands;
    Switches m_switches;
    QAction *m_separator, *m_customize;
    QPointer<QDialog> m_dialog;
};
