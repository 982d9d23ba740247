// What the views of a project are told.
#pragma once

#include <memory>

class CTreeEntry;

struct Hint {
    enum Code {
        Modify = 1,       // the entry changed: its row, and every form that shows it but the sender's
        AddBehind = 2,    // the new entry stands in Parent behind Predecessor
        AddChild = 3,     // the new entry is the first child of Parent
        Delete = 4,       // before the entry leaves
        Mark = 5,         // select the entry
        Rebuild = 6,      // the whole tree, from the root
        DropBegins = 10,  // the entry that leaves next comes back at once in another place
        DropEnds = 11,
        RefillChildren = 12,  // of the selected entry, or of Entry
        NewImages = 13,       // every row may look different: pictures, texts
    };
    Code What;
    CTreeEntry* Entry = nullptr;
    CTreeEntry* Parent = nullptr;
    CTreeEntry* Predecessor = nullptr;
    bool Activate = false;  // the form gets the focus
    bool GoTo = false;      // the row gets the focus, as by a click
    bool Open = false;      // the row is opened
    const void* Sender = nullptr;
};

// A window that shows a project, with its tree and the form of the selected entry.
class TreeView {
public:
    virtual ~TreeView() = default;
    virtual void OnUpdate(const Hint& hint) = 0;
    // The form checks its input; CommitInput also hands it to the entry. False: it refuses, and has told the user why.
    virtual bool IsInputValid() { return true; }
    virtual bool CommitInput() { return true; }
    // A copy of the entry that is being edited, with what is typed; null when nothing is.
    virtual std::unique_ptr<CTreeEntry> GetTyped() const;
};
