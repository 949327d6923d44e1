#pragma once

#include <memory>
#include <utility>

// Owns an object of any class derived from T, or none. A copy owns a clone.
template<class T>
class Cloned {
public:
    Cloned() = default;
    explicit Cloned(const T& object) : m_object(object.Clone()) {}
    explicit Cloned(T* taken) : m_object(taken) {}
    Cloned(const Cloned& other) : m_object(other ? other->Clone() : nullptr) {}
    Cloned(Cloned&&) noexcept = default;
    Cloned& operator=(Cloned other) noexcept {
        m_object.swap(other.m_object);
        return *this;
    }

    T* Get() const { return m_object.get(); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return Get() != nullptr; }

    friend bool operator==(const Cloned& a, const Cloned& b) { return a && b ? *a == *b : !a && !b; }

private:
    std::unique_ptr<T> m_object;
};
