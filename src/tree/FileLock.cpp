#include "tree/FileLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "platform/Exceptions.h"
#include "util/Files.h"
#include "util/Paths.h"

namespace fs = std::filesystem;

FileLock::FileLock(const std::filesystem::path& path) {
    constexpr int Flags = O_NONBLOCK | O_NOCTTY | O_CLOEXEC;  // what lies there may be a pipe or a device
    do {
        if (m_file >= 0) close(m_file);
        // Network file systems lock only what is open for writing.
        m_file = open(path.c_str(), O_RDWR | Flags);
        if (m_file < 0) m_file = open(path.c_str(), O_RDONLY | Flags);
        if (m_file < 0) return;
        if (flock(m_file, LOCK_EX | LOCK_NB) != 0) {
            if (errno != EWOULDBLOCK) return;
            close(m_file);
            throw CFileException(FromRealPath(path) + ": It is open in another window or program.");
        }
        // Between opening and locking, the last holder may have saved, which puts a new file in this place.
    } while (!Holds(path));
}

FileLock::~FileLock() {
    if (m_file >= 0) close(m_file);
}

bool FileLock::Holds(const std::filesystem::path& path) const {
    struct stat held, there;
    return m_file >= 0 && fstat(m_file, &held) == 0 && stat(path.c_str(), &there) == 0 && held.st_dev == there.st_dev &&
           held.st_ino == there.st_ino;
}

// Checksums are kept from one start to the next, which std::hash is not made for.
static uint64_t GetChecksum(std::string_view bytes) {
    uint64_t sum = bytes.size() + 1;
    for (; !bytes.empty(); bytes.remove_prefix(std::min(bytes.size(), sizeof sum))) {
        uint64_t word = 0;
        std::memcpy(&word, bytes.data(), std::min(bytes.size(), sizeof word));
        sum = (sum ^ word) * 0x9E3779B97F4A7C15;
        sum ^= sum >> 32;
    }
    return sum;
}

// The time is read first: what is written between the two steps then counts as somebody else's.
FileVersion::FileVersion(const fs::path& file) {
    std::error_code error;
    m_time = fs::last_write_time(file, error);
    const std::string contents = ReadWholeFile(file);
    m_size = contents.size();
    Checksum = GetChecksum(contents);
}

bool FileVersion::IsAt(const fs::path& file) const try {
    return (fs::last_write_time(file) == m_time && fs::file_size(file) == m_size) ||
           FileVersion(file).Checksum == Checksum;
} catch (const std::exception&) {
    return false;  // nobody can tell
}

bool FileVersion::IsStill(const fs::path& file) const {
    std::error_code gone;
    return !fs::exists(file, gone) || IsAt(file);
}
