#include "tree/EntryType.h"

#include <set>
#include <typeindex>

namespace {

struct Kinds {
    std::vector<const EntryType*> All;      // each behind its base
    std::vector<const EntryType*> Waiting;  // for their base, which stands in a file that comes later
    Registry<CString, const EntryType*> ByName;
    Registry<std::type_index, const EntryType*> ByClass;
};

// Made when the first type is registered, whichever file that stands in.
Kinds& GetKinds() {
    static Kinds kinds;
    return kinds;
}

}  // namespace

int ListedKind::GetId() const { return Command ? Command : GetType()->Menu; }

bool ChildListInfo::Takes(const EntryType& type) const {
    return !type.InAnyList &&
           std::any_of(Kinds.begin(), Kinds.end(), [&](auto& kind) { return type.IsKindOf(*kind.GetType()); });
}

bool ChildListInfo::MayHold(const EntryType& type) const { return type.InAnyList ? Stored : Takes(type); }

int EntryTable::FindList(const CString& name) const {
    for (size_t i = 0; i < m_lists.size(); ++i)
        if (m_lists[i].Name == name || m_lists[i].FileName == name) return static_cast<int>(i);
    return -1;
}

const TypeTable* EntryTable::GetBase() const { return Base; }

EntryType::EntryType(EntryTable&& table) : EntryTable(std::move(table)) {
    auto& kinds = GetKinds();
    kinds.ByName.Add(Name, this, "The type name " + Name, m_where);
    kinds.ByClass.Add(*m_class, this, "The class of " + Name, m_where);
    *m_kind = this;
    if (!Base || std::find(kinds.All.begin(), kinds.All.end(), Base) != kinds.All.end())
        Complete();
    else
        kinds.Waiting.push_back(this);
}

// Called once the table of the base is complete.
void EntryType::Complete() const {
    if (Base) {
        Inherit(*Base, Base->m_lists.size());
        m_lists.insert(m_lists.begin(), Base->m_lists.begin(), Base->m_lists.end());
    }
    auto& kinds = GetKinds();
    kinds.All.push_back(this);
    for (auto derived : std::vector(kinds.Waiting)) {
        if (derived->Base != this) continue;
        std::erase(kinds.Waiting, derived);
        derived->Complete();
    }
}

const EntryType* EntryType::Find(const CString& name) {
    auto found = GetKinds().ByName.Find(name);
    return found ? *found : nullptr;
}

const EntryType* EntryType::FindClass(const CString& name) {
    return name.starts_with('C') ? Find(name.Mid(1)) : nullptr;
}

const EntryType& EntryType::Of(const std::type_info& type) {
    auto found = GetKinds().ByClass.Find(type);
    if (!found) throw std::logic_error(std::string("no entry type for ") + type.name());
    return **found;
}

const std::vector<const EntryType*>& EntryType::GetAll() { return GetKinds().All; }

std::unique_ptr<CTreeEntry> EntryType::Create() const {
    if (IsAbstract()) throw std::logic_error("abstract entry type " + Name);
    auto entry = m_create();
    entry->m_type = this;
    return entry;
}

const ChildListInfo* EntryType::GetListFor(const EntryType& child) const {
    for (auto& list : m_lists)
        if (list.Takes(child)) return &list;
    return nullptr;
}

const EntryCommand* EntryType::FindCommand(int id) const {
    for (auto type = this; type; type = type->Base)
        if (auto command = type->m_behaviour->Commands.Find(id)) return command;
    return nullptr;
}

// The check

std::vector<CString> EntryTable::Check() const {
    auto slips = TypeTable::Check();
    auto note = [&](const CString& slip) { slips.push_back(GetClassName() + ": " + slip); };
    if (m_create && GetVersions().empty()) note("it has no record");
    for (auto& field : GetFields())
        if (field.Target && !field.Target->Named)
            note("the field " + field.Name + " refers to " + field.Target->Name + ", which is not named");
    std::set<CString> names;
    std::set<uint32_t> members;
    std::set<int> commands;
    for (size_t i = 0; i < m_lists.size(); ++i) {
        auto& list = m_lists[i];
        const CString what = "the list " + list.Name;
        if (!names.insert(list.FileName).second || FindFileName(list.FileName)) note(what + " has the name of another");
        if (!members.insert(list.Offset).second) note(what + " has the member of another");
        if (auto slip = CheckStored(Declared::AList, i, list.Stored); !slip.empty()) note(what + slip);
        if (list.Kinds.empty()) note(what + " takes nothing");
        for (auto& kind : list.Kinds) {
            auto type = kind.GetType(), first = list.Kinds[0].GetType();
            if (!type || !first) {
                note(what + " takes a class that has no table");
                continue;
            }
            if (!list.Mixed && !type->IsKindOf(*first)) note(what + " can't hold " + type->Name);
            if (int id = kind.GetId(); id && !commands.insert(id).second)
                note("two kinds have the command " + std::to_string(id));
        }
    }
    return slips;
}

std::vector<CString> EntryType::Check() const {
    auto slips = EntryTable::Check();
    if (IsAbstract()) return slips;
    const auto entry = Create();
    for (auto other : GetAll())
        if (other->m_isInstance(*entry) && !IsKindOf(*other))
            slips.push_back(GetClassName() + ": its table does not name its base " + other->GetClassName());
    return slips;
}
