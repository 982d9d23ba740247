// The window of an open project, one tab of the main frame: the project tree and the form of the selected entry.
//
// Commands reach the tree, the selected entry and its form through it. What is being entered is taken over before one
// runs; when that is refused, an exception stops the command.
#pragma once

#include <QSplitter>
#include <memory>

#include "app/CommandTarget.h"
#include "tree/WeakEntry.h"

class CTreeDocument;

class ProjectWindow : public QSplitter, public ICommandTarget {
    Q_OBJECT

public:
    explicit ProjectWindow(std::unique_ptr<CTreeDocument> document);
    ~ProjectWindow() override;

    CTreeDocument& GetDocument() const { return *m_document; }
    // From now on the program's selected entry is the one selected here.
    void Activate();

    bool OnCommand(int command) override;
    bool OnUpdateCommandUI(CCmdUI& state) override;

private:
    std::unique_ptr<CTreeDocument> m_document;
    WeakEntry<> m_selected;
};
