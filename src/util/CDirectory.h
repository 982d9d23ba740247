// The path of a folder, taken apart as a text.
#pragma once

#include <vector>

#include "platform/CString.h"

class CDirectory : public CString {
public:
    CDirectory() = default;
    CDirectory(const CString& path) : CString(path) {}
    CDirectory(const char* path) : CString(path) {}

    CString GetName() const;
    CDirectory GetParent() const;
    CDirectory GetSubdirectory(const CString& name) const;
    // Without "." and ".." and a separator at the end.
    CDirectory Normalize() const;
    // The parts of the path, from the drive, server or "/" down to the last folder.
    std::vector<CString> GetComponents() const;
    // The other folder as seen from this one; unchanged when they have nothing in common, empty when they are the same.
    CString RelativePath(const CDirectory& other) const;
};
