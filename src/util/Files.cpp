#include "util/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <charconv>

#include "platform/UserInterface.h"
#include "resources/strings/files.h"
#include "util/Encoding.h"
#include "util/LargePages.h"
#include "util/Paths.h"
#include "util/Strings.h"

namespace fs = std::filesystem;

namespace {

[[noreturn]] void ThrowSystemError(int code = errno) { throw std::system_error(code, std::system_category()); }

void Check(bool success) {
    if (!success) ThrowSystemError();
}

CString Reason(const std::system_error& error) { return FromUtf8(error.code().message()); }

class File {
public:
    explicit File(int descriptor) : m_file(descriptor) { Check(descriptor >= 0); }
    ~File() { close(m_file); }
    File(const File&) = delete;
    operator int() const { return m_file; }

private:
    int m_file;
};

// The mode that a new file gets by default.
mode_t DefaultMode() {
    static const mode_t mask = [] {
        const mode_t before = umask(022);
        umask(before);
        return before;
    }();
    return 0666 & ~mask;
}

// Where a link leads, also when nothing is there yet.
fs::path FollowLinks(fs::path path) {
    for (int links = 0; fs::is_symlink(path); ++links) {
        if (links == 40) ThrowSystemError(ELOOP);
        path = path.parent_path() / fs::read_symlink(path);
    }
    return path;
}

constexpr std::string_view Unfinished = ".kalu-unfinished-";

// The folder of a file that is being written. Writers share a lock on it, which ends with their program: while nobody
// has it, all unfinished files in it are remains of programs that were killed.
class Folder {
public:
    // A folder that can't be opened may still take files.
    explicit Folder(const fs::path& file)
        : m_path(fs::absolute(file).parent_path()),
          m_folder(open(m_path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {}
    ~Folder() {
        if (m_folder >= 0) close(m_folder);
    }
    Folder(const Folder&) = delete;

    // The pattern of a name for an unfinished file.
    std::string BeginWriting() {
        flock(m_folder, LOCK_SH | LOCK_NB);
        return (m_path / Unfinished).native() + "XXXXXX";
    }
    void RemoveRemains() {
        std::vector<fs::path> found;
        std::error_code error;
        for (fs::directory_iterator entry(m_path, error), end; entry != end; entry.increment(error))
            if (entry->path().filename().native().starts_with(Unfinished)) found.push_back(entry->path());
        // Listed first, so that the lock is needed for an instant only and keeps no writer out.
        if (found.empty() || flock(m_folder, LOCK_EX | LOCK_NB) != 0) return;
        flock(m_folder, LOCK_UN);
        for (const fs::path& file : found) unlink(file.c_str());
    }
    void Flush() { fsync(m_folder); }

private:
    fs::path m_path;
    int m_folder;
};

// A file that takes the target's place only when it is complete; until then it lies beside the target under another
// name.
class NewFile {
public:
    explicit NewFile(const fs::path& target)
        : m_target(FollowLinks(target)),
          m_folder(m_target),
          m_path(m_folder.BeginWriting()),
          m_file(mkostemp(m_path.data(), O_CLOEXEC)) {}
    ~NewFile() {
        if (!m_path.empty()) unlink(m_path.c_str());
    }

    fs::path GetPath() const { return m_path; }
    void Write(std::string_view bytes) {
        while (!bytes.empty()) {
            const ssize_t written = write(m_file, bytes.data(), bytes.size());
            Check(written >= 0 || errno == EINTR);
            if (written > 0) bytes.remove_prefix(static_cast<size_t>(written));
        }
    }
    void CopyFrom(const fs::path& source) {
        fs::copy_file(source, m_path, fs::copy_options::overwrite_existing);
        fs::last_write_time(m_path, fs::last_write_time(source));
    }
    // Some file systems know neither owner nor mode: no reason to fail.
    void SetOwnerAndMode(const struct stat& like) {
        mode_t mode = like.st_mode & 07777;
        // Another group must not get the rights that the old one had.
        if (fchown(m_file, like.st_uid, like.st_gid) != 0 && fchown(m_file, uid_t(-1), like.st_gid) != 0)
            mode = (mode & ~mode_t(070)) | (mode & 07) << 3;
        static_cast<void>(fchmod(m_file, mode));
    }
    void SetMode(mode_t mode) { static_cast<void>(fchmod(m_file, mode)); }
    void Flush() { Check(fsync(m_file) == 0 || errno == EINVAL); }

    void TakePlace() {
        Check(rename(m_path.c_str(), m_target.c_str()) == 0);
        m_path.clear();
        m_folder.Flush();
    }

private:
    fs::path m_target;
    Folder m_folder;
    std::string m_path;
    File m_file;
};

bool SamePlace(const fs::path& a, const fs::path& b) {
    std::error_code error;
    return fs::equivalent(a, b, error);
}

// Copies the file completely or not at all.
void CopyOneFile(const fs::path& source, const fs::path& target) {
    NewFile copy(target);
    copy.CopyFrom(source);
    copy.Flush();
    copy.TakePlace();
}

fs::path FreeName(fs::path path) {
    while (fs::exists(fs::symlink_status(path)))
        path.replace_filename(ToRealText(MakeCopyName(FromRealPath(path.filename()))));
    return path;
}

// Copies what lies in the source into the target, which may exist already.
void CopyFolder(const fs::path& source, const fs::path& target) {
    // Listed before anything is created: the target may lie in the source.
    const std::vector<fs::directory_entry> entries(fs::recursive_directory_iterator{source}, {});
    fs::create_directories(target);
    for (const fs::directory_entry& entry : entries) {
        const fs::path place = target / entry.path().lexically_relative(source);
        if (entry.is_regular_file())
            CopyOneFile(entry, FreeName(place));
        else if (entry.is_symlink())
            fs::copy_symlink(entry, FreeName(place));
        else if (entry.is_directory())
            fs::create_directories(place);
    }
}

void DoCopy(const CString& sourceText, const CString& targetText, bool replace) {
    const fs::path source = ToRealPath(sourceText);
    fs::path target = ToRealPath(targetText);
    if (!fs::exists(source)) throw CFExeption(sourceText + " not found");
    const bool intoFolder = fs::is_directory(target);
    if (fs::is_directory(source)) {
        if (fs::exists(target) && !intoFolder) throw CFExeption("Wrong operation");
        if (!intoFolder) throw CFExeption(targetText + " not found");
        const fs::path folder = fs::canonical(source);
        if (!SamePlace(folder.parent_path(), target)) CopyFolder(folder, target / folder.filename());
    } else {
        if (intoFolder) target /= source.filename();
        if (!fs::is_directory(fs::absolute(target).parent_path())) throw CFExeption(targetText + " not found");
        CopyOneFile(source, replace ? target : FreeName(target));
    }
}

// Names are compared without regard to case, as paths are found, and with a character in the place of its "&#n;".
std::u16string ToComparable(const CString& name) { return ConvertUTF8ToUnicode(ToRealText(name.Upper())); }

// Not fnmatch: there "[" is special too, and what "?" takes depends on the locale.
bool MatchesWildcards(std::u16string_view name, std::u16string_view pattern) {
    size_t at = 0, next = 0, behindStar = 0, starEnd = 0;
    while (at < name.size()) {
        if (next < pattern.size() && pattern[next] == u'*')
            behindStar = ++next, starEnd = at;
        else if (next < pattern.size() && (pattern[next] == u'?' || pattern[next] == name[at]))
            ++next, ++at;
        else if (behindStar > 0)
            next = behindStar, at = ++starEnd;
        else
            return false;
    }
    return pattern.find_first_not_of(u'*', next) == pattern.npos;
}

}  // namespace

PathType GetPathType(const CString& path) {
    std::error_code error;
    const fs::file_status status = fs::status(ToRealPath(path), error);
    if (status.type() == fs::file_type::not_found) return PathMissing;
    if (status.type() == fs::file_type::none) return PathUnknown;
    return fs::is_directory(status) ? PathFolder : PathFile;
}

bool FileExists(const CString& path) {
    if (GetPathType(path) > PathMissing) return true;
    if (path.find_first_of("*?") == CString::npos) return false;
    const CString folder = GetFileDirectory(path);
    const std::u16string pattern = ToComparable(GetFileName(path));
    return std::ranges::any_of(GetFileNames(folder.IsEmpty() ? "." : folder), [&](const CString& name) {
        return MatchesWildcards(ToComparable(name), pattern) && GetPathType(folder + name) > PathMissing;
    });
}

bool IsSameFile(const CString& a, const CString& b) { return a == b || SamePlace(ToRealPath(a), ToRealPath(b)); }

bool IsWritableFile(const fs::path& path) {
    std::error_code error;
    const fs::file_status status = fs::status(path, error);
    // A missing write permission also counts for the administrator, who could write anyway.
    constexpr fs::perms writable = fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
    return fs::is_regular_file(status) && (status.permissions() & writable) != fs::perms::none &&
           access(path.c_str(), W_OK) == 0;
}

bool CreateDirectoryPath(const CString& path) {
    const fs::path folder = ToRealPath(path);
    std::error_code error;
    fs::create_directories(folder, error);
    return fs::is_directory(folder, error);
}

CString GetTempFilename(const CString& extension) {
    const std::string suffix = ToRealText(ReplaceExtension("", extension.Mid(extension.starts_with('.'))));
    // Not temp_directory_path: it fails on an empty TMPDIR, and its error does not name the folder.
    const char* folder = std::getenv("TMPDIR");
    std::string path = (fs::path(folder && *folder ? folder : "/tmp") / "kalu-XXXXXX").native() + suffix;
    const int file = mkostemps(path.data(), static_cast<int>(suffix.size()), O_CLOEXEC);
    if (file < 0) throw CFileException(FromRealPath(path) + ": " + FromUtf8(std::system_category().message(errno)));
    close(file);
    return FromRealPath(path);
}

std::vector<CString> GetFileNames(const CString& folder) {
    std::vector<CString> names;
    std::error_code error;
    for (fs::directory_iterator file(ToRealPath(folder), error), end; file != end; file.increment(error))
        names.push_back(FromRealPath(file->path().filename()));
    return names;
}

COleDateTime GetFileModificationTime(const CString& path) {
    struct stat file;
    if (stat(ToRealPath(path).c_str(), &file) != 0 || !S_ISREG(file.st_mode)) return COleDateTime::Null();
    std::tm local;
    localtime_r(&file.st_mtime, &local);
    return COleDateTime(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min,
                        std::min(local.tm_sec, 59));
}

CString MakeCopyName(const CString& path) {
    const CString folder = GetFileDirectory(path), name = GetFileName(path);
    if (name.starts_with("Copy of ")) return folder + "Copy (1) of " + name.Mid(8);
    if (name.starts_with("Copy (")) {
        unsigned number = 0;
        const char* end = name.data() + name.size();
        const auto [rest, error] = std::from_chars(name.data() + 6, end, number);
        if (const std::string_view after(rest, end); error == std::errc() && after.starts_with(") of "))
            return folder + "Copy (" + std::to_string(number + 1) + CString(after);
    }
    return folder + "Copy of " + name;
}

std::string ReadWholeFile(const fs::path& path) {
    try {
        // Opening a pipe would wait for somebody who writes, and a device may never end.
        const File file(open(path.c_str(), O_RDONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC));
        struct stat status;
        Check(fstat(file, &status) == 0);
        if (!S_ISREG(status.st_mode) && !S_ISDIR(status.st_mode))
            throw CFileException(FromRealPath(path) + ": " + LoadStr(Str::NoRegularFile));
        // One byte more than expected, so that the end shows at once; what grows meanwhile is read too.
        std::string bytes;
        bytes.reserve(static_cast<size_t>(status.st_size) + 1);
        UseLargePages(bytes.data(), bytes.capacity());
        bytes.resize(static_cast<size_t>(status.st_size) + 1);
        size_t length = 0;
        while (const ssize_t count = read(file, bytes.data() + length, bytes.size() - length)) {
            Check(count > 0 || errno == EINTR);
            if (count > 0) length += static_cast<size_t>(count);
            if (length == bytes.size()) bytes.resize(2 * length);
        }
        bytes.resize(length);
        return bytes;
    } catch (const std::system_error& error) {
        throw CFileException(FromRealPath(path) + ": " + Reason(error));
    }
}

void WriteFileSafely(const fs::path& path, std::string_view bytes,
                     const std::function<void(const fs::path& written)>& beforeReplace) {
    WriteFileSafely(
        path, [&](const ByteSink& put) { put(bytes); }, beforeReplace);
}

void WriteFileSafely(const fs::path& path, const std::function<void(const ByteSink& put)>& make,
                     const std::function<void(const fs::path& written)>& beforeReplace) {
    try {
        struct stat old;
        const bool replaces = stat(path.c_str(), &old) == 0;
        if (replaces && !IsWritableFile(path)) ThrowSystemError(EACCES);

        // The remains go first, as they may hold the room that the new file needs.
        Folder(FollowLinks(path)).RemoveRemains();
        NewFile file(path);
        make([&](std::string_view bytes) { file.Write(bytes); });
        if (replaces)
            file.SetOwnerAndMode(old);
        else
            file.SetMode(DefaultMode());
        file.Flush();
        if (beforeReplace) beforeReplace(file.GetPath());
        file.TakePlace();
    } catch (const std::system_error& error) {
        throw CFileException(FromRealPath(path) + ": " + Reason(error));
    } catch (const CFileException&) {
        throw;
    } catch (const CUserException&) {
        throw;  // cancelled: no fault of the file
    } catch (const std::exception& error) {
        throw CFileException(FromRealPath(path) + ": " + error.what());
    }
}

bool CFileOperation::Run(const std::function<void()>& operation) {
    StatusText = "No error";
    StatusCode = 0;
    Cancelled = false;
    try {
        operation();
        return true;
    } catch (const CFExeption& error) {
        StatusText = error.GetErrorMessage();
        StatusCode = error.Code;
    } catch (const std::system_error& error) {
        StatusText = Reason(error);
        StatusCode = error.code().value();
    }
    return false;
}

bool CFileOperation::Delete(const CString& path) {
    return Run([&] {
               const fs::path file = ToRealPath(path);
               // With a separator at the end a link would stand for the folder that it leads to.
               DeleteRecursive(file.has_filename() ? file : file.parent_path());
           }) ||
           Cancelled;
}

void CFileOperation::DeleteRecursive(const fs::path& path) {
    const fs::file_status status = fs::symlink_status(path);
    if (!fs::exists(status)) ThrowSystemError(ENOENT);
    if (!fs::is_directory(status)) {
        if (ConfirmDelete(path))
            fs::remove(path);
        else
            Cancelled = true;
        return;
    }
    if (SamePlace(path, "/") || path.filename() == "." || path.filename() == "..") ThrowSystemError(EPERM);
    for (const fs::path& entry : std::vector<fs::path>(fs::directory_iterator(path), {})) DeleteRecursive(entry);
    std::error_code error;
    // A file that the user kept leaves its folders in place.
    if (!fs::remove(path, error) && !Cancelled) ThrowSystemError(error.value());
}

bool CFileOperation::ConfirmDelete(const fs::path& file) {
    std::error_code error;
    if (!AskReadOnly || !fs::is_regular_file(fs::symlink_status(file, error)) || IsWritableFile(file)) return true;
    const Unasked unasked;
    const auto answer =
        UserInterface::Current().Ask(FormatStr(LoadStr(Str::AskDeleteReadOnly), FromRealPath(file.filename())),
                                     UserInterface::Buttons::YesNoCancel, "Warning");
    if (answer == UserInterface::Answer::Cancel) {
        Cancelled = true;
        throw CFExeption("Cancelled");
    }
    return answer == UserInterface::Answer::Yes;
}

bool CFileOperation::TryCopy(const CString& source, const CString& target) {
    return Run([&] { DoCopy(source, target, false); });
}

bool CFileOperation::Copy(const CString& source, const CString& target) {
    return Run([&] {
        const fs::path from = ToRealPath(source), to = ToRealPath(target);
        if (SamePlace(from, to)) return;
        bool replace = fs::is_regular_file(to);
        try {
            replace = replace && ConfirmDelete(to);
        } catch (const CFExeption&) {
            replace = false;
        }
        DoCopy(source, target, replace);
    });
}

bool CFileOperation::TryMoveFile(const CString& from, const CString& to) {
    return Run([&] {
        const fs::path source = ToRealPath(from), target = ToNewPath(to);
        if (fs::exists(fs::symlink_status(target))) ThrowSystemError(EEXIST);
        if (rename(source.c_str(), target.c_str()) == 0) return;
        if (errno != EXDEV) ThrowSystemError();
        try {
            if (fs::is_directory(source))
                CopyFolder(source, target);
            else
                CopyOneFile(source, target);
        } catch (...) {
            std::error_code error;
            fs::remove_all(target, error);
            throw;
        }
        fs::remove_all(source);
    });
}

void MoveFileOrThrow(const CString& from, const CString& to) {
    CFileOperation operation;
    if (!operation.TryMoveFile(from, to)) throw CFExeption(operation.StatusText, operation.StatusCode);
}
