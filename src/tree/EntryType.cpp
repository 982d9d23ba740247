#include "tree/EntryType.h"

#include <typeindex>
#include <unordered_map>

namespace {

struct Registry {
    std::vector<const EntryType*> All;
    std::unordered_map<CString, const EntryType*> ByName;
    std::unordered_map<std::type_index, const EntryType*> ByType;
};

// Made at the first type's registration, whichever file that stands in.
Registry& GetRegistry() {
    static Registry registry;
    return registry;
}

}  // namespace

int EntryTable::FindList(const CString& name) const {
    for (size_t i = 0; i < m_lists.size(); ++i)
        if (m_lists[i].Name == name || m_lists[i].FileName == name) return static_cast<int>(i);
    return -1;
}

EntryType::EntryType(EntryTable&& table) : EntryTable(std::move(table)) {
    auto& registry = GetRegistry();
    registry.All.push_back(this);
    registry.ByName.emplace(Name, this);
    registry.ByType.emplace(*m_typeInfo, this);
}

const EntryType* EntryType::Find(const CString& name) {
    auto& types = GetRegistry().ByName;
    auto found = types.find(name);
    return found == types.end() ? nullptr : found->second;
}

const EntryType* EntryType::FindClass(const CString& name) {
    return name.starts_with('C') ? Find(name.Mid(1)) : nullptr;
}

const EntryType& EntryType::Of(const std::type_info& type) {
    auto& types = GetRegistry().ByType;
    auto found = types.find(type);
    if (found == types.end()) throw std::logic_error(std::string("no entry type for ") + type.name());
    return *found->second;
}

const std::vector<const EntryType*>& EntryType::GetAll() { return GetRegistry().All; }

std::unique_ptr<CTreeEntry> EntryType::Create() const {
    if (!m_create) throw std::logic_error("abstract entry type " + Name);
    auto entry = m_create();
    entry->m_type = this;
    return entry;
}

const ChildListInfo* EntryType::GetListFor(const EntryType& child) const {
    for (auto& list : m_lists)
        if (list.Exists() && child.IsKindOf(*list.Type)) return &list;
    return nullptr;
}

const EntryCommand* EntryType::FindCommand(int id) const {
    for (auto& command : m_commands)
        if (command.Id == id) return &command;
    return nullptr;
}

int NewCommand::GetId() const { return Command ? Command : Type->Menu; }
