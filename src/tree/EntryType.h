// The table of a kind of entry, which is also its run-time class. See TypeTable.h for fields and stored versions.
//
//     const EntryType CKostenstelle::Type = Describe<CKostenstelle>("Kostenstelle")
//         .field("ID", &CKostenstelle::ID)
//         .field("Bezeichnung", &CKostenstelle::Bezeichnung)
//         .field("Kommentar", &CKostenstelle::Kommentar)
//         .children("Kostenstelle", &CKostenstelle::Kostenstellen).sortedBy([](const CKostenstelle& k) { return k.ID;
//         }) .record(1, "ID, Bezeichnung, Kommentar") .record(2).like(1).add("Kostenstelle")
//         .menu(1462).image(1470).named();
#pragma once

#include <tuple>
#include <typeinfo>

#include "tree/CTreeEntry.h"
#include "tree/Spider.h"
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

// "New …" for a kind of entry.
struct NewCommand {
    const EntryType* Type;
    int Command = 0;  // 0: the number of the kind's menu

    int GetId() const;
    // "insert child": the same from the clipboard.
    int GetPasteId() const { return GetId() + 100; }
};

struct ChildListInfo {
    CString Name;                     // "Import aus Textdatei"
    CString FileName;                 // "Import_aus_Textdatei"
    const EntryType* Type = nullptr;  // what it takes, derived kinds too; null while that class does not exist
    CString TypeName;
    uint32_t Offset = 0;
    bool Sorted = false;  // stored as a sorted array
    bool Stored = true;
    bool Shown = true;  // in the project tree
    std::function<SortKey(const CTreeEntry&)> Key;
    bool Descending = false;
    std::vector<NewCommand> NewCommands;
    bool NewOnce = false;          // "New …" rests while there is exactly one
    bool NewAtEnd = false;         // a new entry becomes the last one, not the first
    std::vector<CString> OldTags;  // under which XML files held its entries before

    bool Exists() const { return Type != nullptr; }
    ChildArray& In(CTreeEntry& entry) const {
        return *reinterpret_cast<ChildArray*>(reinterpret_cast<char*>(&entry) + Offset);
    }
    const ChildArray& In(const CTreeEntry& entry) const { return In(const_cast<CTreeEntry&>(entry)); }
};

struct EntryCommand {
    int Id = 0;
    std::function<void(CTreeEntry&)> Run;
    std::function<bool(const CTreeEntry&)> IsEnabled;  // empty: always
};

// What Describe collects.
class EntryTable : public TypeTable {
public:
    const EntryType* Base = nullptr;
    CString DisplayName;      // "Umbuchung (prozentual)": the name people read; empty: Name
    CString ClipboardFormat;  // empty: "VOXAM" + Name
    int Menu = 0;             // its context menu, and the command "New …"
    int Image = 0;
    bool Named = false;  // can be referred to by title or tooltip

    // By either name; -1 when there is none.
    int FindList(const CString& name) const override;

    std::vector<ChildListInfo> m_lists;
    std::vector<EntryCommand> m_commands;
    std::vector<SpiderHandler> m_down, m_downAfter, m_up;  // by kind of message
    std::function<std::unique_ptr<CTreeEntry>()> m_create;
    const std::type_info* m_typeInfo = nullptr;

    template <class T>
    static void* AddressOf(T* object) {
        return static_cast<CTreeEntry*>(object);
    }
    template <class T>
    static T* ObjectAt(std::conditional_t<std::is_const_v<T>, const void*, void*> address) {
        using Entry = std::conditional_t<std::is_const_v<T>, const CTreeEntry, CTreeEntry>;
        return static_cast<T*>(static_cast<Entry*>(address));
    }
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
    std::unique_ptr<CTreeEntry> Create() const;

    const CString& GetDisplayName() const { return DisplayName.empty() ? Name : DisplayName; }
    CString GetClipboardFormat() const { return ClipboardFormat.empty() ? "VOXAM" + Name : ClipboardFormat; }
    CString GetHelpPage() const { return "Form" + GetClassName() + ".htm"; }

    const std::vector<ChildListInfo>& GetLists() const { return m_lists; }
    // The first list that takes this kind; null when none does.
    const ChildListInfo* GetListFor(const EntryType& child) const;
    const EntryCommand* FindCommand(int id) const;

    const SpiderHandler* FindSpiderHandler(int kind) const { return At(m_down, kind); }
    const SpiderHandler* FindSpiderEndHandler(int kind) const { return At(m_downAfter, kind); }
    const SpiderHandler* FindToTopHandler(int kind) const { return At(m_up, kind); }

private:
    static const SpiderHandler* At(const std::vector<SpiderHandler>& handlers, int kind) {
        return kind < static_cast<int>(handlers.size()) && handlers[kind] ? &handlers[kind] : nullptr;
    }
};

template <class T>
class Describe : public TableBuilder<T, Describe<T>, EntryTable> {
public:
    explicit Describe(const CString& name, const EntryType* base = nullptr) {
        m_table.Name = name;
        m_table.Base = base;
        m_table.m_typeInfo = &typeid(T);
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

    // The kind of the list's entries is the one of its ChildList.
    template <class C, class P>
    Describe& children(const CString& name, ChildList<C> P::*list) {
        alignas(T) static char place[sizeof(T)];
        T* object = reinterpret_cast<T*>(place);
        auto& info = addList(name);
        info.Type = &C::Type;
        info.NewCommands.push_back({&C::Type});
        info.Offset = static_cast<uint32_t>(reinterpret_cast<char*>(static_cast<ChildArray*>(&(object->*list))) -
                                            static_cast<char*>(EntryTable::AddressOf(object)));
        return *this;
    }
    // A list whose class does not exist yet: written empty, and a file that holds an entry of it is refused.
    Describe& children(const CString& name) { return addList(name), *this; }

    // Options of the last list.
    Describe& storedSorted(bool on = true) { return m_table.m_lists.back().Sorted = on, *this; }
    // Displayed and kept in this order; such a list is stored as a sorted array.
    template <class F>
    Describe& sortedBy(F key, bool descending = false) {
        using C = std::remove_cvref_t<typename Argument<F>::type>;
        auto& list = m_table.m_lists.back();
        list.Key = [key](const CTreeEntry& entry) { return SortKey(key(static_cast<const C&>(entry))); };
        list.Descending = descending;
        list.Sorted = true;
        return *this;
    }
    Describe& newCommand(int command) { return m_table.m_lists.back().NewCommands[0].Command = command, *this; }
    // For one of several kinds that the list takes.
    Describe& newCommand(int command, const EntryType& kind) {
        return m_table.m_lists.back().NewCommands.push_back({&kind, command}), *this;
    }
    Describe& newOnce() { return m_table.m_lists.back().NewOnce = true, *this; }
    Describe& newAtEnd() { return m_table.m_lists.back().NewAtEnd = true, *this; }
    Describe& oldTags(const CString& tags) { return m_table.m_lists.back().OldTags = SplitNames(tags), *this; }
    Describe& notStored() { return m_table.m_lists.back().Stored = false, *this; }

    Describe& displayName(const CString& name) { return m_table.DisplayName = name, *this; }
    Describe& clipboardFormat(const CString& name) { return m_table.ClipboardFormat = name, *this; }
    Describe& menu(int id) { return m_table.Menu = id, *this; }
    Describe& image(int id) { return m_table.Image = id, *this; }
    Describe& named() { return m_table.Named = true, *this; }

    // Commands of the context menu beside those that every entry has (copy, delete, paste, "New …", "insert child").
    template <class F>
    Describe& command(int id, F run) {
        m_table.m_commands.push_back({id, [run](CTreeEntry& entry) { std::invoke(run, static_cast<T&>(entry)); }, {}});
        return *this;
    }
    template <class F, class E>
    Describe& command(int id, F run, E enabled) {
        command(id, run);
        m_table.m_commands.back().IsEnabled = [enabled](const CTreeEntry& entry) {
            return std::invoke(enabled, static_cast<const T&>(entry));
        };
        return *this;
    }

    // Answers to messages: a callable that takes the entry and the message, or a member that takes the message; the
    // message's type decides which it answers. Going down, false keeps the message out of the children; going up, true
    // ends the climb. No result: it goes on.
    template <class F>
    Describe& onSpider(F handler) {
        return addHandler(m_table.m_down, handler, true);
    }
    // The same, after the children.
    template <class F>
    Describe& afterSpider(F handler) {
        return addHandler(m_table.m_downAfter, handler, true);
    }
    template <class F>
    Describe& onToTop(F handler) {
        return addHandler(m_table.m_up, handler, false);
    }

private:
    // The type of the last argument of a lambda, function or member function.
    template <class F>
    struct Argument : Argument<decltype(&F::operator())> {};
    template <class R, class C, class... A>
    struct Argument<R (C::*)(A...) const> {
        using type = std::tuple_element_t<sizeof...(A) - 1, std::tuple<A...>>;
    };
    template <class R, class C, class... A>
    struct Argument<R (C::*)(A...)> {
        using type = std::tuple_element_t<sizeof...(A) - 1, std::tuple<A...>>;
    };
    template <class R, class... A>
    struct Argument<R (*)(A...)> {
        using type = std::tuple_element_t<sizeof...(A) - 1, std::tuple<A...>>;
    };

    template <class F>
    Describe& addHandler(std::vector<SpiderHandler>& handlers, F handler, bool silent) {
        using Message = std::remove_cvref_t<typename Argument<F>::type>;
        size_t kind = static_cast<size_t>(MessageKind<Message>());
        if (handlers.size() <= kind) handlers.resize(kind + 1);
        handlers[kind] = [handler, silent](CTreeEntry& entry, void* message) {
            T& object = static_cast<T&>(entry);
            Message& m = *static_cast<Message*>(message);
            if constexpr (std::is_void_v<std::invoke_result_t<F, T&, Message&>>)
                return std::invoke(handler, object, m), silent;
            else
                return static_cast<bool>(std::invoke(handler, object, m));
        };
        return *this;
    }
    ChildListInfo& addList(const CString& name) {
        m_table.m_order.push_back({Declared::AList, static_cast<uint16_t>(m_table.m_lists.size())});
        this->m_group = {};
        auto& info = m_table.m_lists.emplace_back();
        info.Name = name;
        info.FileName = info.TypeName = MakeFileName(name);
        return info;
    }
    EntryTable m_table;
};
