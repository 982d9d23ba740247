// Points at an entry without owning it, and is empty once the entry is gone.
#pragma once

#include <utility>

class CTreeEntry;

namespace detail {
struct EntryAnchor {
    CTreeEntry* Entry;
    int References;
};
EntryAnchor* AnchorOf(CTreeEntry* entry);
void Release(EntryAnchor* anchor);
}  // namespace detail

template <class T = CTreeEntry>
class WeakEntry {
public:
    WeakEntry() = default;
    WeakEntry(T* entry) : m_anchor(entry ? detail::AnchorOf(entry) : nullptr) {
        if (m_anchor) ++m_anchor->References;
    }
    WeakEntry(const WeakEntry& other) : m_anchor(other.m_anchor) {
        if (m_anchor) ++m_anchor->References;
    }
    WeakEntry(WeakEntry&& other) noexcept : m_anchor(std::exchange(other.m_anchor, nullptr)) {}
    WeakEntry& operator=(WeakEntry other) noexcept {
        std::swap(m_anchor, other.m_anchor);
        return *this;
    }
    ~WeakEntry() { detail::Release(m_anchor); }

    T* get() const { return m_anchor ? static_cast<T*>(m_anchor->Entry) : nullptr; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    // The entry that this pointed at no longer exists.
    bool IsGone() const { return m_anchor && !m_anchor->Entry; }
    friend bool operator==(const WeakEntry& a, const WeakEntry& b) { return a.get() == b.get(); }
    friend bool operator==(const WeakEntry& a, const T* b) { return a.get() == b; }

private:
    detail::EntryAnchor* m_anchor = nullptr;
};
