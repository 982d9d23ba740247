// The window of an open project, one tab of the main frame: the project tree and the form of the selected entry.
//
// It is the project's one view: it keeps both up to date, and is the place where what the form holds is handed over,
// before another entry is selected, a command runs, or the project is saved or closed.
#pragma once

#include <QSplitter>
#include <memory>

#include "controls/CommandTarget.h"
#include "tree/Hints.h"
#include "tree/Observers.h"
#include "tree/WeakEntry.h"

class CProjectTree;
class CTreeFormView;

class ProjectWindow : public QSplitter, public ICommandTarget, private TreeView {
    Q_OBJECT

public:
    // The width in which a form can be worked with. Tree and panes give way to keep it.
    static constexpr int FormRoom = 660;

    explicit ProjectWindow(std::unique_ptr<CTreeDocument> document);
    ~ProjectWindow() override;

    CTreeDocument& GetDocument() const { return *m_document; }
    CProjectTree& GetTree() const { return *m_tree; }
    CTreeFormView& GetForm() const { return *m_form; }
    CTreeEntry* GetSelectedEntry() const { return m_selected.get(); }
    // The name of the project's file; its title while it has no file.
    CString GetName() const;
    // Whether there are unsaved changes, or something in the form that has not reached its entry.
    bool HasChanges() const;
    // From now on the program's selected entry is the one selected here.
    void Activate();
    // Selects the newest booking, so that the form, the panes and the tree explain each other.
    void SelectNewestBooking();
    // Sets the size and kind of letters that the options ask for.
    void ApplyTreeFont();
    // The tree ends where these windows, given on the screen, cover its upper or lower end.
    void KeepTreeInSight(const std::vector<QRect>& windows);

    // The selected entry is asked first, then its form. What the form holds is handed over before; when that is
    // refused, an exception stops the command.
    bool OnCommand(int command) override;
    bool OnUpdateCommandUI(CCmdUI& state) override;

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void OnUpdate(const Hint& hint) override;
    bool IsInputValid() override;
    bool CommitInput() override;
    std::unique_ptr<CTreeEntry> GetTyped() const override;
    void OnModified(const Hint& hint);
    void OnDelete(const CTreeEntry& entry);
    void OnRebuild();
    void OnMark(const Hint& hint);

    void ShowEntry(CTreeEntry& entry);
    void ShowInstead(CTreeEntry& entry);
    void ShowForm(CTreeEntry& entry);
    bool FormHasFocus() const;
    void FocusForm();
    void RenewPreview();
    bool IsActive() const;
    CTreeEntry* GetEntryFor(int command) const;

    std::unique_ptr<CTreeDocument> m_document;
    WeakEntry<> m_selected;
    CProjectTree* m_tree;
    CTreeFormView* m_form = nullptr;
    int m_treeWidth, m_formRoom = FormRoom;  // as the user wants them
    bool m_moving = false;                   // the entry that is being deleted comes back elsewhere
    Notice<CTreeDocument>::Subscription m_documentChanged;
};
