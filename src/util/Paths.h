// Paths as texts. They may come from other machines: "\" and "/" both separate, and "/…" is absolute as "c:\…" is. A
// joined path keeps the separator that its folder uses.
#pragma once

#include <filesystem>

#include "platform/CString.h"

// The border to the file system. A stored path becomes a real one, found without regard to case where the exact name is
// missing; a character that the code page lacks is held as "&#n;" in the text.
std::filesystem::path ToRealPath(const CString& path);
CString FromRealPath(const std::filesystem::path& path);
// Where a file is written: the folder is found as above, but the name counts as it stands, so that "Kasse.pek" never
// replaces "kasse.pek".
std::filesystem::path ToNewPath(const CString& path);
// A text as other programs read it: in UTF-8, with the characters that the codes stand for.
std::string ToRealText(std::string_view text);

// "c:", "\\Server\Folder\", "Name", ".txt": together the path again. A name that is only a dot and a word is an
// extension for SplitPath, a name for all others.
struct PathParts {
    CString Drive, Folder, Name, Extension;
};
PathParts SplitPath(const CString& path);
PathParts SplitFilePath(const CString& path);

CString GetFileTitle(const CString& path);
CString GetFileName(const CString& path);
CString GetFileDirectory(const CString& path);
CString GetFileExtension(const CString& path);
CString ChangeExtension(const CString& path, const CString& extension);
CString ReplaceExtension(const CString& path, const CString& extension);
// Ends the folder with a separator, the one it uses already; an empty one stays empty.
void AddBackslash(CString& path);
// The folder that the path lies in, without what is above it.
CString GetLastFolderName(const CString& path);

// Without "." and "..", as far as the text tells.
CString NormalizePath(const CString& path);
// "c:", "\\Server" or, in front of "/…", nothing.
CString GetRootName(const CString& path);
// Folder and name joined, "." and ".." resolved in the text. An absolute name (or web address) comes back unchanged.
CString BuildFilename(const CString& folder, const CString& name);
// The path as seen from the folder that the program runs in.
CString GetFullPath(const CString& path);
inline CString CombinePath(const CString& folder, const CString& name) { return BuildFilename(folder, name); }

// The program's folder and the one for the user's data; both end with a separator.
CString GetProgramDirectory();
CString GetAppDataFolder();
