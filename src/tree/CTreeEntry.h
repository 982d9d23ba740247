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
    // The list of the parent in which the entry lies; null outside a tree.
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
    // The root's identity, then the name of the list and the identity for each level. False when the entry has no
    // identity.
    bool GetPath(std::vector<CString>& path) const;
    ChildArray* GetChildArray(const CString& name);

    // The project that the entry belongs to; null outside one. A copy outside the tree gets the place of its original,
    // so that it can ask the entries above.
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
    // Takes over the source's fields one by one. A field gets its old value back when "mayStay" then answers false.
    void TakeFields(const CTreeEntry& source, const std::function<bool()>& mayStay);
    // Fields and data note; children don't count.
    bool IsEqual(const CTreeEntry& other) const;
    // Sets all fields back to their defaults, and removes the children and the identity.
    void ClearForLoad();

    // The binary record. Loading empties the entry first, unless the archive is a single copy.
    void Serialize(CArchive& archive) override;
    int GetStoreVersion() const;
    void SetStoreVersion(int version) { m_storeVersion = static_cast<int16_t>(version); }
    void WriteXML(tinyxml2::XMLPrinter& parent, const CString& tag) const;
    void ReadXML(const tinyxml2::XMLElement& element);

    // Properties by name; names are compared exactly.
    virtual CString GetProperty(const CString& name) const;
    // Reads the property of many entries of this kind, with its name looked up once. Classes with properties beyond
    // their table override this.
    virtual PropertyReader GetPropertyReader(const CString& name) const;
    virtual bool SetProperty(const CString& name, const CString& value);
    // Fills the placeholders: "[Name]" in plain texts, "<<Name>>" in rich texts, for which the entries above are asked
    // too.
    virtual void ReplaceFields(CString& text) const;
    void ReplaceAngleFields(CString& text, bool markUnanswered) const;
    // The value from the nearest entry, this one first and then those above, that has one under this name.
    std::optional<CString> LookUpProperty(const CString& name) const;

    // How the entry shows itself.
    virtual CString GetCaption() const { return "***"; }
    virtual CString GetTitle() const { return GetCaption(); }
    virtual CString GetToolTip() const { return GetTitle(); }
    virtual CString GetListText() const { return GetCaption(); }
    virtual int GetImage() const;
    virtual bool IsShownInTree() const { return true; }
    // Whether the lists of references offer the entry.
    virtual bool IsOffered() const { return true; }
    // Brings what the caption and the picture are made from up to date.
    virtual void PrepareDisplay() {}
    // Puts the sorted child lists in order; called when the children are about to be shown.
    virtual void SortChildren();
    bool HasChildren(bool onlyShown) const;

    // What may be done with the entry.
    virtual bool CanDelete();
    // Whether the user may change it in its form.
    virtual bool CanChange() const { return true; }
    // Whether the user may drag it to another place.
    virtual bool CanEdit() { return CanDelete(); }
    // Asked by code where a form would ask CanChange.
    virtual bool IsEditierbar() const { return CanChange(); }

    // The entry's life in the tree, in the order in which these are called on a new entry.
    virtual void EnsureDefaults() {}
    // Gives a copy numbers that are free, before it can be found by name.
    virtual void TakeFreeNumbers() {}
    // "moved": the original lay in another project, and is deleted.
    virtual void OnCopyCreated(bool /*moved*/) {}
    virtual void OnInserted() {}
    virtual void OnCreated() {}
    // Called in the place of OnInserted and OnCreated for an entry that comes from a text file.
    virtual void OnImported() {}
    // After a change, with the entry as it was before.
    virtual void OnChanged(const CTreeEntry& before);
    // Called before the user's changes. The function that it returns is run after the change. It restores what the
    // entries below took from this one and must not lose: vouchers, and in locked entries everything.
    virtual std::function<void()> KeepBelow() { return {}; }
    // The entry stands in another place, and may take other values over from above.
    virtual void OnMoved() {}
    virtual void OnDelete() {}
    virtual void OnRemoved() {}
    virtual void OnSelected();
    virtual void OnDeselected() {}
    // True when a double click should open or close it in the tree.
    virtual bool OnDoubleClick() { return true; }
    // Sets the entry's main date: that of a booking or batch, the first day of a date range, the day on which a group
    // was fixed. Only tests call it.
    virtual void SetDatum(const COleDateTime&) {}
    // Posts what is wrong with the entry to the messages, and takes back what no longer is. It changes nothing in the
    // project.
    virtual void CheckEntry() {}
    // The user is done with the entry's form, for now at least. "before" is the entry as it was until then; null where
    // nothing that was entered has changed it.
    virtual void OnFormCommitted(const CTreeEntry* /*before*/) {}

    // The commands of the entry's menu.
    virtual CMenu BuildContextMenu();
    virtual bool OnCommand(int command);
    virtual bool OnUpdateCommandUI(CCmdUI& command);

    // Clipboard and drag and drop; see tree/Paste.h for where a paste goes.
    virtual std::optional<COleDataSource> CreateDataSource() const;
    // Overridden to refuse kinds that the table would take.
    virtual bool CanAcceptChild(const EntryType& type) const;
    // For kinds that can't go everywhere: a copied or dragged entry is taken only where the scope is the same as at its
    // old place.
    virtual CString GetScopeOf(const EntryType& /*child*/) const { return {}; }

    // What the entry takes from those above it and shows, in bytes that go along when it moves or is copied. In the new
    // place (for a copy, before it is inserted there) KeepShown gets them, and makes the entry's own what that place
    // would change.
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

    // The entry was just created or pasted, and its form has not been left yet.
    bool IsNewEntry() const { return m_new; }
    void SetNewEntry(bool on) { m_new = on; }
    // The entry is being changed, and the change will be announced.
    bool IsChanging() const { return m_changing; }

private:
    friend class ChildArray;
    friend detail::EntryAnchor* detail::AnchorOf(CTreeEntry*);
    friend class EntryType;
    friend class ChangingScope;
    template <class, class>
    friend class Describe;

    // Reads a record into an entry that holds its defaults.
    void Load(CArchive& archive);
    // The record of the entry's kind, or of a base inside it. "note" is the archive's number of the data note.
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
