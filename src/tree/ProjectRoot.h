// The root of a project: what has to happen around its file, which the document below knows nothing of.
#pragma once

#include "tree/CTreeEntry.h"

class ProjectRoot : public CTreeEntry {
public:
    // The tree has been read and has its identities: numbers that are missing, the filter.
    virtual void AfterReading() {}
    // A file was opened, and not only read as a pattern: the jobs that look through it.
    virtual void AfterOpening() {}
    // Something in the tree has changed; told once a burst.
    virtual void AfterChanges() {}
    // The stamp of the program's version.
    virtual void BeforeSaving() {}
    // The project is safe on disk: exports that run with every save.
    virtual void AfterSaving() {}
};
