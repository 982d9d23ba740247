// The children of one kind that an entry owns, in their stored order.
#pragma once

#include <cstddef>
#include <iterator>
#include <memory>
#include <span>
#include <vector>

class CTreeEntry;

// What all child lists have in common; entries are inserted and removed by tree/Changes.h alone.
//
// Behind its own entries a list keeps guests: entries of kinds that have no list of their own, and that a file has put
// there. Only GetAll, IndexOf and Detach know them, so whoever goes through a list meets nothing but its own kind.
class ChildArray {
public:
    ChildArray() = default;
    ~ChildArray();
    ChildArray(const ChildArray&) = delete;
    ChildArray& operator=(const ChildArray&) = delete;

    size_t GetCount() const { return m_entries.empty() ? 0 : FindFirstGuest(); }
    bool IsEmpty() const { return GetCount() == 0; }
    CTreeEntry& At(size_t index) const { return *m_entries[index]; }
    // -1 when it does not lie here.
    int IndexOf(const CTreeEntry& entry) const;

    // Only links parent and list; readers and copies use it, everybody else InsertChild. A guest goes to the end.
    void Attach(CTreeEntry& parent, size_t index, std::unique_ptr<CTreeEntry> entry);
    std::unique_ptr<CTreeEntry> Detach(size_t index);
    // Takes entries out of whichever lists they lie in, with one pass over each list. They come in the order given,
    // each once.
    static std::vector<std::unique_ptr<CTreeEntry>> Detach(std::span<CTreeEntry* const> entries);
    // The entries from "first" on go in front of the one at the index.
    void MoveTail(size_t first, size_t index);
    void Clear();
    void Reserve(size_t count) { m_entries.reserve(count); }

    std::span<std::unique_ptr<CTreeEntry>> GetEntries() { return {m_entries.data(), GetCount()}; }
    std::span<const std::unique_ptr<CTreeEntry>> GetEntries() const { return {m_entries.data(), GetCount()}; }
    // The entries with the guests: for code that shows, stores, copies or walks entries of whatever kind.
    std::span<const std::unique_ptr<CTreeEntry>> GetAll() const { return m_entries; }

private:
    // The first guest is looked for each time: a count in every list would make bookings larger, and each walk slower.
    size_t FindFirstGuest() const;

    std::vector<std::unique_ptr<CTreeEntry>> m_entries;
};

template <class T>
class ChildList : public ChildArray {
public:
    class iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using pointer = T*;
        using reference = T&;
        iterator() = default;
        iterator(const ChildList* list, size_t index) : m_list(list), m_index(index) {}
        T& operator*() const { return (*m_list)[m_index]; }
        T* operator->() const { return &(*m_list)[m_index]; }
        iterator& operator++() { return ++m_index, *this; }
        iterator operator++(int) { return {m_list, m_index++}; }
        // By index, so the list may grow during a loop, which still ends where the list did at its start.
        bool operator==(const iterator& other) const { return m_index == other.m_index; }

    private:
        const ChildList* m_list = nullptr;
        size_t m_index = 0;
    };

    T& operator[](size_t index) const { return static_cast<T&>(At(index)); }
    iterator begin() const { return {this, 0}; }
    iterator end() const { return {this, GetCount()}; }
    T* First() const { return IsEmpty() ? nullptr : &(*this)[0]; }
    T* Last() const { return IsEmpty() ? nullptr : &(*this)[GetCount() - 1]; }
};
