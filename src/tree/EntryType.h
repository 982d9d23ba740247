// The table of a kind of entry, which is also its run-time class. See TypeTable.h for fields and stored versions, and
// Behaviour.h for commands and answers. One field, list or version a line, between "clang-format off" and "on":
//
//     const EntryType CKostenstelle::Type = Describe<CKostenstelle>("Kostenstelle")
//         .field("ID", &CKostenstelle::ID)
//         .field("Bezeichnung", &CKostenstelle::Bezeichnung)
//         .children("Kostenstelle", &CKostenstelle::Kostenstellen).sortedBy(GetId)
//         .record(1, "ID, Bezeichnung")
//         .record(2).like(1).add("Kostenstelle")
//         .menu(Menu::Kostenstelle).named();
//
// A derived kind names its base, Describe<CBild, CAnhang>, and has the base's fields, lists and properties before its
// own.
#pragma once

#include "tree/Behaviour.h"
#include "tree/TypeTable.h"

// What children are put in order by: a number, then a text without regard to case.
struct SortKey {
    double Number = 0;
    CString Text;
    SortKey(double number) : Number(number) {}
    SortKey(const CString& text) : Text(text.Upper()) {}
    SortKey(const COleDateTime& date) : Number(date.IsValid() ? date.Linear() : 1e9) {}
    bool operator<(const SortKey& other) const {
        return Number != other.Number ? Number < other.Number : Text < other.Text;
    }
};

// The table of a class that may be only declared here, so that an owner need not include what it holds. Null until
// that table is made, and for ever where the program has no such class.
template <class T>
inline const EntryType* g_kind = nullptr;

// A kind of entry that a list takes, and its "New …".
struct ListedKind {
    const EntryType* const* Kind;
    int Command = 0;  // 0: the number of the kind's menu

    const EntryType* GetType() const { return *Kind; }
    // The number of the command "New …"; 0 when there is none.
    int GetId() const;
    // The number of "insert child", which takes the entry from the clipboard.
    int GetPasteId() const { return GetId() + 100; }
};

struct ChildListInfo {
    CString Name;      // "Import aus Textdatei"
    CString FileName;  // "Import_aus_Textdatei"
    std::vector<ListedKind> Kinds;
    bool Mixed = false;  // its kinds need no common base
    uint32_t Offset = 0;
    bool Sorted = false;  // stored as a sorted array
    bool Stored = true;
    std::function<SortKey(const CTreeEntry&)> Key;
    bool Descending = false;
    size_t FullAt = 0;             // "New …" is disabled while there are exactly so many; 0: never
    bool NewAtEnd = false;         // a new entry becomes the last one, not the first
    std::vector<CString> OldTags;  // under which XML files held its entries before: read first, tag by tag

    // Whether the list takes entries of this kind: one of its kinds, or one derived from them.
    bool Takes(const EntryType& type) const;
    // The same, or a guest, which the list would not lose at the next save.
    bool MayHold(const EntryType& type) const;
    ChildArray& In(CTreeEntry& entry) const {
        return *reinterpret_cast<ChildArray*>(reinterpret_cast<char*>(&entry) + Offset);
    }
    const ChildArray& In(const CTreeEntry& entry) const { return In(const_cast<CTreeEntry&>(entry)); }
};

// What Describe collects.
class EntryTable : public TypeTable {
public:
    const EntryType* Base = nullptr;
    CString DisplayName;      // "Umbuchung (prozentual)": the name people read; empty: Name
    CString ClipboardFormat;  // empty: "VOXAM" + Name
    int Menu = 0;             // its context menu, and the command "New …"
    int Image = 0;
    bool Named = false;        // can be referred to by title or tooltip
    bool NeverPasted = false;  // nor dropped: it stays where it was made
    bool PastedInto = false;   // a paste on it goes into it, not behind it; only its own kind, if it nests, goes behind
    bool InAnyList = false;    // has no list of its own: it is a guest wherever a file has it, and is never pasted

    const std::vector<ChildListInfo>& GetLists() const { return m_lists; }
    // Finds a list by either of its names; -1 when there is none.
    int FindList(const CString& name) const override;
    std::vector<CString> Check() const override;

    template <class T>
    static void* AddressOf(T* object) {
        return static_cast<CTreeEntry*>(object);
    }
    template <class T>
    static T* ObjectAt(std::conditional_t<std::is_const_v<T>, const void*, void*> address) {
        using Entry = std::conditional_t<std::is_const_v<T>, const CTreeEntry, CTreeEntry>;
        return static_cast<T*>(static_cast<Entry*>(address));
    }

protected:
    template <class, class>
    friend class Describe;
    const TypeTable* GetBase() const override;

    mutable std::vector<ChildListInfo> m_lists;
    std::function<std::unique_ptr<CTreeEntry>()> m_create;
    bool (*m_isInstance)(const CTreeEntry&) = nullptr;
    const std::type_info* m_class = nullptr;
    const EntryType** m_kind = nullptr;
    const Behaviour* m_behaviour = nullptr;
    std::source_location m_where;
};

class EntryType : public EntryTable {
public:
    // Types live as long as the program and are found by name.
    explicit EntryType(EntryTable&& table);
    EntryType(const EntryType&) = delete;

    static const EntryType* Find(const CString& name);       // "Konto"
    static const EntryType* FindClass(const CString& name);  // "CKonto"
    static const EntryType& Of(const std::type_info& type);
    static const std::vector<const EntryType*>& GetAll();

    bool IsKindOf(const EntryType& other) const {
        for (auto type = this; type; type = type->Base)
            if (type == &other) return true;
        return false;
    }
    bool IsAbstract() const { return !m_create; }
    std::unique_ptr<CTreeEntry> Create() const;
    std::vector<CString> Check() const override;

    const CString& GetDisplayName() const { return DisplayName.empty() ? Name : DisplayName; }
    CString GetClipboardFormat() const { return ClipboardFormat.empty() ? "VOXAM" + Name : ClipboardFormat; }
    CString GetHelpPage() const { return "Form" + GetClassName() + ".htm"; }

    // The first list that takes this kind; null when none does.
    const ChildListInfo* GetListFor(const EntryType& child) const;
    // The kind's own command, else that of its base.
    const EntryCommand* FindCommand(int id) const;
    const SpiderHandler* FindAnswer(MessageWay way, int kind) const {
        for (auto type = this; type; type = type->Base)
            if (auto handler = type->m_behaviour->FindAnswer(way, kind)) return handler;
        return nullptr;
    }

private:
    void Complete() const;
};

template <class T, class Base = void>
class Describe : public TableBuilder<T, Describe<T, Base>, EntryTable>, public BehaviourBuilder<T, Describe<T, Base>> {
public:
    explicit Describe(const CString& name, std::source_location where = std::source_location::current()) {
        m_table.Name = name;
        m_table.m_where = where;
        m_table.m_class = &typeid(T);
        m_table.m_kind = &g_kind<T>;
        m_table.m_behaviour = &Behaviour::Of(typeid(T));
        m_table.m_isInstance = [](const CTreeEntry& entry) { return dynamic_cast<const T*>(&entry) != nullptr; };
        if constexpr (!std::is_void_v<Base>) {
            static_assert(std::is_base_of_v<Base, T>);
            m_table.Base = &Base::Type;
        }
        if constexpr (!std::is_abstract_v<T>) {
            m_table.m_create = [] { return std::make_unique<T>(); };
            m_table.m_makeDefaults = [] {
                auto entry = std::make_shared<T>();
                return std::shared_ptr<void>(entry, static_cast<CTreeEntry*>(entry.get()));
            };
        }
    }
    operator EntryType() { return EntryType(std::move(m_table)); }
    EntryTable& GetTable() { return m_table; }

    // A child list. It takes the kind of its ChildList; a ChildList<CTreeEntry> takes the kinds that "takes" names.
    template <class C, class P>
    Describe& children(const CString& name, ChildList<C> P::*member) {
        m_table.m_order.push_back({Declared::AList, static_cast<uint16_t>(m_table.m_lists.size())});
        this->m_group = {};
        auto& info = m_table.m_lists.emplace_back();
        info.Name = name;
        info.FileName = MakeFileName(name);
        info.Offset = this->offsetOf([member](T& object) -> ChildArray& { return object.*member; });
        info.Mixed = std::is_same_v<C, CTreeEntry>;
        if (!info.Mixed) info.Kinds.push_back({&g_kind<C>});
        return *this;
    }

    // Options of the last list.
    template <class C>
    Describe& takes(int newCommand = 0) {
        return list().Kinds.push_back({&g_kind<C>, newCommand}), *this;
    }
    // The "New …" command of the kind named last, where it is not the number of that kind's menu.
    Describe& newCommand(int command) { return list().Kinds.at(list().Kinds.size() - 1).Command = command, *this; }
    Describe& fullAt(size_t count) { return list().FullAt = count, *this; }
    Describe& newOnce() { return fullAt(1); }
    Describe& newAtEnd() { return list().NewAtEnd = true, *this; }
    Describe& storedSorted() { return list().Sorted = true, *this; }
    // Displayed and kept in this order; such a list is stored as a sorted array.
    template <class F>
    Describe& sortedBy(F key, bool descending = false) {
        using C = typename detail::LastArgument<F>::type;
        list().Key = [key](const CTreeEntry& entry) { return SortKey(key(static_cast<const C&>(entry))); };
        list().Descending = descending;
        return storedSorted();
    }
    Describe& oldTags(const CString& tags) { return list().OldTags = SplitNames(tags), *this; }
    // The list is in no file.
    Describe& notStored() { return list().Stored = false, *this; }
    // Only older records have the list. It is read and written with them, and is no part of the tree: nothing shows,
    // walks or copies it, and nothing can be put there. This has to be the last of the list's options.
    Describe& oldList() {
        const ChildListInfo info = list();
        if (!this->isLast(Declared::AList)) return *this;
        m_table.m_lists.pop_back(), m_table.m_order.pop_back();
        return this->oldItem(
            info.FileName, [info](const CTreeEntry& e, CArchive& archive) { e.StoreList(archive, info, info.Sorted); },
            [info](CTreeEntry& e, CArchive& archive) { e.LoadList(archive, info); });
    }

    Describe& displayName(const CString& name) { return m_table.DisplayName = name, *this; }
    Describe& clipboardFormat(const CString& name) { return m_table.ClipboardFormat = name, *this; }
    Describe& menu(int id) { return m_table.Menu = id, *this; }
    Describe& image(int id) { return m_table.Image = id, *this; }
    Describe& named() { return m_table.Named = true, *this; }
    Describe& neverPasted() { return m_table.NeverPasted = true, *this; }
    Describe& pastedInto() { return m_table.PastedInto = true, *this; }
    Describe& inAnyList() { return m_table.InAnyList = true, *this; }

private:
    ChildListInfo& list() {
        if (this->isLast(Declared::AList)) return m_table.m_lists.back();
        m_table.Slip("an option of a list stands behind no list");
        return m_noList;
    }
    EntryTable m_table;
    ChildListInfo m_noList;
};
