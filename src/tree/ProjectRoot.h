// The root of a project: what has to happen around its file, which the document below knows nothing of.
#pragma once

#include "tree/CTreeEntry.h"

class ProjectRoot : public CTreeEntry {
public:
    // The tree has been read and has its identities: fills in missing numbers, and applies the filter.
    virtual void AfterReading() {}
    // A file was opened, and not only read as a pattern: starts the jobs that look through the project.
    virtual void AfterOpening() {}
    // Something in the tree has changed; called once for many changes in a row.
    virtual void AfterChanges() {}
    // Sets the stamp of the program's version.
    virtual void BeforeSaving() {}
    // The project is safe on disk: runs the exports that belong to every save.
    virtual void AfterSaving() {}
};
