// The copy for emergencies: what the next start offers when the program was cut off. It lies beside the project's file
// or, where that can't be, among the program's data. There is a note among the program's data for each copy that this
// program has written: of which project it is, and of which state of its file. A copy without a note comes from another
// computer, user or version.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <vector>

#include "platform/CString.h"
#include "tree/FileLock.h"

class EmergencyCopy {
public:
    // For the project with this path, or with this title while it has no path.
    explicit EmergencyCopy(const CString& project) : Project(project) {}
    // All copies that have a note, and no running program at work on them.
    static std::vector<std::unique_ptr<EmergencyCopy>> FindLeft();
    // The copy that belongs to this path, also where it has moved there with its project; null without one.
    static std::unique_ptr<EmergencyCopy> FindLeft(const CString& project);

    using BeforeReplace = std::function<void(const FileVersion& complete)>;
    using Writer = std::function<void(const CString& file, const BeforeReplace& beforeReplace)>;
    // Raises an exception when the copy can be written nowhere.
    void Write(const Writer& write);
    void Delete();
    // Deletes somebody else's copy, once its contents are saved in the project.
    void DeleteTheirs();
    // The path of the copy. Empty when it is gone, or when another computer has put its own in that place.
    CString GetFile() const;
    bool HasPath() const { return Project.starts_with('/'); }

    CString Project;
    FileVersion Origin;  // the version of the project's file that the copy is based on
    FileVersion Theirs;  // somebody else's copy that this one is based on too

private:
    CString GetOwnName() const;
    bool IsBeside() const;
    void RemoveBeside();
    void WriteNote(const FileVersion& beside);

    // The last two copies beside the project: a program may be killed while one takes the place of the other.
    std::array<FileVersion, 2> m_beside;
    CString m_folder;  // among the program's data, with the note
    std::unique_ptr<FileLock> m_lock;
};
