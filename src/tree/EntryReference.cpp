#include "tree/EntryReference.h"

#include "tree/CTreeDocument.h"

CString EntryReferenceBase::GetCaption() const {
    auto entry = m_link.get();
    return entry ? entry->GetCaption() : GetText();
}

CTreeEntry* EntryReferenceBase::Resolve(const CTreeEntry& owner, const EntryType& kind) const {
    FollowRenames();
    if (auto entry = m_link.get()) return entry;
    if (m_text.empty()) return nullptr;
    auto document = owner.GetDocument();
    if (!document) return nullptr;
    unsigned stamp = document->GetNameStamp(kind);
    if (stamp == m_stamp) return nullptr;
    m_stamp = stamp;
    auto entry = document->FindByName(kind, owner, m_text);
    m_link = WeakEntry<>(entry);
    return entry;
}
