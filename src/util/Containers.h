// A dictionary of texts, and a set of texts that keeps its order.
#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <vector>

#include "platform/CString.h"

class CDictionary {
public:
    // Both are trimmed; the first value of a key stays.
    void Add(const CString& key, const CString& value);
    // Replaces the trimmed text inside the given one by its value; blanks around it survive.
    CString Translate(const CString& text) const;
    bool Remove(const CString& key) { return m_items.erase(key) > 0; }
    bool RemoveFirst() { return !m_items.empty() && (m_items.erase(m_items.begin()), true); }
    // The values by their keys.
    const std::map<CString, CString>& GetItems() const { return m_items; }

private:
    std::map<CString, CString> m_items;
};

class CUniqueStr {
public:
    void Add(const CString& text) {
        if (m_set.insert(text).second) m_order.push_back(text);
    }
    bool Contains(const CString& text) const { return m_set.contains(text); }
    void ForEach(const std::function<void(const CString&)>& visit) const { std::ranges::for_each(m_order, visit); }
    const std::vector<CString>& GetTexts() const { return m_order; }

private:
    std::set<CString> m_set;
    std::vector<CString> m_order;
};
