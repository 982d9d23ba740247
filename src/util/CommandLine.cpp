#include "util/CommandLine.h"

namespace {

// Every switch of the program. Other words that begin with "/" or "-" are paths.
constexpr const char* Switches[] = {"NOUPDATE",    "LOG",  "Test",       "Threadtest",      "DOKUDATUM",
                                    "OHNEVORGABE", "EDIT", "ENTSPERREN", "STAPELVERWALTUNG"};

std::vector<CString> g_arguments;

bool IsSwitch(const CString& argument, const CString& name) {
    return (argument.starts_with('/') || argument.starts_with('-')) && argument.Mid(1).EqualsNoCase(name);
}

bool IsAnySwitch(const CString& argument) {
    return std::any_of(std::begin(Switches), std::end(Switches),
                       [&](const char* name) { return IsSwitch(argument, name); });
}

}  // namespace

void SetCommandLine(std::vector<CString> arguments) { g_arguments = std::move(arguments); }

bool HasCommandLineSwitch(const CString& name) {
    return std::any_of(g_arguments.begin(), g_arguments.end(),
                       [&](const CString& argument) { return IsSwitch(argument, name) && IsAnySwitch(argument); });
}

bool GetCommandLineFilename(CString& filename) {
    const auto found = std::find_if_not(g_arguments.begin(), g_arguments.end(), IsAnySwitch);
    if (found == g_arguments.end()) return false;
    filename = *found;
    return true;
}
