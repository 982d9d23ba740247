// Looking at and changing the file system. Copies never overwrite silently, and deleting a read-only file asks first.
#pragma once

#include <filesystem>
#include <functional>
#include <string_view>

#include "platform/ByteSink.h"
#include "platform/COleDateTime.h"
#include "platform/Exceptions.h"

enum PathType { PathUnknown = -1, PathMissing = 0, PathFile = 1, PathFolder = 2 };
PathType GetPathType(const CString& path);
// A file or a folder. "*" and "?" in the last name stand for other characters, unless something has exactly this name:
// to look for one certain path, use GetPathType.
bool FileExists(const CString& path);
// Whether both paths are the same text, or lead to the same existing file.
bool IsSameFile(const CString& a, const CString& b);
// An existing file that may be written.
bool IsWritableFile(const std::filesystem::path& path);
// The names of all that lies in the folder, in any order; none where it can't be read.
std::vector<CString> GetFileNames(const CString& folder);
// Creates what is missing; true when the folder exists afterwards.
bool CreateDirectoryPath(const CString& path);
// A new empty file in the user's temporary folder.
CString GetTempFilename(const CString& extension);
// Null when there is no such file.
COleDateTime GetFileModificationTime(const CString& path);
// "Copy of a.txt", "Copy (1) of a.txt", "Copy (2) of a.txt" …
CString MakeCopyName(const CString& path);

// Raises CFileException with the path and the system's reason.
std::string ReadWholeFile(const std::filesystem::path& path);
// Writes a new file beside the target (where a link leads), flushes it, gives it the old file's mode and group, and
// renames it over the old one. A failure raises CFileException and leaves the old file as it was. "beforeReplace" runs
// when the new file is complete, with the name under which it still lies beside the target; what it throws is such a
// failure too.
void WriteFileSafely(const std::filesystem::path& path, std::string_view bytes,
                     const std::function<void(const std::filesystem::path& written)>& beforeReplace = {});
// The same for large files, whose bytes go out as they are made.
void WriteFileSafely(const std::filesystem::path& path, const std::function<void(const ByteSink& put)>& make,
                     const std::function<void(const std::filesystem::path& written)>& beforeReplace = {});

// Why a file operation failed.
class CFExeption : public CException {
public:
    // The code is the system's, or 0 for a reason of the program's own.
    explicit CFExeption(CString message, int code = 0) : CException(std::move(message)), Code(code) {}
    int Code;
};

// Copies, moves and deletes files and folders. The operations answer whether that worked; the status says why not.
class CFileOperation {
public:
    CString StatusText = "No error";
    int StatusCode = 0;
    bool AskReadOnly = true;
    // The user kept a read-only file. Delete answers true all the same.
    bool Cancelled = false;

    bool Delete(const CString& path);
    // An existing target file is replaced once the copy is complete; one that the user keeps leads to a free name.
    bool Copy(const CString& source, const CString& target);
    // An existing target file always leads to a free name.
    bool TryCopy(const CString& source, const CString& target);
    // Also between file systems; never over something that exists.
    bool TryMoveFile(const CString& from, const CString& to);

private:
    bool Run(const std::function<void()>& operation);
    void DeleteRecursive(const std::filesystem::path& path);
    bool ConfirmDelete(const std::filesystem::path& file);
};

// Raises CFExeption.
void MoveFileOrThrow(const CString& from, const CString& to);
