#include "util/RecentFiles.h"

#include "platform/Settings.h"

namespace {

constexpr size_t Most = 8;
const CString Section = "Recent File List";

CString NameOf(size_t index) { return "File" + std::to_string(index + 1); }

void Store(const std::vector<CString>& files) {
    for (size_t i = 0; i < Most; ++i)
        if (i < files.size())
            Settings::User().Set(Section, NameOf(i), files[i]);
        else
            Settings::User().Remove(Section, NameOf(i));
}

}  // namespace

std::vector<CString> GetRecentFiles() {
    std::vector<CString> files;
    for (size_t i = 0; i < Most; ++i)
        if (CString file = Settings::User().GetText(Section, NameOf(i)); !file.IsEmpty()) files.push_back(file);
    return files;
}

void AddRecentFile(const CString& path) {
    auto files = GetRecentFiles();
    std::erase(files, path);
    files.insert(files.begin(), path);
    Store(files);
}

void RemoveRecentFile(const CString& path) {
    auto files = GetRecentFiles();
    if (std::erase(files, path)) Store(files);
}
