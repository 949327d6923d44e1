#pragma once

// Arrays and lists as the program's interfaces name them. Inside a class the standard library's serve as well.

#include "platform/base/Exceptions.h"

#include <list>
#include <vector>

class CArchive;

// A wrong index throws the invalid-argument exception.
template<class T>
class CArray {
public:
    int GetSize() const { return static_cast<int>(m_items.size()); }
    int GetCount() const { return GetSize(); }
    int GetUpperBound() const { return GetSize() - 1; }
    bool IsEmpty() const { return m_items.empty(); }
    void SetSize(int size) { m_items.resize(Checked(size, INT32_MAX)); }

    T& GetAt(int index) { return m_items[Checked(index, GetSize())]; }
    const T& GetAt(int index) const { return m_items[Checked(index, GetSize())]; }
    T& operator[](int index) { return GetAt(index); }
    const T& operator[](int index) const { return GetAt(index); }
    void SetAt(int index, const T& item) { GetAt(index) = item; }

    int Add(const T& item) { return m_items.push_back(item), GetUpperBound(); }
    void RemoveAt(int index, int count = 1) {
        const auto first = Place(index, GetSize());
        m_items.erase(first, first + static_cast<int>(Checked(count, GetSize() - index + 1)));
    }
    void RemoveAll() { m_items.clear(); }

    T* GetData() { return m_items.data(); }
    const T* GetData() const { return m_items.data(); }
    auto begin() { return m_items.begin(); }
    auto end() { return m_items.end(); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    static std::size_t Checked(int index, int limit) {
        if (index < 0 || index >= limit) {
            AfxThrowInvalidArgException();
        }
        return static_cast<std::size_t>(index);
    }
    auto Place(int index, int limit) { return m_items.begin() + static_cast<int>(Checked(index, limit)); }

    std::vector<T> m_items;
};

class CStringArray : public CArray<CString> {
public:
    void Serialize(CArchive& archive);
};

using CDWordArray = CArray<DWORD>;
using CPtrArray = CArray<void*>; // owns nothing

template<class T>
class CList {
public:
    int GetCount() const { return static_cast<int>(m_items.size()); }
    bool IsEmpty() const { return m_items.empty(); }
    void AddHead(const T& item) { m_items.push_front(item); }
    void RemoveAll() { m_items.clear(); }

    auto begin() { return m_items.begin(); }
    auto end() { return m_items.end(); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    std::list<T> m_items;
};

using CStringList = CList<CString>;
