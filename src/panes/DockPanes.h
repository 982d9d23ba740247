// The docking panes of the main frame: which there are, and where their contents come from.
#pragma once

#include <QWidget>
#include <functional>
#include <source_location>
#include <span>

#include "controls/Edits.h"
#include "platform/Resources.h"

class CTreeEntry;

// What a pane shows.
class PaneContents : public QWidget {
    Q_OBJECT

public:
    using QWidget::QWidget;
    // Reads everything anew for the project of the selected entry: now, or once the pane can be seen.
    void Renew();
    void SetSeen(bool on);
    // Whether the pane is neither hidden nor behind another tab.
    bool IsSeen() const { return m_seen; }
    virtual void Clear() {}
    // For panes that follow the selection: what they show from now on.
    virtual void ShowEntry(CTreeEntry& /*entry*/) {}
    // Shows what is found for the text. With an empty text, the caret waits in the search field.
    virtual void StartSearch(const CString& /*text*/) {}

    // Says what the contents are about, or has the controls that choose that. It stands in the pane's title beside the
    // name: a low pane has no line to spare.
    QWidget* GetHead() const { return m_head; }
    // Whether the pane shows whole pages: no row beside a form is high enough for one.
    virtual bool ShowsPages() const { return false; }
    // After a look at such a pane, typing goes on in the field that had the focus before.
    bool IsOnlyLookedAt() const { return property(OnlyLookedAt).isValid(); }

    QSize sizeHint() const override { return {280, 180}; }

protected:
    virtual void Refill() {}

    QWidget* m_head = nullptr;

private:
    bool m_seen = false, m_stale = false;
};

// What else happens once a command has shown a pane.
enum class AfterShowing { Nothing, SelectEntry, Refresh, RefreshAndSelectEntry };

struct DockPane {
    int Id;  // Pane::…, which is also its picture
    StringId Title;
    int Command;  // shows and hides it; 0: none does
    AfterShowing Then = AfterShowing::Nothing;
};

std::span<const DockPane> GetDockPanes();

// Gives a pane its contents: one object at the head of the file that has them.
//     const RegisterPane g_pane(Pane::Meldungen, [] { return new CMeldungen; });
class RegisterPane {
public:
    using Factory = std::function<PaneContents*()>;
    RegisterPane(int id, Factory create, std::source_location where = std::source_location::current());
    static PaneContents* CreateContents(int id);
};
