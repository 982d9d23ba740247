#include "util/CFilename.h"

#include <unistd.h>

#include <sstream>

#include "util/Files.h"
#include "util/Jobs.h"
#include "util/Paths.h"
#include "util/TextFiles.h"

CString CFilename::GetDirectory() const { return GetFileDirectory(*this); }
CString CFilename::GetName() const { return GetFileName(*this); }
CString CFilename::GetTitle() const { return GetFileTitle(*this); }
CString CFilename::GetExtension() const { return GetFileExtension(*this).Lower(); }

bool CFilename::HasExtension(const CString& extension) const {
    return ChangeExtension("", GetExtension()) == ChangeExtension("", extension.Lower());
}

void CFilename::SetExtension(const CString& extension) { *this = ChangeExtension(*this, extension); }
void CFilename::SetPath(const CString& folder, const CString& name) { *this = BuildFilename(folder, name); }
void CFilename::SetTitle(const CString& title) { SetPath(GetDirectory(), title + GetExtension()); }
void CFilename::SetTempName(const CString& extension) { *this = GetTempFilename(extension); }

bool CFilename::Exists() const { return FileExists(*this); }
bool CFilename::IsWritable() const { return IsWritableFile(ToRealPath(*this)); }
COleDateTime CFilename::GetModificationTime() const { return GetFileModificationTime(*this); }

bool CFilename::IsNewerThan(const CFilename& other) const {
    return GetPathType(*this) > PathMissing &&
           (GetPathType(other) <= PathMissing || other.GetModificationTime() < GetModificationTime());
}

bool CFilename::ReadText(CString& text) const { return ReadTextFileEx(*this, text); }

bool CFilename::WriteText(const CString& text) const {
    CString lines = text;
    lines.Replace("\r\n", "\n");
    lines.Replace("\n", "\r\n");
    try {
        WriteFileSafely(ToNewPath(*this), lines);
        return true;
    } catch (const CFileException&) {
        return false;
    }
}

bool CFilename::CopyTo(const CFilename& target, bool onlyIfNewer) const {
    return (onlyIfNewer && !IsNewerThan(target)) || CFileOperation().Copy(*this, target);
}

void CFilename::Delete(int delay) const {
    if (delay > 0 || !IsWritable() || !CFileOperation().Delete(*this)) DeleteLater(delay);
}

void CFilename::DeleteLater(int delay) const { PostRemoveFile(*this, delay); }

bool CFilename::FindInPath(const CString& name) {
    const char* path = std::getenv("PATH");
    std::istringstream folders(path ? path : "");
    for (std::string folder; std::getline(folders, folder, ':');) {
        const std::filesystem::path program = std::filesystem::path(folder) / ToRealText(name);
        std::error_code error;
        if (!folder.empty() && is_regular_file(program, error) && access(program.c_str(), X_OK) == 0) {
            *this = FromRealPath(program);
            return true;
        }
    }
    return false;
}
