// The folders that the desktop gives its user.
#pragma once

#include <filesystem>

// The folder for documents where it exists, else the home folder.
std::filesystem::path GetDocumentsFolder();
