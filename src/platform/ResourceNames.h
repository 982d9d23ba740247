// The names that the files under resources/ give their numbers, for the files that refer to each other by them. The
// code has them as constants, from the header that the build writes for each file: "resources/menus.h".
#pragma once

#include <span>
#include <string_view>

struct ResourceName {
    std::string_view Name;  // as the code spells it: "Cmd::Save"
    int Number;
};

std::span<const ResourceName> GetResourceNames();
// Null when nothing has this name.
const ResourceName* FindResourceName(std::string_view name);
// An unknown name is a logic_error.
int GetResourceNumber(std::string_view name);
