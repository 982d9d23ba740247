// What the windows show, by number, from the text files under resources/: strings, menus, toolbars, dialogs. A language
// module holds the same files and is looked up first.
#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "platform/CString.h"
#include "platform/Menu.h"

// Empty when there is none of that number.
CString LoadStringResource(int id);

// A menu by the number of its kind of entry, or the main menu (0). Empty when there is none.
CMenu LoadMenuResource(int id);

// The bytes of a file under resources/, from the language module if it has one.
std::optional<std::string> ReadResource(const CString& name);

// A packed resource file. False when it can't be read; the built-in texts then stay.
bool LoadLanguageModule(const std::filesystem::path& file);
void UnloadLanguageModule();
