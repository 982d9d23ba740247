// Classes are declared, not programmed: each states its fields, its child lists and its stored versions once, in a
// table. From it follow the binary record in every version, the XML element, properties by name, placeholders, the
// clipboard's texts, emptying, copying, comparing and walking.
//
// A field has two names: the one people read ("Straße", "min. Datum") in properties, placeholders and clipboard texts,
// and the one made from it for files ("Strase", "min__Datum") in XML and in the list of stored versions.
#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <stdexcept>
#include <unordered_map>
#include <vector>

#include "platform/COleDateTime.h"
#include "platform/CString.h"

enum class StringId : int;
class CArchive;
class EntryType;
class TypeTable;

enum class FieldKind : uint8_t { Text, Flag, Int, Number, Date, Reference, Values };

// Reaches into a std::vector of small values inside an object, each with a table of its own.
struct ValueListAccess {
    const TypeTable* Type = nullptr;
    size_t (*Size)(const void* list) = nullptr;
    const void* (*At)(const void* list, size_t index) = nullptr;
    void* (*Append)(void* list) = nullptr;
    void (*Clear)(void* list) = nullptr;
};

// How the clipboard's texts show a value.
struct TextValue {
    TextValue(const CString& text) : Text(text) {}
    TextValue(const char* text) : Text(text) {}
    TextValue(bool on) : Kind(FieldKind::Flag), Text(on ? "ja" : "nein") {}
    TextValue(double number, int decimals = 2);
    TextValue(const COleDateTime& date);
    FieldKind Kind = FieldKind::Text;
    CString Text;
};

struct Field {
    CString Name;
    CString FileName;
    FieldKind Kind = FieldKind::Text;
    uint32_t Offset = 0;  // from the object's address
    ValueListAccess Values;
    const EntryType* Target = nullptr;  // of a reference
    bool InRecord = true;               // in the newest one

    // XML. Texts, numbers, references and value lists are child elements, the others attributes. What equals its
    // default is left out.
    bool InXml = true;
    bool AlwaysInXml = false;
    bool WithNewest = false;    // left out unless the table's NeedsNewest says yes
    bool ExactInXml = false;    // a number keeps the decimals it has beyond those that are shown
    bool MissingIsNow = false;  // a missing or unreadable date becomes this moment, else it is not valid
    bool EmptyIsNull = false;   // an empty attribute says that there is no date, and is not missing
    // What stands for a date that is not valid: the first is written, the others are read too.
    std::vector<CString> InvalidInXml;

    // Properties, placeholders and clipboard texts.
    bool InProperties = true;
    bool InTexts = true;
    bool InPlaceholders = false;  // all but flags are
    bool WithTime = false;        // a date that forms show with its time of day
    bool IsAmount = false;        // a number that is set as ParseBetrag reads it
    int Decimals = 2;
    CString Group;                                         // the heading under which the clipboard's rich text shows it
    CString OnlyWith;                                      // the flag without which the clipboard's texts leave it out
    std::function<TextValue(const void* object)> Compute;  // of lines that show no field

    template <class T>
    T& In(void* object) const {
        return *reinterpret_cast<T*>(static_cast<char*>(object) + Offset);
    }
    template <class T>
    const T& In(const void* object) const {
        return *reinterpret_cast<const T*>(static_cast<const char*>(object) + Offset);
    }
};

// A property that is computed, or read and set by a rule of its own. It goes before a field of the same name.
struct PropertyRule {
    CString Name;
    std::function<CString(const void* object)> Get;
    std::function<void(void* object, const CString& value)> Set;  // empty: can't be set
    bool Derived = false;                                         // treated like a text field
};

// An item of old records that is no field any more, or was stored in another form than it is held.
struct OldItem {
    CString Name;
    std::function<void(const void* object, CArchive& archive)> Write;
    std::function<void(void* object, CArchive& archive)> Read;
};

// One item of a stored version, in its order.
struct RecordItem {
    enum Kind : uint8_t {
        AField,
        AList,       // a child list in its own form
        APlainList,  // a sorted child list stored as a plain array
        RestOfList,  // more of a child list that was two once: written empty
        EmptyArray,  // an array written empty, read and dropped
        NoEntry,     // the place of one entry: written as null, read and dropped
        Base,        // the base's record, with its version
        Note,        // the data note
        NoteAgain,   // a second time, as a reference back to the first
        Int,
        Number,
        Text,  // a constant: written so, dropped when read
        Old
    };
    Kind What = AField;
    uint16_t Index = 0;  // of the field, child list or old item
    int Constant = 0;
};

// What a table declares, in its order, which the XML element and the clipboard's texts follow.
struct Declared {
    enum Kind : uint8_t { AField, AList, ALine } What;
    uint16_t Index;
};

class TypeTable {
public:
    virtual ~TypeTable() = default;
    CString Name;  // "Kostenstelle"
    CString GetClassName() const { return "C" + Name; }
    // What is wrong with the table. The tests ask every table, and refuse a program that has such a slip.
    virtual std::vector<CString> Check() const;

    const std::vector<Field>& GetFields() const { return m_fields; }
    // Finds a field by the name for people, or by the one for files.
    const Field* FindProperty(const CString& name) const;
    const Field* FindFileName(const CString& name) const;
    const PropertyRule* FindRule(const CString& name) const;
    // Whether a property has this name, or has it as an alias.
    bool HasProperty(const CString& name) const;
    // The function that sets the property, for callers that set it on many objects. Empty for a name that the table
    // can't set.
    std::function<void(void* object, const CString& value)> FindSetter(const CString& name) const;
    const std::vector<PropertyRule>& GetRules() const { return m_rules; }
    const std::vector<Declared>& GetOrder() const { return m_order; }
    // A field, or a line of the clipboard's texts that shows none.
    const Field& GetLine(Declared line) const {
        return line.What == Declared::ALine ? m_lines[line.Index] : m_fields[line.Index];
    }

    int GetNewestVersion() const { return m_newest; }
    // Null for a version that the class never had. Names are looked up at first use, and a wrong one is a logic_error.
    const std::vector<RecordItem>* GetRecord(int version) const;
    std::vector<int> GetVersions() const;
    const OldItem& GetOldItem(size_t index) const { return m_oldItems[index]; }

    // An object that nobody has changed: its values are the defaults.
    const void* GetDefaults() const;
    std::shared_ptr<void> MakeObject() const { return m_makeDefaults(); }
    // Called once an object was read from a record of this version; also from XML, with version 0.
    void AfterRead(void* object, int version) const;
    // What means yes in an XML attribute: exactly "Y", or any text that begins with one of these letters.
    CString YesLetters;
    // When there is such a function and it answers false, the version before the newest is written.
    std::function<bool(const void* object)> NeedsNewest;
    // Most records begin with their data note; some have none.
    bool NoteInRecord = true;
    // XML elements name their type; some only where their tag doesn't.
    bool TypeOfAlways = true;
    // Offered as rich and plain text too.
    bool InTexts = true;
    // String resources whose text is a second name of a property.
    mutable std::vector<std::pair<StringId, CString>> Aliases;

protected:
    template <class, class, class>
    friend class TableBuilder;
    template <class>
    friend class DescribeValue;

    // Entries have child lists and a base; a table of values has neither.
    virtual int FindList(const CString&) const { return -1; }
    virtual const TypeTable* GetBase() const { return nullptr; }
    // Puts what the base declares in front. The base's table may be made later than this one: hence "mutable".
    void Inherit(const TypeTable& base, size_t baseLists) const;
    // Empty when the newest record holds this field or list just as "inRecord" says, else what is wrong.
    CString CheckStored(Declared::Kind what, size_t index, bool inRecord) const;

    // Steps of the builder that are the same for every class.
    void Slip(const CString& what) { m_slips.push_back(what); }
    void AddField(Declared::Kind what, Field&& field);
    // The field or line that was declared last, which has to be of one of these kinds, if any are named.
    Field& GetLastField(std::initializer_list<FieldKind> kinds = {});
    void AddRecord(int version, const CString& items);
    void CopyRecord(int version);
    // In the last record: the names go behind the item or, with an empty one, to the end.
    void EditRecord(const CString& item, bool remove, const CString& names);

    mutable std::vector<Declared> m_order;
    std::function<std::shared_ptr<void>()> m_makeDefaults;

private:
    struct VersionText {
        int Version = 0;
        std::vector<CString> Items;
    };
    const VersionText* FindVersion(int version) const;
    RecordItem ResolveItem(CString name) const;
    // How often the newest record holds a field or list.
    int CountInRecord(Declared::Kind what, size_t index) const;
    // Whether the newest record holds the data note, by itself or in its base's.
    bool StoresNote() const;

    mutable std::vector<Field> m_fields, m_lines;
    mutable std::vector<OldItem> m_oldItems;
    mutable std::vector<PropertyRule> m_rules;
    std::vector<VersionText> m_versions;
    int m_newest = 0;
    std::function<void(void* object, int version)> m_afterRead;
    std::vector<CString> m_slips;
    Field m_noField;  // takes the options that follow no field

    mutable std::unordered_map<int, std::vector<RecordItem>> m_records;
    mutable std::unordered_map<CString, int> m_byName, m_byFileName;
    mutable std::shared_ptr<void> m_defaults;
};

// "min. Datum" gives "min__Datum", "Straße" gives "Strase".
CString MakeFileName(const CString& name);
// "ID, Bezeichnung" gives its two names.
std::vector<CString> SplitNames(const CString& names);

class EntryReferenceBase;

// What every table is built with. Options behind a field or a record concern that field or record.
template <class T, class Self, class Table>
class TableBuilder {
public:
    // The member's type decides the kind: CString, bool, int, double, COleDateTime, EntryReference, or a vector of
    // values that have a table.
    template <class M, class C>
    Self& field(const CString& name, M C::*member) {
        return fieldAt(name, [member](T& object) -> M& { return object.*member; });
    }
    // A field that lies deeper: one element of an array, a member of a member.
    template <class F>
    Self& fieldAt(const CString& name, F find) {
        using M = std::remove_reference_t<std::invoke_result_t<F, T&>>;
        Field f;
        f.Name = name;
        f.Offset = offsetOf(find);
        if constexpr (std::is_base_of_v<CString, M>)
            f.Kind = FieldKind::Text;
        else if constexpr (std::is_same_v<M, bool>)
            f.Kind = FieldKind::Flag;
        else if constexpr (std::is_same_v<M, int>)
            f.Kind = FieldKind::Int;
        else if constexpr (std::is_same_v<M, double>)
            f.Kind = FieldKind::Number;
        else if constexpr (std::is_same_v<M, COleDateTime>)
            f.Kind = FieldKind::Date;
        else if constexpr (std::is_base_of_v<EntryReferenceBase, M>) {
            f.Kind = FieldKind::Reference;
            f.Target = &M::GetTarget();
        } else {
            using V = typename M::value_type;
            f.Kind = FieldKind::Values;
            f.InTexts = f.InProperties = false;
            f.Values.Type = &V::Type;
            f.Values.Size = [](const void* list) { return static_cast<const M*>(list)->size(); };
            f.Values.At = [](const void* list, size_t i) -> const void* { return &(*static_cast<const M*>(list))[i]; };
            f.Values.Append = [](void* list) -> void* { return &static_cast<M*>(list)->emplace_back(); };
            f.Values.Clear = [](void* list) { static_cast<M*>(list)->clear(); };
        }
        return declare(Declared::AField, std::move(f));
    }

    // A line of the clipboard's texts that shows no field. The getter gives a text, a flag, a number or a date.
    template <class G>
    Self& line(const CString& label, G get) {
        Field f;
        f.Name = label;
        f.InXml = false;
        f.Compute = [get](const void* o) { return TextValue(get(*Table::template ObjectAt<const T>(o))); };
        return declare(Declared::ALine, std::move(f));
    }

    // A text that follows from the fields, and that files, properties and the clipboard's texts have like a field. What
    // is read or set is dropped. In records it is "Name:derived".
    template <class G>
    Self& derived(const CString& name, G get) {
        property(name, get, [](T&, const CString&) {}).line(name, get);
        table().m_rules.back().Derived = last().InXml = true;
        return fileName(MakeFileName(name))
            .oldItem(
                last().FileName + ":derived",
                [get](const T& object, auto& archive) { archive << CString(get(object)); },
                [](T&, auto& archive) {
                    CString dropped;
                    archive >> dropped;
                });
    }

    // Options of the last field or line.
    Self& fileName(const CString& name) { return last().FileName = name, self(); }
    Self& alwaysInXml() { return last().AlwaysInXml = true, self(); }
    Self& exactInXml() { return last({FieldKind::Number}).ExactInXml = true, self(); }
    Self& notInXml() { return last().InXml = false, self(); }
    Self& missingIsNow() { return last({FieldKind::Date}).MissingIsNow = last().AlwaysInXml = true, self(); }
    Self& emptyIsNull() { return last({FieldKind::Date}).EmptyIsNull = true, self(); }
    // One text or several, separated by commas.
    Self& invalidInXml(const CString& texts) {
        return last({FieldKind::Date}).InvalidInXml = SplitNames(texts), self();
    }
    Self& withTime() { return last({FieldKind::Date}).WithTime = true, self(); }
    Self& decimals(int count) { return last({FieldKind::Number}).Decimals = count, self(); }
    Self& amount() { return last({FieldKind::Number}).IsAmount = true, self(); }
    Self& notInTexts() { return last().InTexts = false, self(); }
    Self& notInProperties() { return last().InProperties = last().InPlaceholders = last().InTexts = false, self(); }
    // Only records hold the field.
    Self& recordOnly() { return notInXml().notInProperties(); }
    // The newest record has no place for the field.
    Self& notInRecord() { return last().InRecord = false, self(); }
    // The field is all that the newest record adds. Files hold it only while it matters, so that older versions can
    // read them.
    template <class F>
    Self& storedOnlyIf(F matters) {
        table().NeedsNewest = [matters](const void* o) { return matters(*Table::template ObjectAt<const T>(o)); };
        return last({FieldKind::Values}).WithNewest = true, self();
    }
    // Only older records hold the field.
    Self& oldField() { return recordOnly().notInRecord(); }
    Self& placeholder(bool on = true) { return last().InPlaceholders = on, self(); }
    Self& onlyWith(const CString& flag) { return last().OnlyWith = flag, self(); }
    // The heading of the fields that follow in the rich text, up to the next one. "" ends it, and so does a child list.
    Self& group(const CString& heading) { return m_group = heading, self(); }
    // The property also answers to the text of a string resource.
    Self& alias(const CString& name, StringId resource) { return table().Aliases.emplace_back(resource, name), self(); }

    template <class G>
    Self& property(const CString& name, G get) {
        table().m_rules.push_back(
            {name,
             [get](const void* o) { return CString(std::invoke(get, *Table::template ObjectAt<const T>(o))); },
             {}});
        return self();
    }
    template <class G, class S>
    Self& property(const CString& name, G get, S set) {
        property(name, get);
        table().m_rules.back().Set = [set](void* o, const CString& value) {
            set(*Table::template ObjectAt<T>(o), value);
        };
        return self();
    }

    // Stored versions: names for files, separated by commas. Besides fields and child lists there are "List:plain" (a
    // sorted list stored as a plain array), "List:rest" (a second array, whose entries join that list), "[]" (an array
    // that is always empty), "int=1", "number=0", "text=", "entry=" (constants that are dropped when read), "note",
    // "note again", "base" (the base's record, with its version) and the names of old items.
    Self& record(int version, const CString& items = {}) { return table().AddRecord(version, items), self(); }
    // The last record again takes the items of an earlier one, then changes them.
    Self& like(int version) { return table().CopyRecord(version), self(); }
    Self& add(const CString& names) { return table().EditRecord({}, false, names), self(); }
    Self& insertBehind(const CString& name, const CString& names) {
        return table().EditRecord(name, false, names), self();
    }
    Self& remove(const CString& name) { return replace(name, {}); }
    Self& replace(const CString& name, const CString& names) { return table().EditRecord(name, true, names), self(); }
    template <class W, class R>
    Self& oldItem(const CString& name, W write, R read) {
        table().m_oldItems.push_back(
            {name, [write](const void* o, CArchive& a) { write(*Table::template ObjectAt<const T>(o), a); },
             [read](void* o, CArchive& a) { read(*Table::template ObjectAt<T>(o), a); }});
        return self();
    }
    template <class F>
    Self& afterRead(F step) {
        table().m_afterRead = [step](void* o, int version) { step(*Table::template ObjectAt<T>(o), version); };
        return self();
    }
    Self& yesLetters(const CString& letters) { return table().YesLetters = letters, self(); }
    Self& noNoteInRecord() { return table().NoteInRecord = false, self(); }
    Self& typeOfOnlyUnderOtherTags() { return table().TypeOfAlways = false, self(); }
    Self& noTexts() { return table().InTexts = false, self(); }

protected:
    Self& self() { return static_cast<Self&>(*this); }
    TypeTable& table() { return self().GetTable(); }
    Self& declare(Declared::Kind what, Field&& f) {
        f.Group = m_group;
        return table().AddField(what, std::move(f)), self();
    }
    Field& last(std::initializer_list<FieldKind> kinds = {}) { return table().GetLastField(kinds); }
    bool isLast(Declared::Kind what) { return !table().m_order.empty() && table().m_order.back().What == what; }
    // The distance between an object and its member, taken without an object.
    template <class F>
    static uint32_t offsetOf(F find) {
        alignas(T) static char place[sizeof(T)];
        T* object = reinterpret_cast<T*>(place);
        return static_cast<uint32_t>(reinterpret_cast<char*>(&find(*object)) -
                                     static_cast<char*>(Table::AddressOf(object)));
    }
    CString m_group;
};

// The table of a small value that lives inside an entry:
//     const ValueType CWert::Type = DescribeValue<CWert>("Wert") …
class ValueType : public TypeTable {
public:
    explicit ValueType(TypeTable&& table);
    ValueType(const ValueType&) = delete;
    static const std::vector<const ValueType*>& GetAll();
    // Reads or writes the record of a value that stands by itself.
    void Serialize(void* value, CArchive& archive) const;

    template <class T>
    static void* AddressOf(T* object) {
        return object;
    }
    template <class T>
    static T* ObjectAt(std::conditional_t<std::is_const_v<T>, const void*, void*> address) {
        return static_cast<T*>(address);
    }
};

template <class T>
class DescribeValue : public TableBuilder<T, DescribeValue<T>, ValueType> {
public:
    explicit DescribeValue(const CString& name) {
        m_type.Name = name;
        m_type.NoteInRecord = false;
        m_type.m_makeDefaults = [] { return std::make_shared<T>(); };
    }
    operator ValueType() { return ValueType(std::move(m_type)); }
    TypeTable& GetTable() { return m_type; }

private:
    TypeTable m_type;
};
