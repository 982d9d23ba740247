#include "tree/ChildList.h"

#include "tree/CTreeEntry.h"

ChildArray::~ChildArray() = default;

int ChildArray::IndexOf(const CTreeEntry& entry) const {
    // From both ends: work on many entries goes along one of them.
    for (size_t low = 0, high = m_entries.size(); low < high; ++low) {
        if (m_entries[low].get() == &entry) return static_cast<int>(low);
        if (m_entries[--high].get() == &entry) return static_cast<int>(high);
    }
    return -1;
}

void ChildArray::Attach(CTreeEntry& parent, size_t index, std::unique_ptr<CTreeEntry> entry) {
    entry->m_parent = &parent;
    entry->m_parentArray = this;
    entry->m_document = nullptr;
    m_entries.insert(m_entries.begin() + static_cast<std::ptrdiff_t>(std::min(index, m_entries.size())),
                     std::move(entry));
}

std::unique_ptr<CTreeEntry> ChildArray::Detach(size_t index) {
    auto entry = std::move(m_entries[index]);
    m_entries.erase(m_entries.begin() + static_cast<std::ptrdiff_t>(index));
    entry->m_parent = nullptr;
    entry->m_parentArray = nullptr;
    return entry;
}

void ChildArray::Clear() { m_entries.clear(); }
