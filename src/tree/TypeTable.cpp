#include "tree/TypeTable.h"

#include <set>

#include "platform/Resources.h"
#include "util/Split.h"
#include "util/Strings.h"

CString MakeFileName(const CString& name) {
    static const CString umlauts = "äöüÄÖÜß", letters = "aouAOUs";
    CString result = name;
    for (char& c : result) {
        if (size_t umlaut = umlauts.find(c); umlaut != CString::npos) c = letters[umlaut];
        bool plain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
        if (!plain) c = '_';
    }
    return result;
}

std::vector<CString> SplitNames(const CString& names) {
    std::vector<CString> result;
    for (CString& name : SplitQuoted(names, ','))
        if (!name.Trim().empty()) result.push_back(std::move(name));
    return result;
}

const Field* TypeTable::FindProperty(const CString& name) const {
    if (m_byName.empty())
        for (size_t i = 0; i < m_fields.size(); ++i) m_byName.emplace(m_fields[i].Name, i);
    auto found = m_byName.find(name);
    return found == m_byName.end() ? nullptr : &m_fields[found->second];
}

const Field* TypeTable::FindFileName(const CString& name) const {
    if (m_byFileName.empty())
        for (size_t i = 0; i < m_fields.size(); ++i) m_byFileName.emplace(m_fields[i].FileName, i);
    auto found = m_byFileName.find(name);
    return found == m_byFileName.end() ? nullptr : &m_fields[found->second];
}

const PropertyRule* TypeTable::FindRule(const CString& name) const {
    for (auto& rule : m_rules)
        if (rule.Name == name) return &rule;
    return nullptr;
}

bool TypeTable::HasProperty(const CString& name) const {
    if (FindRule(name)) return true;
    if (auto field = FindProperty(name)) return field->InProperties;
    return std::any_of(Aliases.begin(), Aliases.end(), [&](auto& alias) { return LoadStr(alias.first) == name; });
}

std::vector<int> TypeTable::GetVersions() const {
    std::vector<int> versions;
    for (auto& version : m_versions) versions.push_back(version.Version);
    return versions;
}

const void* TypeTable::GetDefaults() const {
    if (!m_defaults) m_defaults = m_makeDefaults();
    return m_defaults.get();
}

void TypeTable::AfterRead(void* object, int version) const {
    // When a record is read, the base's function has been called with the base's own version already.
    if (auto base = GetBase(); base && version == 0) base->AfterRead(object, 0);
    if (m_afterRead) m_afterRead(object, version);
}

// Records

const TypeTable::VersionText* TypeTable::FindVersion(int version) const {
    auto found = std::find_if(m_versions.begin(), m_versions.end(), [&](auto& v) { return v.Version == version; });
    return found == m_versions.end() ? nullptr : &*found;
}

RecordItem TypeTable::ResolveItem(CString name) const {
    if (name == "note") return {RecordItem::Note};
    if (name == "note again") return {RecordItem::NoteAgain};
    if (name == "[]") return {RecordItem::EmptyArray};
    if (name == "text=") return {RecordItem::Text};
    if (name == "entry=") return {RecordItem::NoEntry};
    if (name.starts_with("int=")) return {RecordItem::Int, 0, std::stoi(name.substr(4))};
    if (name.starts_with("number=")) return {RecordItem::Number, 0, std::stoi(name.substr(7))};
    if (name == "base" && GetBase() && GetBase()->m_newest) return {RecordItem::Base};
    for (size_t i = 0; i < m_oldItems.size(); ++i)
        if (m_oldItems[i].Name == name) return {RecordItem::Old, static_cast<uint16_t>(i)};
    auto kind = RecordItem::AList;
    if (name.ends_with(":plain")) {
        name.resize(name.size() - 6);
        kind = RecordItem::APlainList;
    } else if (name.ends_with(":rest")) {
        name.resize(name.size() - 5);
        kind = RecordItem::RestOfList;
    }
    if (int list = FindList(name); list >= 0) return {kind, static_cast<uint16_t>(list)};
    if (auto field = FindFileName(name); field && kind == RecordItem::AList)
        return {RecordItem::AField, static_cast<uint16_t>(field - m_fields.data())};
    throw std::logic_error("no such item: " + name);
}

const std::vector<RecordItem>* TypeTable::GetRecord(int version) const {
    if (auto found = m_records.find(version); found != m_records.end()) return &found->second;
    auto text = FindVersion(version);
    if (!text) return nullptr;
    std::vector<RecordItem> items;
    for (auto& name : text->Items) items.push_back(ResolveItem(name));
    // Unless it is named, here or in the base, the data note comes first.
    if (NoteInRecord && std::none_of(items.begin(), items.end(), [](auto& item) {
            return item.What == RecordItem::Note || item.What == RecordItem::Base;
        }))
        items.insert(items.begin(), {RecordItem::Note});
    return &(m_records[version] = std::move(items));
}

// Building

void TypeTable::AddField(Declared::Kind what, Field&& field) {
    if (what == Declared::AField) {
        field.FileName = MakeFileName(field.Name);
        field.InPlaceholders = field.Kind != FieldKind::Flag && field.Kind != FieldKind::Values;
        if (field.Kind == FieldKind::Int) field.InTexts = false;
    }
    auto& fields = what == Declared::AField ? m_fields : m_lines;
    m_order.push_back({what, static_cast<uint16_t>(fields.size())});
    fields.push_back(std::move(field));
}

Field& TypeTable::GetLastField(std::initializer_list<FieldKind> kinds) {
    if (m_order.empty() || m_order.back().What == Declared::AList) {
        Slip("an option of a field stands behind no field");
        return m_noField;
    }
    auto& field = m_order.back().What == Declared::AField ? m_fields.back() : m_lines.back();
    if (kinds.size() > 0 && std::find(kinds.begin(), kinds.end(), field.Kind) == kinds.end())
        Slip("the field " + field.Name + " has an option for fields of another kind");
    return field;
}

void TypeTable::AddRecord(int version, const CString& items) {
    if (version < 1 || FindVersion(version)) Slip("version " + std::to_string(version) + " can't be declared (again)");
    m_versions.push_back({version, SplitNames(items)});
    m_newest = std::max(m_newest, version);
}

void TypeTable::CopyRecord(int version) {
    auto earlier = FindVersion(version);
    if (!earlier || earlier == &m_versions.back())
        return Slip("there is no version " + std::to_string(version) + " to be like");
    if (!m_versions.back().Items.empty()) Slip("a version has items of its own, and is like another");
    m_versions.back().Items = earlier->Items;
}

void TypeTable::EditRecord(const CString& item, bool remove, const CString& names) {
    if (m_versions.empty()) return Slip("items stand behind no record");
    auto& items = m_versions.back().Items;
    auto at = items.end();
    if (!item.empty()) {
        at = std::find(items.begin(), items.end(), item);
        if (at == items.end())
            return Slip("version " + std::to_string(m_versions.back().Version) + " has no item " + item);
        at = remove ? items.erase(at) : at + 1;
    }
    const auto added = SplitNames(names);
    items.insert(at, added.begin(), added.end());
}

void TypeTable::Inherit(const TypeTable& base, size_t baseLists) const {
    const size_t before[] = {base.m_fields.size(), baseLists, base.m_lines.size()};  // by Declared::Kind
    for (auto& declared : m_order) declared.Index = static_cast<uint16_t>(declared.Index + before[declared.What]);
    auto prepend = [](auto& own, const auto& inherited) {
        own.insert(own.begin(), inherited.begin(), inherited.end());
    };
    prepend(m_order, base.m_order);
    prepend(m_fields, base.m_fields);
    prepend(m_lines, base.m_lines);
    prepend(m_oldItems, base.m_oldItems);
    prepend(Aliases, base.Aliases);
    for (auto& rule : base.m_rules)
        if (!FindRule(rule.Name)) m_rules.push_back(rule);
}

static std::vector<const ValueType*>& ValueTypes() {
    static std::vector<const ValueType*> all;
    return all;
}

ValueType::ValueType(TypeTable&& table) : TypeTable(std::move(table)) { ValueTypes().push_back(this); }

const std::vector<const ValueType*>& ValueType::GetAll() { return ValueTypes(); }

// The check

int TypeTable::CountInRecord(Declared::Kind what, size_t index) const {
    int count = 0;
    for (auto& item : *GetRecord(m_newest)) {
        const bool isList = item.What == RecordItem::AList || item.What == RecordItem::APlainList;
        // An inherited field or list has the same index here and in the base.
        if (item.What == RecordItem::Base) count += GetBase()->CountInRecord(what, index);
        count += item.Index == index && (what == Declared::AList ? isList : item.What == RecordItem::AField);
    }
    return count;
}

bool TypeTable::StoresNote() const {
    return std::ranges::any_of(*GetRecord(m_newest), [&](auto& item) {
        return item.What == RecordItem::Note || (item.What == RecordItem::Base && GetBase()->StoresNote());
    });
}

CString TypeTable::CheckStored(Declared::Kind what, size_t index, bool inRecord) const {
    // Without a record there is nothing to say: it is never stored, or has a slip of its own.
    if (!m_records.contains(m_newest)) return {};
    const int count = CountInRecord(what, index);
    if (count == inRecord) return {};
    if (count == 0) return " is neither in the newest record nor declared as not stored";
    return inRecord ? " stands twice in the newest record" : " is in the newest record, but declared as not stored";
}

std::vector<CString> TypeTable::Check() const {
    std::vector<CString> slips;
    auto note = [&](const CString& slip) { slips.push_back(GetClassName() + ": " + slip); };
    for (auto& slip : m_slips) note(slip);
    for (auto& version : m_versions) {
        try {
            GetRecord(version.Version);
        } catch (const std::logic_error& error) {
            note("version " + std::to_string(version.Version) + ": " + error.what());
        }
    }
    if (NoteInRecord && m_records.contains(m_newest) && !StoresNote())
        note("the data note is neither in the newest record nor in its base's");
    std::set<uint32_t> members;
    for (size_t i = 0; i < m_fields.size(); ++i) {
        auto& field = m_fields[i];
        const CString what = "the field " + field.Name;
        if (FindProperty(field.Name) != &field || FindFileName(field.FileName) != &field)
            note(what + " has the name of another");
        if (!members.insert(field.Offset).second) note(what + " has the member of another");
        if (auto slip = CheckStored(Declared::AField, i, field.InRecord); !slip.empty()) note(what + slip);
        if (field.Kind == FieldKind::Values && field.Values.Type->m_versions.empty())
            note(what + " holds values without a record");
    }
    for (auto declared : m_order) {
        if (declared.What == Declared::AList || GetLine(declared).OnlyWith.empty()) continue;
        auto& name = GetLine(declared).OnlyWith;
        if (auto flag = FindProperty(name); !flag || flag->Kind != FieldKind::Flag) note("there is no flag " + name);
    }
    for (auto& rule : m_rules)
        if (FindRule(rule.Name) != &rule) note("the property " + rule.Name + " is declared twice");
    for (auto& [resource, name] : Aliases)
        if (!FindRule(name) && !FindProperty(name)) note("the alias of " + name + " names no property");
    return slips;
}
