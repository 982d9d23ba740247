// Containers of pointers, which own nothing, and their sorting.
#pragma once

#include <algorithm>
#include <stdexcept>
#include <unordered_set>
#include <vector>

#include "platform/CObject.h"

// Each pointer once, in the order given. An index outside is an out_of_range.
template <class T>
class CUnique {
public:
    void Add(T* element) { InsertAt(GetCount(), element); }
    void InsertAt(int index, T* element) {
        if (index < 0 || index > GetCount()) throw std::out_of_range("CUnique: no such index");
        if (m_set.insert(element).second) m_order.insert(m_order.begin() + index, element);
    }
    void RemoveFirst() {
        if (m_order.empty()) return;
        m_set.erase(m_order.front());
        m_order.erase(m_order.begin());
    }
    void Clear() { *this = {}; }
    bool Contains(const T* element) const { return m_set.contains(element); }
    int GetCount() const { return static_cast<int>(m_order.size()); }
    T* operator[](int index) const { return m_order.at(index); }
    void ForEach(auto visit) const { std::ranges::for_each(m_order, visit); }

private:
    std::unordered_set<const T*> m_set;
    std::vector<T*> m_order;
};

template <class T>
class CLifo {
public:
    void Push(T* element) { m_elements.push_back(element); }
    // Null when it is empty.
    T* Pop() {
        if (m_elements.empty()) return nullptr;
        T* const top = m_elements.back();
        m_elements.pop_back();
        return top;
    }

protected:
    std::vector<T*> m_elements;
};

template <class T>
class CStack : public CLifo<T> {
public:
    // The two on top, if there are two.
    void Swap() {
        if (auto& elements = this->m_elements; elements.size() >= 2) std::swap(elements.back(), elements.end()[-2]);
    }
};

using CObArray = std::vector<CObject*>;

// A comparison takes two pointers and is negative when the first belongs before the second. Equal ones keep their
// order. This one sorts from "begin" up to the element before "end".
template <class T>
void CQuickSort(std::vector<T*>& array, auto compare, int begin, int end) {
    if (begin < 0 || end > std::ssize(array)) throw std::out_of_range("CQuickSort: no such index");
    if (begin < end)
        std::stable_sort(array.begin() + begin, array.begin() + end, [&](T* a, T* b) { return compare(a, b) < 0; });
}
template <class T>
void CQuickSort(std::vector<T*>& array, auto compare) {
    CQuickSort(array, compare, 0, static_cast<int>(array.size()));
}

// All elements are of the class T, and are compared as such.
template <class T>
void SortObArray(CObArray& array, auto compare) {
    CQuickSort(array, [&](CObject* a, CObject* b) { return compare(static_cast<T*>(a), static_cast<T*>(b)); });
}

template <class T>
class CSortedArray : public std::vector<T*> {
public:
    void Sort(auto compare) { CQuickSort(*this, compare); }
};

using CSortableObArray = CSortedArray<CObject>;
