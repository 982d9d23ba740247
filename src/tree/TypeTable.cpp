#include "tree/TypeTable.h"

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

const std::vector<RecordItem>* TypeTable::GetRecord(int version) const {
    if (auto found = m_records.find(version); found != m_records.end()) return &found->second;
    auto text = std::find_if(m_versions.begin(), m_versions.end(), [&](auto& v) { return v.Version == version; });
    if (text == m_versions.end()) return nullptr;

    auto resolve = [&](CString name) -> RecordItem {
        if (name == "note") return {RecordItem::Note};
        if (name == "note again") return {RecordItem::NoteAgain};
        if (name == "[]") return {RecordItem::EmptyArray};
        if (name == "text=") return {RecordItem::Text};
        if (name.starts_with("int=")) return {RecordItem::Int, 0, std::stoi(name.substr(4))};
        if (name.starts_with("number=")) return {RecordItem::Number, 0, std::stoi(name.substr(7))};
        for (size_t i = 0; i < m_oldItems.size(); ++i)
            if (m_oldItems[i].Name == name) return {RecordItem::Old, static_cast<uint16_t>(i)};
        auto kind = RecordItem::AList;
        if (name.ends_with(":plain")) {
            name.resize(name.size() - 6);
            kind = RecordItem::APlainList;
        }
        if (int list = FindList(name); list >= 0) return {kind, static_cast<uint16_t>(list)};
        if (auto field = FindFileName(name))
            return {RecordItem::AField, static_cast<uint16_t>(field - m_fields.data())};
        throw std::logic_error(GetClassName() + ": no such item in a record: " + name);
    };
    std::vector<RecordItem> items;
    bool noteNamed = std::find(text->Items.begin(), text->Items.end(), "note") != text->Items.end();
    if (NoteInRecord && !noteNamed) items.push_back({RecordItem::Note});
    for (auto& name : text->Items) items.push_back(resolve(name));
    return &(m_records[version] = std::move(items));
}
