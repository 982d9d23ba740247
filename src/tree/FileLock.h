// Keeps a second program from opening the same file. The lock ends with its holder, also when that one crashes.
#pragma once

#include <filesystem>

class FileLock {
public:
    // Raises CFileException when somebody else has it. A file that is missing, or lies where there are no locks, is
    // free.
    explicit FileLock(const std::filesystem::path& path);
    ~FileLock();
    FileLock(const FileLock&) = delete;

    // Whether the locked file is the one that lies there now.
    bool Holds(const std::filesystem::path& path) const;

private:
    int m_file = -1;
};
