// What the windows show, from the text files under resources/. A number gets its name there by standing as NUMBER=Name,
// and the build writes a header for each file. What is asked for and does not exist is a logic_error.
//
//     1391=NoAmount No amount              in resources/strings/bookings.txt
//     LoadStr(Str::NoAmount)               with "resources/strings/bookings.h"
//
// A language module holds the same files and is looked up first; its strings and menus need only their numbers.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "platform/CString.h"
#include "platform/Menu.h"

enum class StringId : int {};
enum class DialogId : int {};

CString LoadStr(StringId id);
// While a StoredWording lives, LoadStr gives what files hold: the single texts that a language module replaces stay as
// they were.
class StoredWording {
public:
    StoredWording();
    ~StoredWording();
    StoredWording(const StoredWording&) = delete;
};
// What the tool tip of a command says. Many have none.
CString LoadPrompt(int command);

CMenu LoadMenuResource(int id);

struct ToolbarResource {
    int Id;
    StringId Title;
    std::vector<int> Commands;  // 0: a separator
};
std::vector<ToolbarResource> LoadToolbars();

// The bytes of a file under resources/, from the language module if it has one.
std::optional<std::string> ReadResource(const CString& name);
// The file's lines without the blank ones and the remarks ("#"). The files are UTF-8, with \n, \t and \\ for those
// characters.
std::vector<CString> ReadResourceLines(const CString& name);
// Takes the word in front of such a line, with the blanks before it and one behind it.
CString TakeWord(CString& line);

// A packed resource file. False when it can't be read; the built-in texts then stay.
bool LoadLanguageModule(const std::filesystem::path& file);
void UnloadLanguageModule();
