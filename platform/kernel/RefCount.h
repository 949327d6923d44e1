#pragma once

// Objects that live as long as somebody holds them, and the pointer that holds them.

#include "platform/base/Types.h"

#include <atomic>
#include <concepts>
#include <utility>

class CArchive;

namespace Kernel {

// A new object and a copy start with nobody holding them; the last Release() deletes. Any thread may hold and release.
class CRefCount {
public:
    virtual ~CRefCount(); // not inline: the compiler would take deleting a second base for a mistake

    ULONG AddRef() const { return m_count.fetch_add(1, std::memory_order_relaxed) + 1; }
    ULONG Release() const {
        const ULONG left = m_count.fetch_sub(1, std::memory_order_acq_rel) - 1;
        if (left == 0) {
            delete this;
        }
        return left;
    }

    // Part of the record of every class below. It says nothing about the count: equal objects store equal bytes.
    void Serialize(CArchive& archive);

protected:
    CRefCount() = default;
    CRefCount(const CRefCount&) {}
    CRefCount& operator=(const CRefCount&) { return *this; }

private:
    mutable std::atomic<ULONG> m_count{0};
};

// Holds an object of any class with AddRef() and Release().
template<class T>
class CPtr {
public:
    CPtr() = default;
    CPtr(std::nullptr_t) {}
    CPtr(T* object) : m_object(object) { Hold(); }
    CPtr(const CPtr& other) : m_object(other.m_object) { Hold(); }
    CPtr(CPtr&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    template<class U>
    requires std::convertible_to<U*, T*> CPtr(const CPtr<U>& other) : m_object(other.Get()) { Hold(); }
    ~CPtr() {
        if (m_object) {
            m_object->Release();
        }
    }
    // By value: the new object is held before the old one goes, which may be what keeps the new one.
    CPtr& operator=(CPtr other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    T* Get() const { return m_object; }
    operator T*() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }

private:
    void Hold() const {
        if (m_object) {
            m_object->AddRef();
        }
    }

    T* m_object = nullptr;
};

// Stored as the plain pointer is.
template<class T>
CArchive& operator<<(CArchive& archive, const CPtr<T>& object) {
    return archive << object.Get();
}
template<class T>
CArchive& operator>>(CArchive& archive, CPtr<T>& object) {
    T* read = nullptr;
    archive >> read;
    object = read;
    return archive;
}

} // namespace Kernel
