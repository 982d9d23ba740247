// Menus and the state of commands as plain data; the windows turn them into real ones.
#pragma once

#include <vector>

#include "platform/CString.h"

struct CMenu;

struct MenuItem {
    int Command = 0;  // 0: a separator, or a submenu when there are Items
    CString Text;     // with "&" before the access key and the shortcut's text behind a tab
    std::vector<MenuItem> Items;

    bool IsSeparator() const { return Command == 0 && Items.empty() && Text.empty(); }
};

struct CMenu {
    std::vector<MenuItem> Items;
};

// Takes out empty submenus and every separator that stands first, last or behind another.
void CleanUpMenu(CMenu& menu);

// The answer to "may this command run now?". Without an answer the command is greyed.
class CCmdUI {
public:
    explicit CCmdUI(int command) : m_nID(command) {}
    int m_nID;
    void Enable(bool on = true) { m_enabled = on; }
    void SetCheck(bool on) { m_checkable = true, m_checked = on; }
    void SetText(const CString& text) { m_text = text; }

    bool IsEnabled() const { return m_enabled; }
    bool IsCheckable() const { return m_checkable; }
    bool IsChecked() const { return m_checked; }
    const CString& GetText() const { return m_text; }

private:
    bool m_enabled = false, m_checkable = false, m_checked = false;
    CString m_text;
};
