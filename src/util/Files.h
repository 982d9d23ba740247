// Looking at and changing the file system. Copies never overwrite silently, and deleting a read-only file asks first.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/COleDateTime.h"
#include "platform/Exceptions.h"

enum PathType { PathUnknown = -1, PathMissing = 0, PathFile = 1, PathFolder = 2 };
PathType GetPathType(const CString& path);
// Accepts wildcards in the last name.
bool FileExists(const CString& path);
// An existing file that may be written.
bool IsWritableFile(const std::filesystem::path& path);
// Creates what is missing; true when the folder exists afterwards.
bool CreateDirectoryPath(const CString& path);
// A new empty file in the user's temporary folder.
CString GetTempFilename(const CString& extension);
COleDateTime GetFileModificationTime(const CString& path);
bool IsFolderDirectlyIn(const CString& path, const CString& folder);
CString MakeCopyName(const CString& path);
// Also between file systems.
bool TryMoveFile(const CString& from, const CString& to);

// Raises CFileException with the path and the system's reason.
std::string ReadWholeFile(const std::filesystem::path& path);
// Writes beside the target (where a link leads), flushes, gives it the old one's mode and group, and renames it over
// it. A failure raises CFileException and leaves the old file as it was. "beforeReplace" runs when the new one is
// complete, with the name under which it still lies beside the target; what it throws is such a failure too.
void WriteFileSafely(const std::filesystem::path& path, std::string_view bytes,
                     const std::function<void(const std::filesystem::path& written)>& beforeReplace = {});

class CFExeption : public CException {
public:
    explicit CFExeption(CString message, int code = 0) : CException(std::move(message)), Code(code) {}
    // The system's text for an error code.
    static CFExeption System(int code);
    int Code;
};

// One copy or deletion with its outcome.
class CFileOperation {
public:
    CString StatusText = "No error";
    int StatusCode = 0;
    bool AskReadOnly = true;
    bool Overwrite = false;
    bool Cancelled = false;

    bool Delete(const CString& path);
    // A target that is an existing file is replaced, once the copy is complete.
    bool Copy(const CString& source, const CString& target);
    // The same without replacing: an existing target makes the copy take a free name.
    bool TryCopy(const CString& source, const CString& target);

private:
    void DeleteRecursive(const std::filesystem::path& path);
    bool ConfirmDelete(const std::filesystem::path& file);
    void DoCopy(const CString& source, const CString& target);
    void CopyOneFile(const std::filesystem::path& source, std::filesystem::path target);
    void CopyFolderContents(const std::filesystem::path& source, const std::filesystem::path& target);
};

extern CFileOperation FileOperationStatus;
