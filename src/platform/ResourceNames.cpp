#include "platform/ResourceNames.h"

#include <algorithm>
#include <stdexcept>
#include <string>

static constexpr ResourceName Names[] = {
#include "resources/names.inc"
};

std::span<const ResourceName> GetResourceNames() { return Names; }

const ResourceName* FindResourceName(std::string_view name) {
    const auto found = std::ranges::find(Names, name, &ResourceName::Name);
    return found == std::end(Names) ? nullptr : found;
}

int GetResourceNumber(std::string_view name) {
    if (const ResourceName* found = FindResourceName(name)) return found->Number;
    throw std::logic_error("The resources have no " + std::string(name));
}
