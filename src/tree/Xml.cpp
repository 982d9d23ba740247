// Entries, and the values inside them, as elements of an XML project file.
#include <tinyxml2.h>

#include "platform/Clock.h"
#include "tree/CTreeEntry.h"
#include "tree/EntryReference.h"
#include "tree/EntryType.h"
#include "util/Dates.h"
#include "util/Encoding.h"
#include "util/Numbers.h"
#include "util/Strings.h"

using tinyxml2::XMLElement;
using tinyxml2::XMLPrinter;

namespace {

constexpr const char* TypeOf = "TypeOf";
constexpr const char* Identity = "iID";

[[noreturn]] void Refuse(const XMLElement& element, const CString& reason) {
    throw CArchiveException("Line " + IntStr(element.GetLineNum()) + ": " + reason);
}

void WriteElement(XMLPrinter& parent, const Field& field, const CString& text) {
    parent.OpenElement(field.FileName.c_str());
    parent.PushText(text.c_str());
    parent.CloseElement();
}

CString DateText(const Field& field, const COleDateTime& date) {
    auto& invalid = field.InvalidInXml;
    if (field.EmptyIsNull && date.GetStatus() == COleDateTime::null) return {};
    if (!date.IsValid()) return invalid.empty() ? CString() : invalid[0];
    CString text = DateFileStr(date);
    if (std::find(invalid.begin(), invalid.end(), text) == invalid.end()) return text;
    // Here, the usual form of this day stands for a date that is not valid, so it is written in the other form that is
    // read.
    return IntStrPadded(date.GetYear(), 4) + "-" + IntStrPadded(date.GetMonth(), 2) + "-" +
           IntStrPadded(date.GetDay(), 2);
}

COleDateTime ReadDate(const Field& field, const CString& text) {
    if (field.EmptyIsNull && text.empty()) return COleDateTime::Null();
    auto& invalid = field.InvalidInXml;
    if (std::find(invalid.begin(), invalid.end(), text) != invalid.end()) return COleDateTime::Invalid();
    auto date = ParseDateFile(text);
    return date.IsValid() || !field.MissingIsNow ? date : GetCurrentTime();
}

bool IsAttribute(const Field& field) {
    return field.Kind == FieldKind::Flag || field.Kind == FieldKind::Int || field.Kind == FieldKind::Date;
}

CString NumberText(const Field& field, double number) {
    int decimals = field.Decimals;
    if (field.ExactInXml)
        while (decimals < 12 && StrToDouble(DoubleStr(".", decimals, number)) != number) ++decimals;
    return DoubleStr({}, decimals, number);
}

void WriteAttribute(const Field& field, const void* object, const void* defaults, XMLPrinter& element) {
    auto differs = [&]<class T>(const T& value) { return field.AlwaysInXml || !(value == field.In<T>(defaults)); };
    const char* name = field.FileName.c_str();
    if (field.Kind == FieldKind::Flag) {
        if (bool flag = field.In<bool>(object); differs(flag)) element.PushAttribute(name, flag ? "Y" : "N");
    } else if (field.Kind == FieldKind::Int) {
        if (int number = field.In<int>(object); differs(number)) element.PushAttribute(name, number);
    } else if (auto& date = field.In<COleDateTime>(object);
               // Without a text for it, a date that is not valid is left out.
               field.AlwaysInXml || date.IsValid() || !field.InvalidInXml.empty()) {
        element.PushAttribute(name, DateText(field, date).c_str());
    }
}

void WriteValue(const Field& field, const void* value, XMLPrinter& parent);

void WriteElements(const Field& field, const void* object, const void* defaults, XMLPrinter& parent) {
    auto differs = [&]<class T>(const T& value) { return field.AlwaysInXml || !(value == field.In<T>(defaults)); };
    if (field.Kind == FieldKind::Text) {
        if (auto& text = field.In<CString>(object); differs(text)) WriteElement(parent, field, EscapeText(text));
    } else if (field.Kind == FieldKind::Reference) {
        auto& text = field.In<EntryReferenceBase>(object).GetText();
        if (field.AlwaysInXml || !text.empty()) WriteElement(parent, field, EscapeText(text));
    } else if (field.Kind == FieldKind::Number) {
        if (double number = field.In<double>(object); differs(number))
            WriteElement(parent, field, NumberText(field, number));
    } else if (field.Kind == FieldKind::Values) {
        const void* list = &field.In<char>(object);
        for (size_t i = 0; i < field.Values.Size(list); ++i) WriteValue(field, field.Values.At(list, i), parent);
    }
}

void WriteAttributes(const TypeTable& type, const void* object, XMLPrinter& element) {
    for (auto& field : type.GetFields())
        if (field.InXml && IsAttribute(field)) WriteAttribute(field, object, type.GetDefaults(), element);
}

void WriteValue(const Field& field, const void* value, XMLPrinter& parent) {
    auto& type = *field.Values.Type;
    parent.OpenElement(field.FileName.c_str());
    parent.PushAttribute(TypeOf, type.Name.c_str());
    WriteAttributes(type, value, parent);
    for (auto& inner : type.GetFields())
        if (inner.InXml) WriteElements(inner, value, type.GetDefaults(), parent);
    parent.CloseElement();
}

// Files hold the items in the table's order, so the search begins at the last one found.
template <class Item, class Matches>
const Item* Find(const std::vector<Item>& items, size_t& last, Matches matches) {
    for (size_t i = 0; i < items.size(); ++i) {
        size_t at = (last + i) % items.size();
        if (matches(items[at])) return last = at, &items[at];
    }
    return nullptr;
}

void ReadValue(const Field& field, void* object, const XMLElement& element);

// Reads the fields of an element into an object that holds its defaults. Child elements that are no field are left.
class FieldReader {
public:
    FieldReader(const TypeTable& type, void* object, const XMLElement& element)
        : m_type(type), m_object(object), m_element(element) {
        for (auto attribute = element.FirstAttribute(); attribute; attribute = attribute->Next()) {
            auto field = FindField(attribute->Name());
            if (field && IsAttribute(*field) && IsGiven(*field, attribute->Value()))
                Read(*field, FromUtf8(attribute->Value()));
        }
        m_last = 0;
        for (auto& field : type.GetFields())
            if (field.Kind == FieldKind::Date && !HasAttribute(field))
                field.In<COleDateTime>(object) = field.MissingIsNow ? GetCurrentTime() : COleDateTime::Invalid();
    }

    bool ReadChild(const XMLElement& child) {
        auto field = FindField(child.Name());
        if (!field) return false;
        if (field->Kind == FieldKind::Values) return ReadValue(*field, m_object, child), true;
        // The first element of a name counts, and an attribute goes before it.
        const bool mayRepeat = field <= m_furthest;
        m_furthest = std::max(m_furthest, field);
        if (mayRepeat && m_element.FirstChildElement(child.Name()) != &child) return true;
        if (IsAttribute(*field) && HasAttribute(*field)) return true;
        const char* text = child.GetText();
        Read(*field, text ? FromUtf8(text) : CString());
        return true;
    }

private:
    const Field* FindField(std::string_view name) {
        return Find(m_type.GetFields(), m_last, [&](auto& field) { return field.InXml && field.FileName == name; });
    }
    bool HasAttribute(const Field& field) const { return IsGiven(field, m_element.Attribute(field.FileName.c_str())); }
    static bool IsGiven(const Field& field, const char* text) { return text && (*text || field.EmptyIsNull); }
    bool IsYes(const CString& text) const {
        return m_type.YesLetters.empty() ? text == "Y" : !text.empty() && m_type.YesLetters.Contains(text.Left(1));
    }
    void Read(const Field& field, const CString& text) {
        switch (field.Kind) {
            case FieldKind::Text:
                field.In<CString>(m_object) = UnescapeText(text);
                break;
            case FieldKind::Reference:
                field.In<EntryReferenceBase>(m_object).SetText(UnescapeText(text));
                break;
            case FieldKind::Number:
                field.In<double>(m_object) = StrToDouble(text);
                break;
            case FieldKind::Flag:
                field.In<bool>(m_object) = IsYes(text);
                break;
            case FieldKind::Int:
                field.In<int>(m_object) = StrToInt(text);
                break;
            case FieldKind::Date:
                field.In<COleDateTime>(m_object) = ReadDate(field, text);
                break;
            case FieldKind::Values:
                break;
        }
    }

    const TypeTable& m_type;
    void* m_object;
    const XMLElement& m_element;
    size_t m_last = 0;
    const Field* m_furthest = m_type.GetFields().data();  // of those met as elements, in the table's order
};

void ReadValue(const Field& field, void* object, const XMLElement& element) {
    auto& type = *field.Values.Type;
    FieldReader reader(type, field.Values.Append(&field.In<char>(object)), element);
    for (auto child = element.FirstChildElement(); child; child = child->NextSiblingElement()) reader.ReadChild(*child);
}

const EntryType& FindType(const XMLElement& element, const ChildListInfo& list, const EntryType& parent) {
    const char* name = element.Attribute(TypeOf);
    CString typeName = FromUtf8(name && *name ? name : element.Name());
    auto type = EntryType::Find(typeName);
    if (!type || type->IsAbstract()) Refuse(element, "The program does not know entries of the class C" + typeName);
    if (!list.MayHold(*type))
        Refuse(element,
               type->GetClassName() + " can't stand in the list " + list.Name + " of " + parent.GetClassName());
    return *type;
}

}  // namespace

void CTreeEntry::WriteXML(XMLPrinter& parent, const CString& tag) const {
    auto& type = GetType();
    parent.OpenElement(tag.c_str());
    if (type.TypeOfAlways || tag != type.Name) parent.PushAttribute(TypeOf, type.Name.c_str());
    WriteAttributes(type, this, parent);
    for (auto declared : type.GetOrder()) {
        if (declared.What == Declared::AField) {
            auto& field = type.GetFields()[declared.Index];
            if (field.WithNewest && !type.NeedsNewest(this)) continue;
            if (field.InXml) WriteElements(field, this, type.GetDefaults(), parent);
        } else if (declared.What == Declared::AList) {
            auto& list = type.GetLists()[declared.Index];
            if (!list.Stored) continue;
            for (auto& child : list.In(*this).GetAll()) child->WriteXML(parent, list.FileName);
        } else if (auto& line = type.GetLine(declared); line.InXml) {
            if (const CString text = line.Compute(this).Text; !text.empty())
                WriteElement(parent, line, EscapeText(text));
        }
    }
    parent.CloseElement();
}

void CTreeEntry::ReadXML(const XMLElement& element) {
    auto note = std::move(m_note);
    ClearForLoad();
    m_note = std::move(note);
    LoadXML(element);
}

void CTreeEntry::LoadXML(const XMLElement& element) {
    auto& type = GetType();
    if (const char* id = element.Attribute(Identity); id && *id) m_note = CDataNote::Now(StrToInt(id), type.Name);

    auto load = [&](const ChildListInfo& list, const XMLElement& child) {
        auto created = FindType(child, list, type).Create();
        auto& entry = *created;
        auto& children = list.In(*this);
        children.Attach(*this, children.GetCount(), std::move(created));
        entry.LoadXML(child);
        entry.EnsureDefaults();
    };
    FieldReader fields(type, this, element);
    // Each old tag was a list of its own, and the order of these lists is that of the entries.
    for (auto& list : type.GetLists())
        for (auto& tag : list.OldTags)
            for (auto child = element.FirstChildElement(tag.c_str()); child;
                 child = child->NextSiblingElement(tag.c_str()))
                load(list, *child);
    size_t last = 0;
    for (auto child = element.FirstChildElement(); child; child = child->NextSiblingElement()) {
        std::string_view tag = child->Name();
        auto list = Find(type.GetLists(), last, [&](const ChildListInfo& info) {
            return info.FileName == tag ||
                   std::find(info.OldTags.begin(), info.OldTags.end(), tag) != info.OldTags.end();
        });
        if (!list) {
            // An entry that no list takes would be missing at the next save.
            if (!fields.ReadChild(*child) && child->Attribute(TypeOf))
                Refuse(*child, type.GetClassName() + " has no list " + FromUtf8(tag));
        } else if (list->FileName == tag) {
            load(*list, *child);
        }
    }
    type.AfterRead(static_cast<CTreeEntry*>(this), 0);
}
