#pragma once

// Beside its references, an object can count its uses: by those who would see it change. One that is used only once may
// be changed in place.

#include "platform/kernel/RefCount.h"

namespace OrvanAV {

class CContextCount {
public:
    void AddUse() const { ++m_uses; }
    void ReleaseUse() const { --m_uses; }
    int GetUseCount() const { return m_uses; }

protected:
    CContextCount() = default;
    ~CContextCount() = default;
    CContextCount(const CContextCount&) {} // nobody uses a copy yet
    CContextCount& operator=(const CContextCount&) { return *this; }

private:
    mutable std::atomic<int> m_uses = 0;
};

// Holds an object and counts as a use of it.
template<class T>
class CContextPtr {
public:
    CContextPtr() = default;
    CContextPtr(T* object) : m_object(object) { AddUse(); }
    CContextPtr(const Kernel::CPtr<T>& object) : CContextPtr(object.Get()) {}
    CContextPtr(const CContextPtr& other) : CContextPtr(other.Get()) {}
    CContextPtr(CContextPtr&& other) noexcept : m_object(std::move(other.m_object)) {}
    ~CContextPtr() {
        if (m_object) {
            m_object->ReleaseUse();
        }
    }
    CContextPtr& operator=(CContextPtr other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    T* Get() const { return m_object; }
    operator T*() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }

private:
    void AddUse() const {
        if (m_object) {
            m_object->AddUse();
        }
    }

    Kernel::CPtr<T> m_object;
};

} // namespace OrvanAV
