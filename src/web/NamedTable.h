// Objects by their exact names, owned by the table.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/CString.h"

template <class T>
class NamedTable {
public:
    // Replaces an object of this name.
    void Add(const CString& name, std::unique_ptr<T> object) { m_objects[name] = std::move(object); }
    // Null when there is none.
    T* Lookup(const CString& name) const {
        const auto found = m_objects.find(name);
        return found == m_objects.end() ? nullptr : found->second.get();
    }
    // The object goes to the caller; null when there is none.
    std::unique_ptr<T> Remove(const CString& name) {
        const auto entry = m_objects.extract(name);
        return entry ? std::move(entry.mapped()) : nullptr;
    }
    std::unique_ptr<T> RemoveFirst() { return m_objects.empty() ? nullptr : Remove(m_objects.begin()->first); }

    template <class F>
    void ForEach(F visit) const {
        for (auto& [name, object] : m_objects) visit(*object, name);
    }
    std::vector<CString> List() const {
        std::vector<CString> names;
        ForEach([&](T&, const CString& name) { names.push_back(name); });
        return names;
    }

private:
    std::map<CString, std::unique_ptr<T>> m_objects;
};
