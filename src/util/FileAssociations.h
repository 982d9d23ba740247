// Tells the desktop, for this user, which program opens project files: a desktop entry and two MIME types.
#pragma once

#include <filesystem>

// Writes only what differs from what is there.
void RegisterFileAssociations(const std::filesystem::path& program, const std::filesystem::path& dataFolder);
