#include "tree/ChildList.h"

#include <algorithm>
#include <unordered_set>

#include "tree/EntryType.h"

ChildArray::~ChildArray() = default;

size_t ChildArray::FindFirstGuest() const {
    size_t index = m_entries.size();
    while (index > 0 && m_entries[index - 1]->GetType().InAnyList) --index;
    return index;
}

int ChildArray::IndexOf(const CTreeEntry& entry) const {
    // Searched from both ends: work on many entries goes along one of them.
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
    index = entry->GetType().InAnyList ? m_entries.size() : std::min(index, GetCount());
    m_entries.insert(m_entries.begin() + static_cast<std::ptrdiff_t>(index), std::move(entry));
}

std::unique_ptr<CTreeEntry> ChildArray::Detach(size_t index) {
    auto entry = std::move(m_entries[index]);
    m_entries.erase(m_entries.begin() + static_cast<std::ptrdiff_t>(index));
    entry->m_parent = nullptr;
    entry->m_parentArray = nullptr;
    return entry;
}

std::vector<std::unique_ptr<CTreeEntry>> ChildArray::Detach(std::span<CTreeEntry* const> entries) {
    std::vector<std::unique_ptr<CTreeEntry>> taken;
    taken.reserve(entries.size());
    // A single entry is found without reading its siblings.
    if (auto list = entries.size() == 1 ? entries[0]->m_parentArray : nullptr) {
        taken.push_back(list->Detach(static_cast<size_t>(list->IndexOf(*entries[0]))));
        return taken;
    }
    std::unordered_set<ChildArray*> lists;
    for (auto entry : entries)
        if (entry->m_parentArray) lists.insert(entry->m_parentArray);
    for (auto entry : entries) {
        if (!std::exchange(entry->m_parentArray, nullptr)) continue;
        entry->m_parent = nullptr;
        taken.emplace_back(entry);
    }
    for (auto list : lists) {
        for (auto& entry : list->m_entries)
            if (!entry->m_parentArray) static_cast<void>(entry.release());
        std::erase(list->m_entries, nullptr);
    }
    return taken;
}

void ChildArray::MoveTail(size_t first, size_t index) {
    auto at = [&](size_t i) { return m_entries.begin() + static_cast<std::ptrdiff_t>(i); };
    if (const size_t end = GetCount(); index < first && first < end) std::rotate(at(index), at(first), at(end));
}

void ChildArray::Clear() { m_entries.clear(); }
