// One open project: the tree of entries, its file, its views, and what is computed from it.
//
// The root is made by its type name. Two formats hold the same tree: ".pek" (binary) and ".xpek" (XML).
#pragma once

#include <any>
#include <cstdint>
#include <deque>
#include <memory>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "tree/CTreeEntry.h"
#include "tree/Hints.h"
#include "tree/Permissions.h"
#include "tree/Renames.h"

class EmergencyCopy;
class FileLock;
class FileVersion;

class CTreeDocument {
public:
    // An empty project with a fresh root.
    explicit CTreeDocument(const CString& rootType = "Projekt");
    ~CTreeDocument();
    CTreeDocument(const CTreeDocument&) = delete;

    static const std::vector<CTreeDocument*>& GetOpen();

    CTreeEntry& GetRootEntry() const { return *m_root; }
    template <class T>
    T& GetRoot() const {
        return static_cast<T&>(*m_root);
    }
    // The views are rebuilt; the old root is deleted.
    void SetRootEntry(std::unique_ptr<CTreeEntry> root);
    // The number of entries that are saved, with the root.
    int CountEntries() const;

    // Files; see tree/ProjectFile.cpp. Each function reports its failure to the user and answers false.
    bool OnOpenDocument(const CString& path);
    bool OnSaveDocument(const CString& path);
    // Saves under the project's own name; asks for one when there is none yet, or when the file may not be written.
    bool Save();
    // Asks for the name, proposing this extension (empty: that of the project's file).
    bool SaveAs(const CString& extension = {});
    // A complete copy, in the format that its extension names. The project keeps its own path and state.
    bool SaveCopy(const CString& path);
    // Reads a project as a pattern for a new one: without path, lock and restore question.
    bool ReadAsTemplate(const CString& path);
    // Writes the copy for the case that the program ends unexpectedly, with what is being typed
    // (tree/EmergencyCopy.cpp). Removes it where nothing is unsaved. Raises an exception when it can't be written.
    void SaveForEmergency();
    // Has that copy written soon. Views call this too, while the user types.
    void PostAutoSave();
    // Writes an overdue copy while an open question holds the jobs back.
    void AutoSaveIfOverdue();
    // Asks whether to restore the copy of a project without a path. False when it is not restored.
    bool Restore(std::unique_ptr<EmergencyCopy> copy);
    // Asks whether to save; false: the user wants to stay.
    bool SaveModified();
    // Ends the project's jobs, removes its copy for emergencies and gives the notice. Afterwards the document may be
    // destroyed.
    void OnCloseDocument();

    const CString& GetPathName() const { return m_path; }
    // The file's name. Without a path, the project is named after the one it was made from, or "Without name".
    CString GetTitle() const;
    bool IsModified() const { return m_modified; }
    void SetModifiedFlag(bool on = true);
    Permissions& GetPermissions() { return m_permissions; }

    // Every entry posts to the messages what is wrong with it.
    void CheckEntries();

    // Views.
    void AddView(TreeView& view);
    void RemoveView(TreeView& view);
    // Inside a bulk change no hint goes out: one refresh at its end stands for them all.
    void UpdateAllViews(const Hint& hint);
    // Every form checks its input; false when one refuses.
    bool ValidateViews() { return ForEachView(&TreeView::IsInputValid); }
    // Every form hands over its input; false when one refuses.
    bool CommitViews() { return ForEachView(&TreeView::CommitInput); }
    // A copy of the entry with what is being typed in its form; null where that changes nothing.
    std::unique_ptr<CTreeEntry> GetTyped(const CTreeEntry& entry) const;

    // Identities.
    int NextId() { return ++m_lastId; }
    CTreeEntry* FindEntryById(int id) const;

    // Entries by name (tree/NameIndex.cpp): the kinds whose type is "named". Of several, the one nearest to the context
    // wins.
    CTreeEntry* FindByName(const EntryType& kind, const CTreeEntry& context, const CString& text) const;
    template <class T>
    T* FindByName(const CTreeEntry& context, const CString& text) const {
        return static_cast<T*>(FindByName(T::Type, context, text));
    }
    // All entries whose title or tooltip is this name, or differs from it only in spelling.
    std::vector<CTreeEntry*> FindNamesakes(const EntryType& kind, const CString& name) const;
    // Changes whenever an entry of that kind comes, goes, moves or changes its names; not when its other fields change.
    unsigned GetNameStamp(const EntryType& kind) const;
    // The titles that a list of references to that kind offers, in the order of the tree; kept until the name stamp
    // changes.
    const std::vector<CString>& GetNames(const EntryType& kind) const;
    const std::vector<CTreeEntry*>& GetNamedEntries(const EntryType& kind) const;

    // Changes are counted, and the latest are remembered; inside a bulk change too.
    struct Change {
        enum Kind { Changed, Inserted, Removed } What;
        WeakEntry<> Entry;          // empty once it is gone
        const CTreeEntry* Address;  // to recognise a removed one; never followed
    };
    uint64_t GetChangeCount() const { return m_changeCount; }
    // The changes since that count; nothing when there were so many that computing anew costs no more.
    std::optional<std::vector<Change>> GetChangesSince(uint64_t count) const;
    // Called by tree/Changes.cpp. Attach gives the subtree its identities; it can be found by name once it is inserted.
    void Attach(CTreeEntry& subtree);
    void OnEntryChanged(CTreeEntry& entry);
    // The entry was written to, and is as it was before: only what is computed has to look at it again.
    void OnEntryRestored(CTreeEntry& entry) { Count({Change::Changed, &entry, &entry}); }
    void OnEntryInserted(CTreeEntry& entry);
    void OnEntryMoved(CTreeEntry& entry);
    // The entry has left its list, and is not destroyed yet.
    void OnEntryRemoved(CTreeEntry& entry);
    // Other bookings count now, but nothing that is saved has changed: only what is computed from the tree is made
    // anew.
    void OnFilterChange();
    // Work on many entries is going on: nobody is asked or told about single ones.
    bool IsInBulkChange() const { return m_bulk > 0; }
    // Called when the entry has changed or moved, or when something came to it or left it. If this gives the entry or
    // entries named after it other names, the references to them follow (tree/NameIndex.cpp).
    void UpdateNames(CTreeEntry* entry);

    // Any T computed from the tree, kept with the change count it was made at. T is constructed from the document; a T
    // with Update(document, count) is brought up to date with that instead, when it answers true. A T that walks the
    // bookings, or is read for each of them, needs Update: work on many entries reads it between any two changes.
    template <class T>
    T& Computed() {
        FollowRenames();
        auto& slot = m_computed[typeid(T)];
        if (!slot.Value || slot.Count != m_changeCount) {
            ++m_computeCount;
            bool updated = false;
            if constexpr (requires(T & t) { t.Update(*this, slot.Count); })
                if (slot.Value) updated = static_cast<T*>(slot.Value.get())->Update(*this, slot.Count);
            if (!updated) slot.Value = std::make_shared<T>(*this);
            slot.Count = m_changeCount;
        }
        return *static_cast<T*>(slot.Value.get());
    }
    // How often any computed T was made or brought up to date.
    uint64_t GetComputeCount() const { return m_computeCount; }

    // Sends a message through the whole tree.
    template <class Message>
    void Spider(Message& message) {
        m_root->Spider(message);
    }

private:
    friend class BulkChange;
    friend void detail::FollowWaitingRenames();
    struct NameIndex;
    struct ComputedSlot {
        std::shared_ptr<void> Value;
        uint64_t Count = 0;
    };
    // What the views still have to be told at the end of a bulk change.
    struct Withheld {
        bool Changes = false, Refresh = false;
        Hint Mark{Hint::Mark};
        WeakEntry<> Marked;
    };
    // Calls the function for one view after the other, until it answers false; then the result is false.
    bool ForEachView(const std::function<bool(TreeView&)>& call);
    void EndBulkChange();
    void Count(Change change);
    void Touch();
    void PostJobs();
    NameIndex& GetIndex(const EntryType& kind) const;
    void Read(const CString& path);
    void Write(const CString& path, bool replacesProject = false,
               const std::function<void(const FileVersion& complete)>& beforeReplace = {});
    void AutoSave();
    void RemoveCopy();
    std::vector<std::unique_ptr<CTreeEntry>> GetTyped() const;
    std::unique_ptr<CTreeDocument> CopyWith(const std::vector<std::unique_ptr<CTreeEntry>>& typed) const;

    std::unique_ptr<CTreeEntry> m_root;
    CString m_path;
    CString m_title;  // while it has no path
    bool m_modified = false, m_closing = false, m_saving = false, m_backupMade = false;
    std::shared_ptr<FileLock> m_lock;
    Permissions m_permissions;
    uint64_t m_autoSaveBy = 0;  // when the copy is due although changes go on; 0: nothing is waiting
    uint64_t m_copyTook = 0;    // milliseconds
    std::unique_ptr<EmergencyCopy> m_copy;
    std::vector<TreeView*> m_views;
    int m_lastId = 0;
    std::unordered_map<int, CTreeEntry*> m_entries;
    mutable std::unordered_map<const EntryType*, std::unique_ptr<NameIndex>> m_names;
    uint64_t m_changeCount = 1, m_computeCount = 0;
    uint64_t m_firstListed = 2;  // the count after the first change in the list
    std::deque<Change> m_changes;
    int m_bulk = 0;
    Withheld m_withheld;
    std::unordered_map<std::type_index, ComputedSlot> m_computed;
};
