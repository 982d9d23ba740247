// Keeps a second program from opening the same file. The lock ends with its holder, also when that one crashes.
#pragma once

#include <cstdint>
#include <filesystem>

// The state of a file as it was read or written here. On another computer no lock keeps anybody from writing a new one.
class FileVersion {
public:
    explicit FileVersion(const std::filesystem::path& file);
    // A state of which only the checksum was noted down. With 0, that of no file: whatever lies there is another one.
    explicit FileVersion(uint64_t checksum = 0) : Checksum(checksum) {}

    // Whether the file there is in this state. Another time alone doesn't count: synchronising and copying may change
    // it.
    bool IsAt(const std::filesystem::path& file) const;
    // The same, but true as well when nothing lies there.
    bool IsStill(const std::filesystem::path& file) const;

    uint64_t Checksum;

private:
    std::filesystem::file_time_type m_time;
    uintmax_t m_size = 0;
};

class FileLock {
public:
    // Raises CFileException when somebody else has locked the file. A file that is missing, or lies where there are no
    // locks, is free.
    explicit FileLock(const std::filesystem::path& path);
    ~FileLock();
    FileLock(const FileLock&) = delete;

    // Whether the locked file is the one that lies there now.
    bool Holds(const std::filesystem::path& path) const;

    FileVersion Version;  // what its holder knows of the file

private:
    int m_file = -1;
};
