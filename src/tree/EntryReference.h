// A reference to an entry by its name: the text that was typed or picked, and the entry it was found to mean.
//
// Once an entry was found, the reference keeps to it, whatever the entry is called later; the text then follows its
// title (tree/NameIndex.cpp). While none is found, the look-up is repeated whenever entries of that kind have come,
// gone or changed their names.
#pragma once

#include "platform/CString.h"
#include "tree/Renames.h"
#include "tree/WeakEntry.h"

class EntryType;

class EntryReferenceBase {
public:
    const CString& GetText() const { return FollowRenames(), m_text; }
    // Forgets the entry that the old text meant.
    void SetText(const CString& text) {
        m_text = text;
        m_link = {};
        m_stamp = 0;
    }
    // The linked entry, without looking anything up.
    CTreeEntry* GetLinked() const { return m_link.get(); }
    // What people see: the caption of the linked entry, else the text.
    CString GetCaption() const;
    void Link(CTreeEntry& entry, const CString& text) {
        m_text = text;
        m_link = WeakEntry<>(&entry);
    }

protected:
    CTreeEntry* Resolve(const CTreeEntry& owner, const EntryType& kind) const;

private:
    CString m_text;
    mutable WeakEntry<> m_link;
    mutable unsigned m_stamp = 0;
};

template <class T>
class EntryReference : public EntryReferenceBase {
public:
    static const EntryType& GetTarget() { return T::Type; }
    // Null when no entry answers to the text. The owner tells in which project, and nearest to what, to look.
    T* Get(const CTreeEntry& owner) const { return static_cast<T*>(Resolve(owner, T::Type)); }
};
