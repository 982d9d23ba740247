#include "util/Paths.h"

#include <charconv>

#include "util/Strings.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view PathSeparators = "\\/";

bool IsSeparator(char character) { return character == '\\' || character == '/'; }

bool HasDrive(std::string_view path) {
    return path.size() >= 2 && path[1] == ':' && (path[0] | 32) >= 'a' && (path[0] | 32) <= 'z';
}

bool IsAbsolute(std::string_view path) {
    return path.starts_with('/') || path.starts_with("\\\\") ||
           (HasDrive(path) && path.size() > 2 && IsSeparator(path[2])) ||
           path.find("://") < path.find_first_of(PathSeparators);
}

char SeparatorOf(std::string_view path) {
    if (const size_t first = path.find_first_of(PathSeparators); first != path.npos) return path[first];
    return HasDrive(path) ? '\\' : '/';
}

// The character that "&#n;" at the start of the text stands for, if it can be part of a file name.
char32_t TakeCharacter(std::string_view& text) {
    uint32_t code = 0;
    if (text.starts_with("&#")) {
        const char* end = text.data() + text.size();
        const auto [rest, error] = std::from_chars(text.data() + 2, end, code);
        const bool inNames = code != 0 && code != '/' && code < 0x110000 && (code < 0xD800 || code > 0xDFFF);
        if (error == std::errc() && rest != end && *rest == ';' && inNames) {
            text.remove_prefix(static_cast<size_t>(rest + 1 - text.data()));
            return code;
        }
    }
    const char character = text[0];
    text.remove_prefix(1);
    return ToUnicode(character);
}

}  // namespace

std::string ToRealText(std::string_view text) {
    std::string result;
    while (!text.empty()) AppendUtf8(result, TakeCharacter(text));
    return result;
}

fs::path ToRealPath(const CString& path) {
    CString text = path;
    text.Replace("\\", "/");
    // A drive of another machine is no folder beneath the current one.
    if (HasDrive(text)) text = "/" + text;
    const fs::path exact = ToRealText(text);
    std::error_code error;
    const auto exists = [&](const fs::path& file) { return fs::exists(fs::symlink_status(file, error)); };
    if (exists(exact)) return exact;

    fs::path real;
    for (const fs::path& part : exact) {
        fs::path found = part;
        if (!exists(real / part)) {
            const CString wanted = FromRealPath(part).Upper();
            fs::directory_iterator entry(real.empty() ? "." : real, error);
            for (; !error && entry != fs::directory_iterator() && found == part; entry.increment(error))
                if (const auto name = entry->path().filename(); FromRealPath(name).Upper() == wanted) found = name;
        }
        real /= found;
    }
    return real;
}

fs::path ToNewPath(const CString& path) { return ToRealPath(GetFileDirectory(path)) / ToRealText(GetFileName(path)); }

CString FromRealPath(const fs::path& path) {
    const std::string& utf8 = path.native();
    CString result;
    for (size_t i = 0; i < utf8.size();) {
        // Characters that would read as a separator or as one of these codes have to be written as a code themselves.
        const bool misread = utf8[i] == '\\' || utf8.compare(i, 2, "&#") == 0;
        const std::optional<char32_t> unicode = NextUtf8(utf8, i);
        if (!unicode)
            result += utf8[i++];
        else if (const int character = FromUnicode(*unicode); character >= 0 && !misread)
            result += static_cast<char>(character);
        else
            result.append("&#").append(std::to_string(static_cast<uint32_t>(*unicode))) += ';';
    }
    return result;
}

PathParts SplitPath(const CString& path) {
    const size_t folder = HasDrive(path) ? 2 : 0;
    const size_t name = std::max(path.find_last_of(PathSeparators) + 1, folder);
    const size_t dot = path.rfind('.');
    const size_t extension = dot == path.npos || dot < name ? path.size() : dot;
    return {path.substr(0, folder), path.substr(folder, name - folder), path.substr(name, extension - name),
            path.substr(extension)};
}

PathParts SplitFilePath(const CString& path) {
    PathParts parts = SplitPath(path);
    if (parts.Name.IsEmpty()) std::swap(parts.Name, parts.Extension);
    return parts;
}

CString GetFileTitle(const CString& path) { return SplitFilePath(path).Name; }

CString GetFileName(const CString& path) {
    const PathParts parts = SplitPath(path);
    return parts.Name + parts.Extension;
}

CString GetFileDirectory(const CString& path) {
    const PathParts parts = SplitPath(path);
    return parts.Drive + parts.Folder;
}

CString GetFileExtension(const CString& path) { return SplitFilePath(path).Extension; }

CString ChangeExtension(const CString& path, const CString& extension) {
    CString bare = extension;
    bare.Remove('.');
    const CString stem = GetFileDirectory(path) + GetFileTitle(path);
    return bare.IsEmpty() ? stem : stem + "." + bare;
}

CString ReplaceExtension(const CString& path, const CString& extension) {
    return GetFileDirectory(path) + SplitPath(path).Name + "." + extension;
}

void AddBackslash(CString& path) {
    if (!path.IsEmpty() && !IsSeparator(path.back())) path += SeparatorOf(path);
}

CString GetLastFolderName(const CString& path) {
    CString folder = path.Left(static_cast<int>(path.find_last_of(PathSeparators)));
    const size_t above = folder.find_last_of(PathSeparators);
    return above == folder.npos ? CString() : CString(folder.substr(above + 1));
}

CString GetRootName(const CString& path) {
    if (HasDrive(path)) return path.Left(2);
    if (path.starts_with("\\\\")) return path.substr(0, path.find_first_of(PathSeparators, 2));
    return {};
}

CString NormalizePath(const CString& text) {
    if (text.IsEmpty()) return {};
    const char separator = SeparatorOf(text);
    CString result = GetRootName(text);
    const std::string_view path = std::string_view(text).substr(result.size());
    const bool fromRoot = !path.empty() && IsSeparator(path[0]);
    if (fromRoot) result += separator;

    std::vector<std::string_view> parts;
    std::string_view part;
    for (size_t start = 0; start <= path.size(); start += part.size() + 1) {
        part = path.substr(start, path.find_first_of(PathSeparators, start) - start);
        if (part.empty() || part == ".") continue;
        if (part != ".." || (parts.empty() ? !fromRoot : parts.back() == ".."))
            parts.push_back(part);
        else if (!parts.empty())
            parts.pop_back();
    }
    for (const auto& name : parts) result.append(name) += separator;
    const bool namesFolder = part.empty() || part == "." || part == "..";
    if (!parts.empty() && (!namesFolder || parts.back() == "..")) result.pop_back();
    return result.IsEmpty() ? "." : result;
}

CString BuildFilename(const CString& folder, const CString& name) {
    if (IsAbsolute(name)) return name;
    const CString root = GetRootName(folder);
    CString rest = name;
    if (HasDrive(name)) {
        if (!root.EqualsNoCase(name.Left(2))) return name;
        rest = name.Mid(2);
    }
    CString joined = folder;
    if (!rest.IsEmpty() && IsSeparator(rest[0]))
        joined = root;
    else if (!HasDrive(folder) || folder != root)
        AddBackslash(joined);
    return NormalizePath(joined + rest);
}

CString GetFullPath(const CString& path) { return BuildFilename(FromRealPath(fs::current_path()), path); }

CString GetProgramDirectory() { return FromRealPath(fs::read_symlink("/proc/self/exe").parent_path() / ""); }

CString GetAppDataFolder() {
    if (const char* folder = std::getenv("XDG_DATA_HOME"); folder && *folder == '/')
        return FromRealPath(fs::path(folder) / "");
    const char* home = std::getenv("HOME");
    return FromRealPath(fs::path(home ? home : "/") / ".local/share/");
}
