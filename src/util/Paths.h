// Paths as texts. They may come from other machines: "\" and "/" both separate, and "/…" is absolute as "c:\…" is. A
// joined path keeps the separator that its folder uses.
#pragma once

#include <filesystem>

#include "platform/CString.h"

// The border to the file system. A stored path becomes a real one, found without regard to case where the exact name is
// missing; a character that the code page lacks is held as "&#n;" in the text.
std::filesystem::path ToRealPath(const CString& path);
CString FromRealPath(const std::filesystem::path& path);

void SplitPath(const CString& path, CString& drive, CString& folder, CString& name, CString& extension);
// The same, but a name that is only a dot and a word is a name, not an extension.
void SplitFilePath(const CString& path, CString& drive, CString& folder, CString& name, CString& extension);

CString GetFileTitle(const CString& path);
CString GetFileName(const CString& path);
CString GetFileDirectory(const CString& path);
CString GetFileExtension(const CString& path);
CString ChangeExtension(const CString& path, const CString& extension);
CString ReplaceExtension(const CString& path, const CString& extension);
// Ends the folder with a separator, the one it uses already.
void AddBackslash(CString& path);
CString GetLastFolderName(const CString& path);

CString CombinePath(const CString& base, const CString& name);
// The join that most of the program uses: an absolute name wins; "." and ".." are resolved in the text.
CString BuildFilename(const CString& folder, const CString& name);

// Both end with a separator.
CString GetProgramDirectory();
CString GetAppDataFolder();
