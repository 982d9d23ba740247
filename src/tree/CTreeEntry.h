// The base of every entry of a project: its place in the tree, its identity, and what the rest of the program asks of
// it.
//
// A class declares its data in a table (EntryType.h); the base reads the table for all that follows from it, and a
// class overrides only where it truly differs.
#pragma once

#include <optional>
#include <type_traits>

#include "platform/CObject.h"
#include "platform/CString.h"
#include "platform/DataObject.h"
#include "platform/Menu.h"
#include "tree/CDataNote.h"
#include "tree/ChildList.h"
#include "tree/Spider.h"
#include "tree/WeakEntry.h"

class CTreeDocument;
class EntryType;
struct ChildListInfo;

namespace tinyxml2 {
class XMLElement;
class XMLPrinter;
}  // namespace tinyxml2

using PropertyReader = std::function<CString(const CTreeEntry& entry)>;

class CTreeEntry : public CObject {
public:
    CTreeEntry() = default;
    CTreeEntry(const CTreeEntry&) = delete;
    CTreeEntry& operator=(const CTreeEntry&) = delete;
    ~CTreeEntry() override;

    const EntryType& GetType() const;
    template <class T>
    bool IsA() const {
        return IsKindOf(T::Type);
    }
    // Null when the entry is of another kind.
    template <class T>
    T* As() {
        return IsA<T>() ? static_cast<T*>(this) : nullptr;
    }
    template <class T>
    const T* As() const {
        return IsA<T>() ? static_cast<const T*>(this) : nullptr;
    }
    bool IsKindOf(const EntryType& type) const;

    // Place in the tree. Entries come and go by InsertChild, MoveEntry and DeleteEntry (tree/Changes.h).
    CTreeEntry* GetParent() const { return m_parent; }
    ChildArray* GetParentArray() const { return m_parentArray; }
    // Which of its parent's lists it lies in; null outside a tree.
    const ChildListInfo* GetParentList() const;
    CTreeEntry& GetRoot();
    const CTreeEntry& GetRoot() const { return const_cast<CTreeEntry*>(this)->GetRoot(); }
    bool IsBelow(const CTreeEntry& other) const;  // or the other itself
    template <class T>
    T* FindParent() const {
        auto parent = m_parent;
        while (parent && !parent->IsA<T>()) parent = parent->m_parent;
        return static_cast<T*>(parent);
    }
    int CountCommonAncestors(const CTreeEntry& other) const;
    // The root's identity, then the name of the list and the identity for each level. False when it has no identity.
    bool GetPath(std::vector<CString>& path) const;
    ChildArray* GetChildArray(const CString& name);

    // The project it belongs to; null outside one. A copy outside the tree gets its original's place to ask from.
    CTreeDocument* GetDocument() const;
    void SetDocumentPointer(CTreeDocument* document, CTreeEntry* parent = nullptr) {
        m_document = document, m_parent = parent;
    }

    // Identity. Absent until the entry first joins a document.
    const std::optional<CDataNote>& GetDataNote() const { return m_note; }
    void SetDataNote(std::optional<CDataNote> note) { m_note = std::move(note); }
    int GetId() const { return m_note ? m_note->Id : 0; }

    // Copies. A clone is a snapshot without children; CloneForPaste brings them along. Both keep the identity.
    std::unique_ptr<CTreeEntry> Clone() const;
    std::unique_ptr<CTreeEntry> CloneForPaste() const;
    void CopyFrom(const CTreeEntry& source);
    // The fields alone, and of these only what may stay once it is there.
    void TakeFields(const CTreeEntry& source, const std::function<bool()>& mayStay);
    // Fields and data note; children don't count.
    bool IsEqual(const CTreeEntry& other) const;
    // Everything back to its default, without children and identity.
    void ClearForLoad();

    // The binary record. Loading empties the entry first, unless the archive is a single copy.
    void Serialize(CArchive& archive) override;
    int GetStoreVersion() const;
    void SetStoreVersion(int version) { m_storeVersion = static_cast<int16_t>(version); }
    void WriteXML(tinyxml2::XMLPrinter& parent, const CString& tag) const;
    void ReadXML(const tinyxml2::XMLElement& element);

    // Properties by name; names are compared exactly.
    virtual CString GetProperty(const CString& name) const;
    // For many entries of this kind, with the name looked up once. Who answers more than the table overrides this.
    virtual PropertyReader GetPropertyReader(const CString& name) const;
    virtual bool SetProperty(const CString& name, const CString& value);
    // "[Name]" in plain texts, "<<Name>>" in rich texts, which also asks the entries above.
    virtual void ReplaceFields(CString& text) const;
    void ReplaceAngleFields(CString& text, bool markUnanswered) const;
    // From the nearest entry, this one first and then those above, that has a value under this name.
    std::optional<CString> LookUpProperty(const CString& name) const;

    // How it shows itself.
    virtual CString GetCaption() const { return "***"; }
    virtual CString GetTitle() const { return GetCaption(); }
    virtual CString GetToolTip() const { return GetTitle(); }
    virtual CString GetListText() const { return GetCaption(); }
    virtual int GetImage() const;
    virtual bool IsShownInTree() const { return true; }
    // Whether the lists of references offer it.
    virtual bool IsOffered() const { return true; }
    // Brings what the caption and the picture are made from up to date.
    virtual void PrepareDisplay() {}
    // Puts the sorted child lists in order; called when the children are about to be shown.
    virtual void SortChildren();
    bool HasChildren(bool onlyShown) const;

    // What may be done with it.
    virtual bool CanDelete();
    virtual bool CanChange() const { return true; }
    virtual bool CanEdit() { return CanDelete(); }
    // Asked by code where a form would ask CanChange.
    virtual bool IsEditierbar() const { return CanChange(); }

    // Its life in the tree, in the order in which these are called on a new entry.
    virtual void EnsureDefaults() {}
    // A copy, before it can be found by name: gives itself a number that is free.
    virtual void TakeFreeNumbers() {}
    // "Moved": its original lay in another project, and goes.
    virtual void OnCopyCreated(bool /*moved*/) {}
    virtual void OnInserted() {}
    virtual void OnCreated() {}
    // In the place of those two, for one that comes from a text file.
    virtual void OnImported() {}
    // After a change, with the entry as it was before.
    virtual void OnChanged(const CTreeEntry& before);
    // Asked before the user's changes. What it answers is run behind the change, and gives those below it back what
    // they took from here and must not lose: vouchers, and all that is locked.
    virtual std::function<void()> KeepBelow() { return {}; }
    // It stands in another place, and may take other values over from above.
    virtual void OnMoved() {}
    virtual void OnDelete() {}
    virtual void OnRemoved() {}
    virtual void OnSelected();
    virtual void OnDeselected() {}
    // True when a double click should open or close it in the tree.
    virtual bool OnDoubleClick() { return true; }
    virtual void SetDatum(const COleDateTime&) {}
    // Posts what is wrong with the entry to the messages, and takes back what no longer is. It changes nothing in the
    // project.
    virtual void CheckEntry() {}
    // The user is done with its form, for now at least. "before" is the entry as it was until then; null where nothing
    // that was entered has changed it.
    virtual void OnFormCommitted(const CTreeEntry* /*before*/) {}

    // Commands of its menu.
    virtual CMenu BuildContextMenu();
    virtual bool OnCommand(int command);
    virtual bool OnUpdateCommandUI(CCmdUI& command);

    // Clipboard and drag and drop; see tree/Paste.h for where a paste goes.
    virtual std::optional<COleDataSource> CreateDataSource() const;
    // Refuses kinds that the table would take.
    virtual bool CanAcceptChild(const EntryType& type) const;
    // For kinds that stay among their own: a copied or dragged one is taken only where this is as it was around it.
    virtual CString GetScopeOf(const EntryType& /*child*/) const { return {}; }

    // What it shows through the entries above it, in bytes that go along when it moves or is copied. It is handed them
    // in its new place, a copy before it is inserted there, and makes its own what that place would change.
    virtual std::string GetShownFromAbove() const { return {}; }
    virtual void KeepShown(const std::string& /*fromAbove*/) {}

    // Messages.
    template <class Message>
    void Spider(Message& message) {
        detail::Spider(*this, {MessageKind<Message>(), &message, &message, Message::Evaluates});
    }
    template <class Message>
    void SpiderChildren(Message& message) {
        detail::SpiderChildren(*this, {MessageKind<Message>(), &message, &message, Message::Evaluates});
    }
    // Starts at this entry; true when an entry answered.
    template <class Message>
    bool ToTop(Message& message) {
        return detail::ToTop(*this, MessageKind<Message>(), &message);
    }
    template <class Message>
    bool SendToParent(Message& message) {
        return m_parent && m_parent->ToTop(message);
    }
    // Whether messages that evaluate bookings may enter.
    virtual bool IsEvaluated() const { return true; }
    // Whether such a message gets here from the root.
    bool IsEvaluatedWithAllAbove() const;

    // Just created or pasted, and not yet left by its form.
    bool IsNewEntry() const { return m_new; }
    void SetNewEntry(bool on) { m_new = on; }
    // A change of it is being made, and will be announced.
    bool IsChanging() const { return m_changing; }

private:
    friend class ChildArray;
    friend detail::EntryAnchor* detail::AnchorOf(CTreeEntry*);
    friend class EntryType;
    friend class ChangingScope;
    template <class, class>
    friend class Describe;

    // A record into an entry that holds its defaults.
    void Load(CArchive& archive);
    // The record of its kind, or of a base inside it. The note is the archive's number of the data note.
    void LoadRecord(CArchive& archive, const EntryType& type, uint32_t& note);
    void StoreRecord(CArchive& archive, const EntryType& type, int version, uint32_t& note);
    void LoadList(CArchive& archive, const ChildListInfo& list);
    void StoreList(CArchive& archive, const ChildListInfo& list, bool sorted) const;
    void LoadXML(const tinyxml2::XMLElement& element);
    void CopyFields(const CTreeEntry& source, bool withLinks);
    void CopyChildren(const CTreeEntry& source);

    mutable const EntryType* m_type = nullptr;
    CTreeEntry* m_parent = nullptr;
    ChildArray* m_parentArray = nullptr;
    CTreeDocument* m_document = nullptr;  // of roots, and of copies outside the tree
    detail::EntryAnchor* m_anchor = nullptr;
    std::optional<CDataNote> m_note;
    int16_t m_storeVersion = 0;  // 0: the newest
    bool m_new = false;
    bool m_changing = false;
};

// The question as it comes back from the entry and those above it.
template <class Question>
Question Ask(const CTreeEntry& entry, Question question = {}) {
    const_cast<CTreeEntry&>(entry).ToTop(question);
    return question;
}

// Every entry of one kind below the start, at any depth, each before its children.
template <class T, class F>
void ForEach(CTreeEntry& start, F visit) {
    ForEachTreeEntry(start, [&](CTreeEntry& entry) {
        if (!entry.IsA<T>()) return true;
        if constexpr (std::is_void_v<std::invoke_result_t<F, T&>>)
            return visit(static_cast<T&>(entry)), true;
        else
            return static_cast<bool>(visit(static_cast<T&>(entry)));
    });
}
