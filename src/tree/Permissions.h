// Opening or saving a project, which may be somebody else's, starts no program and writes or deletes no other file
// unless the user has agreed. The answers are kept in the user's settings, never in the project.
#pragma once

#include <map>

#include "platform/CString.h"

// What an export or an import does outside the project.
struct OutsideAction {
    enum { Reads, ReadsAndDeletes, Writes } What;
    CString File;     // its full path
    CString Command;  // empty: none
};

// The permissions of one project file.
class Permissions {
public:
    // Asks the user the first time; "No" is kept too. Reading alone needs no permission.
    bool Ask(const OutsideAction& action);
    // Allows the action, since the user has asked for it, from the menu or in a form.
    void Grant(const OutsideAction& action);

    void OnOpened(const CString& project);
    // The answers go along to the new name, in the place of those for a file that had this name.
    void OnSaved(const CString& project);

private:
    void Keep(const CString& key, bool allowed);

    CString m_project;  // empty while it has no file
    std::map<CString, bool> m_answers;
};
