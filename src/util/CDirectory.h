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
    CDirectory Normalize() const;
    std::vector<CString> GetComponents(bool upperCase) const;
    CString RelativePath(const CDirectory& other) const;
};
