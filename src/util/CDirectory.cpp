#include "util/CDirectory.h"

#include "util/Paths.h"

CDirectory CDirectory::Normalize() const {
    const CString path = NormalizePath(*this);
    CString bare = path;
    bare.TrimRight("\\/");
    return bare.IsEmpty() ? path : bare;
}

CDirectory CDirectory::GetParent() const {
    const CDirectory path = Normalize();
    const bool isRoot = path.size() <= std::max<size_t>(GetRootName(path).size(), 1);
    return isRoot ? CDirectory() : CDirectory(GetFileDirectory(path)).Normalize();
}

CString CDirectory::GetName() const {
    const CDirectory parent = GetParent();
    return parent.IsEmpty() ? Normalize() : Normalize().Mid(parent.GetLength()).TrimLeft("\\/");
}

CDirectory CDirectory::GetSubdirectory(const CString& name) const { return BuildFilename(*this, name); }

std::vector<CString> CDirectory::GetComponents() const {
    std::vector<CString> components;
    for (CDirectory folder = *this; !folder.IsEmpty(); folder = folder.GetParent())
        components.insert(components.begin(), folder.GetName());
    return components;
}

CString CDirectory::RelativePath(const CDirectory& other) const {
    const std::vector<CString> here = GetComponents(), there = other.GetComponents();
    const auto [up, down] =
        std::ranges::mismatch(here, there, [](const CString& a, const CString& b) { return a.Upper() == b.Upper(); });
    if (up == here.begin()) return other;
    CDirectory result;
    CDirectory separator = other;
    AddBackslash(separator);
    for (auto i = up; i != here.end(); ++i) result += CString("..") + separator.back();
    for (auto i = down; i != there.end(); ++i) result += *i + separator.back();
    if (!result.IsEmpty()) result.pop_back();
    return result;
}
