// What the program's files declare while it starts: kinds of entries, forms, panes, commands. A slip in a declaration
// is noted, and the tests refuse a program that has one.
#pragma once

#include <map>
#include <source_location>
#include <vector>

#include "platform/CString.h"

void NoteSlip(const CString& what, const std::source_location& where);
// All slips, each with its file and line.
const std::vector<CString>& GetSlips();

// One value for a key. To be kept in a function's static, so that it is there whichever file comes first.
template <class Key, class Value>
class Registry {
public:
    void Add(const Key& key, Value value, const CString& what, const std::source_location& where) {
        if (!m_values.try_emplace(key, std::move(value)).second) NoteSlip(what + " is registered twice", where);
    }
    // Null when there is none.
    const Value* Find(const Key& key) const {
        const auto found = m_values.find(key);
        return found == m_values.end() ? nullptr : &found->second;
    }
    auto begin() const { return m_values.begin(); }
    auto end() const { return m_values.end(); }

private:
    std::map<Key, Value> m_values;
};
