// Objects in the order of their keys (MakeKey), to be found by the beginning of one. It does not own them.
#pragma once

#include <algorithm>
#include <vector>

#include "platform/CString.h"

class CIndexResult {
public:
    CIndexResult(int first, int last, bool found) : m_first(first), m_last(last), m_found(found) {}
    bool IsFound() const { return m_found; }
    // Without a match, the index of the key that would follow, else of the last one; -1 where there are no keys.
    int GetFirstIndex() const { return m_first; }
    int GetLastIndex() const { return m_last; }
    int GetCount() const { return m_found ? m_last - m_first + 1 : 0; }

private:
    int m_first, m_last;
    bool m_found;
};

template <class T>
class CIndexArray {
public:
    // Inserts in front of equal keys.
    void InsertSorted(const CString& key, T* object) { m_items.insert(LowerBound(key), {key, object}); }
    CIndexResult FindPrefix(const CString& text) const {
        if (m_items.empty()) return {-1, 0, false};
        const auto from = LowerBound(text);
        const auto to =
            std::partition_point(from, m_items.end(), [&](const Item& item) { return item.Key.starts_with(text); });
        const int first = std::min(static_cast<int>(from - m_items.begin()), GetCount() - 1);
        return {first, std::max(first, static_cast<int>(to - m_items.begin()) - 1), to != from};
    }
    int GetCount() const { return static_cast<int>(m_items.size()); }
    // An index outside is an out_of_range.
    T* operator[](int index) const { return m_items.at(index).Object; }

private:
    struct Item {
        CString Key;
        T* Object;
    };
    auto LowerBound(const CString& key) const { return std::ranges::lower_bound(m_items, key, {}, &Item::Key); }

    std::vector<Item> m_items;
};
