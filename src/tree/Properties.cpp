// Properties by name, and the placeholders that stand for them in texts.
#include <charconv>

#include "platform/Resources.h"
#include "tree/CTreeEntry.h"
#include "tree/EntryReference.h"
#include "tree/EntryType.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

constexpr std::string_view KeyPrefix = "Key ";
// The answer of an entry that ends the look-up in the entries above with an empty text.
constexpr const char* EmptyValue = "leerwert";

bool ReadFlag(const CString& value) {
    static constexpr std::string_view yes[] = {"TRUE", "WAHR", "X", "J", "Y", "YES", "JA"};
    return std::find(std::begin(yes), std::end(yes), value.Upper()) != std::end(yes) || StrToInt(value) > 0;
}

// The value of a field as a text, with references as people see them, or as they are stored.
CString GetText(const Field& field, const void* object, bool stored) {
    switch (field.Kind) {
        case FieldKind::Text:
            return field.In<CString>(object);
        case FieldKind::Reference: {
            auto& reference = field.In<EntryReferenceBase>(object);
            return stored ? reference.GetText() : reference.GetCaption();
        }
        case FieldKind::Flag:
            return field.In<bool>(object) ? "Ja" : "Nein";
        case FieldKind::Int:
            return IntStr(field.In<int>(object));
        case FieldKind::Number:
            return DoubleStr({}, field.Decimals, field.In<double>(object));
        case FieldKind::Date:
            return DateStr(field.In<COleDateTime>(object));
        case FieldKind::Values:
            break;
    }
    return {};
}

void SetText(const Field& field, void* object, const CString& value) {
    switch (field.Kind) {
        case FieldKind::Text:
            field.In<CString>(object) = value;
            break;
        case FieldKind::Reference:
            field.In<EntryReferenceBase>(object).SetText(value);
            break;
        case FieldKind::Flag:
            field.In<bool>(object) = ReadFlag(value);
            break;
        case FieldKind::Int:
            field.In<int>(object) = StrToInt(value);
            break;
        case FieldKind::Number:
            field.In<double>(object) = field.IsAmount ? ParseBetrag(value).value_or(0) : StrToDouble(value);
            break;
        case FieldKind::Date:
            field.In<COleDateTime>(object) = ParseDateInput(value);
            break;
        case FieldKind::Values:
            break;
    }
}

bool HoldsText(const Field& field) { return field.Kind == FieldKind::Text || field.Kind == FieldKind::Reference; }

// The property that a placeholder of a rich text means: "_" stands for a blank, letters may be written as "\'fc", and
// what the word processor put between them ("\b0") doesn't count.
CString ReadRichName(std::string_view raw) {
    CString name;
    for (size_t i = 0; i < raw.size(); ++i) {
        char character = raw[i] == '_' ? ' ' : raw[i];
        if (character == '\r' || character == '\n') continue;
        if (character == '\\') {
            int byte = 0;
            auto digits = raw.substr(std::min(i + 2, raw.size()), 2);
            if (raw.substr(i).starts_with("\\'") &&
                std::from_chars(digits.data(), digits.data() + digits.size(), byte, 16).ptr == digits.data() + 2) {
                name += static_cast<char>(byte);
                i += 3;
                continue;
            }
            i = std::min(raw.find(' ', i), raw.size());
            character = ' ';
        }
        if (character != ' ' || !name.ends_with(' ')) name += character;
    }
    return name.TrimLeft();
}

class RichTextFiller {
public:
    RichTextFiller(const CTreeEntry& entry, bool markUnanswered) : m_entry(entry), m_markUnanswered(markUnanswered) {}

    CString Fill(std::string_view text) {
        CString result;
        for (;;) {
            size_t begin = text.find("<<");
            if (begin == std::string_view::npos) break;
            size_t name = begin + (text.substr(begin).starts_with("<<-") ? 3 : 2), end = text.find(">>", name);
            if (end == std::string_view::npos) break;
            result += text.substr(0, begin);
            size_t behind = end + 2;
            auto value = GetValue(text.substr(name, end - name));
            if (!value) {
                result += text.substr(begin, behind - begin);
            } else {
                result += *value;
                // "@" separates the value from what follows, if there is a value.
                if (text.substr(behind).starts_with('@')) {
                    ++behind;
                    if (!value->empty()) result += ' ';
                }
            }
            text.remove_prefix(behind);
        }
        return result += text;
    }

private:
    // Placeholders inside the value are filled too, but not the one that it is put in for.
    std::optional<CString> GetValue(std::string_view raw) {
        CString name = ReadRichName(raw);
        if (std::find(m_open.begin(), m_open.end(), name) != m_open.end()) return {};
        auto value = m_entry.LookUpProperty(name);
        if (!value) return m_markUnanswered ? std::nullopt : std::optional(CString());
        m_open.push_back(name);
        CString filled = Fill(RtfString(*value));
        m_open.pop_back();
        return filled;
    }

    const CTreeEntry& m_entry;
    const bool m_markUnanswered;
    std::vector<CString> m_open;
};

}  // namespace

CString CTreeEntry::GetProperty(const CString& name) const { return GetPropertyReader(name)(*this); }

PropertyReader CTreeEntry::GetPropertyReader(const CString& name) const {
    auto& type = GetType();
    FollowRenamesFor(type);
    if (auto rule = type.FindRule(name)) return [rule](const CTreeEntry& entry) { return rule->Get(&entry); };
    if (auto field = type.FindProperty(name); field && field->InProperties)
        return [field](const CTreeEntry& entry) { return GetText(*field, &entry, false); };
    if (name == "DataNoteId") return [](const CTreeEntry& entry) { return entry.m_note ? IntStr(entry.GetId()) : "-"; };
    // Second names mean the table's own property, whatever a class answers to the first.
    if (name.starts_with(KeyPrefix)) {
        CString plain = name.substr(KeyPrefix.size());
        auto rule = type.FindRule(plain);
        auto field = type.FindProperty(plain);
        if ((rule && rule->Derived) || (field && HoldsText(*field))) return CTreeEntry::GetPropertyReader(plain);
    }
    for (auto& [resource, property] : type.Aliases)
        if (!name.empty() && LoadStr(resource) == name) return CTreeEntry::GetPropertyReader(property);
    return [](const CTreeEntry&) { return CString(); };
}

std::function<void(void*, const CString&)> TypeTable::FindSetter(const CString& name) const {
    if (auto rule = FindRule(name); rule && rule->Set) return rule->Set;
    if (auto field = FindProperty(name); field && field->InProperties)
        return [field](void* object, const CString& value) { SetText(*field, object, value); };
    for (auto& [resource, property] : Aliases)
        if (!name.empty() && LoadStr(resource) == name) return FindSetter(property);
    return {};
}

bool CTreeEntry::SetProperty(const CString& name, const CString& value) {
    const auto set = GetType().FindSetter(name);
    if (set) set(this, value);
    return set != nullptr;
}

void CTreeEntry::ReplaceFields(CString& text) const {
    if (!text.Contains("[")) return;
    auto& type = GetType();
    FollowRenamesFor(type);
    // Values are made only for placeholders that are there; one that an earlier value brought counts.
    auto replace = [&](const CString& name, auto getValue) {
        CString placeholder = "[" + name + "]";
        if (!name.empty() && text.Contains(placeholder)) text.Replace(placeholder, getValue());
    };
    for (auto& rule : type.GetRules())
        if (!type.FindProperty(rule.Name)) replace(rule.Name, [&] { return rule.Get(this); });
    for (auto& field : type.GetFields()) {
        if (!field.InPlaceholders) continue;
        auto getValue = [&] {
            return HoldsText(field) ? GetText(field, this, true) : CTreeEntry::GetPropertyReader(field.Name)(*this);
        };
        replace(field.Name, getValue);
        if (!HoldsText(field)) continue;
        for (auto& [resource, property] : type.Aliases)
            if (property == field.Name) replace(LoadStr(resource), getValue);
    }
}

std::optional<CString> CTreeEntry::LookUpProperty(const CString& name) const {
    for (auto entry = this; entry; entry = entry->m_parent) {
        CString value = entry->GetProperty(name);
        if (value == EmptyValue) return CString();
        if (!value.empty()) return value;
    }
    return {};
}

void CTreeEntry::ReplaceAngleFields(CString& text, bool markUnanswered) const {
    text = RichTextFiller(*this, markUnanswered).Fill(text);
    // Lets a text show double angle brackets.
    text.Replace("%<%", "<<");
    text.Replace("%>%", ">>");
}
