#pragma once

// An object's place in its tree. What was taken out can be put back there, the last one out first.

namespace Timeline {

template<class T>
class Connection {
public:
    Connection() = default;
    explicit Connection(T& object, bool detach = false)
        : m_parent(object.GetParent()), m_previous(object.GetLeftSibling()), m_object(&object) {
        if (detach) {
            Detach();
        }
    }

    T* GetParent() const { return m_parent; }
    T* GetObject() const { return m_object; }
    bool Equals(const Connection& other) const { return m_parent == other.m_parent && m_previous == other.m_previous; }

    void Detach() {
        if (m_object) {
            m_object->Detach();
        }
    }
    void Attach(T* object) const { // another one in its place
        object->Detach();
        if (m_previous) {
            m_previous->InsertRsibling(object);
        } else if (m_parent) {
            m_parent->Add1stChild(object);
        }
    }
    void Restore() const { Attach(m_object); }
    void DeleteObject() {
        delete m_object;
        m_object = nullptr;
    }

private:
    T* m_parent = nullptr;
    T* m_previous = nullptr; // null: it was the first child
    T* m_object = nullptr;
};

} // namespace Timeline
