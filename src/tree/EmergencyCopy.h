// The copy for emergencies: what the next start offers when the program was cut off. It lies beside the project's file
// or, where that can't be, among the program's data. There each copy that this program has written has a note: of which
// project it is, and of which state of its file. One without a note comes from another computer, user or version.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/CString.h"
#include "tree/FileLock.h"

class EmergencyCopy {
public:
    // Of the project with this path, or this title while it has none.
    explicit EmergencyCopy(const CString& project) : Project(project) {}
    // All that have a note, and no running program at work on them or their project.
    static std::vector<std::unique_ptr<EmergencyCopy>> FindLeft();
    // The one that belongs to this path, also where it has moved there with its project; null without one.
    static std::unique_ptr<EmergencyCopy> FindLeft(const CString& project);

    // Raises an exception when there is no place for it at all.
    void Write(const FileVersion& origin, const std::function<void(const CString& file)>& write);
    void Delete();
    CString GetFile() const;
    bool HasFile() const;
    // False also when another computer has put its own in that place.
    bool IsThere() const;
    bool HasPath() const { return Project.starts_with('/'); }

    CString Project;
    FileVersion Origin;  // of the project's file, from which the copy goes on

private:
    bool HasPlaceBeside() const;
    void RemoveBeside();

    FileVersion m_beside;  // the copy there; unknown while it lies among the program's data
    CString m_folder;      // there, with the note
    std::unique_ptr<FileLock> m_lock;
};
