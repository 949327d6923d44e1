#pragma once

// Trees whose links lie in the nodes: class Node : public OCTree<Node>. A node owns the nodes below it.

#include "platform/common/ArchiveHelpers.h"

template<class T>
class OCTree {
public:
    OCTree() = default;
    OCTree(const OCTree&) {} // a copy stands alone
    OCTree& operator=(const OCTree&) { return *this; }
    virtual ~OCTree() {
        OCTree::Detach();
        DeleteChildren();
    }

    // Takes the node, with everything below it, out of its tree. The answer is what stood right of it.
    virtual T* Detach() {
        T* const next = GetRightSibling();
        if (m_left) {
            m_left->m_right = m_right;
        } else if (m_parent) {
            m_parent->m_child = m_right;
        }
        if (m_right) {
            m_right->m_left = m_left;
        } else if (m_parent) {
            m_parent->m_lastChild = m_left;
        }
        m_parent = m_left = m_right = nullptr;
        return next;
    }

    // Each takes the given node, with everything below it, from wherever it is and puts it
    virtual void AddChild(T* node) { // behind the last child
        if (Free(node)) {
            node->OCTree::Link(this, m_lastChild, nullptr);
        }
    }
    virtual void Add1stChild(T* node) { // before the first child
        if (Free(node)) {
            node->OCTree::Link(this, nullptr, m_child);
        }
    }
    virtual void AddLsibling(T* node) { // at the left end of this node's row
        if (Free(node)) {
            node->OCTree::Link(m_parent, nullptr, Leftmost());
        }
    }
    virtual void AddRsibling(T* node) { // at its right end
        if (Free(node)) {
            node->OCTree::Link(m_parent, Rightmost(), nullptr);
        }
    }
    virtual void InsertLsibling(T* node) { // directly left of this node
        if (Free(node)) {
            node->OCTree::Link(m_parent, m_left, this);
        }
    }
    virtual void InsertRsibling(T* node) { // directly right of it
        if (Free(node)) {
            node->OCTree::Link(m_parent, this, m_right);
        }
    }

    // At any depth; a node is neither its own child nor its own parent.
    bool IsChildOf(const T* other) const {
        const OCTree* node = m_parent;
        while (node && node != other) {
            node = node->m_parent;
        }
        return node != nullptr;
    }
    bool IsParentOf(const T* other) const { return other && other->OCTree::IsChildOf(static_cast<const T*>(this)); }

    T* GetParent() { return Node(m_parent); }
    T* GetChild() { return Node(m_child); } // the first
    T* GetLeftSibling() { return Node(m_left); }
    T* GetRightSibling() { return Node(m_right); }
    T* Leftmost() { return Node(End(&OCTree::m_left, m_parent ? m_parent->m_child : nullptr)); } // of this node's row
    T* Rightmost() { return Node(End(&OCTree::m_right, m_parent ? m_parent->m_lastChild : nullptr)); }
    T* Top() { return Node(End(&OCTree::m_parent, nullptr)); } // the root, which may be this node
    T* GetTopLevelParent() { return Top(); }

    const T* GetParent() const { return Mutable().GetParent(); }
    const T* GetChild() const { return Mutable().GetChild(); }
    const T* GetLeftSibling() const { return Mutable().GetLeftSibling(); }
    const T* GetRightSibling() const { return Mutable().GetRightSibling(); }
    const T* Leftmost() const { return Mutable().Leftmost(); }
    const T* Rightmost() const { return Mutable().Rightmost(); }
    const T* Top() const { return Mutable().Top(); }
    const T* GetTopLevelParent() const { return Top(); }

    int GetChildCount() const {
        int count = 0;
        for (const OCTree* node = m_child; node; node = node->m_right) {
            ++count;
        }
        return count;
    }
    void DeleteChildren() {
        while (m_child) {
            delete m_child;
        }
    }

private:
    static T* Node(OCTree* links) { return static_cast<T*>(links); }
    OCTree& Mutable() const { return const_cast<OCTree&>(*this); }

    OCTree* End(OCTree* OCTree::*direction, OCTree* known) {
        OCTree* node = known ? known : this;
        while (node->*direction) {
            node = node->*direction;
        }
        return node;
    }

    // Takes the node out, to be put below or beside this one. False: it is this node, or above or below it.
    bool Free(T* node) {
        if (!node || node == this || IsParentOf(node) || IsChildOf(node)) {
            return false;
        }
        node->Detach();
        return true;
    }
    void Link(OCTree* parent, OCTree* left, OCTree* right) {
        m_parent = parent;
        m_left = left;
        m_right = right;
        if (left) {
            left->m_right = this;
        } else if (parent) {
            parent->m_child = this;
        }
        if (right) {
            right->m_left = this;
        } else if (parent) {
            parent->m_lastChild = this;
        }
    }

    OCTree* m_parent = nullptr;
    OCTree* m_child = nullptr;
    OCTree* m_lastChild = nullptr;
    OCTree* m_left = nullptr;
    OCTree* m_right = nullptr;
};

// A tree that archives can hold. Its nodes are serial objects.
template<class T>
class OCObjectTree : public CObject, public OCTree<T> {
public:
    void Serialize(CArchive& archive) override { // the children
        std::int32_t schema = 0;
        OCFF::SerializeSchema(archive, schema);
        if (archive.IsStoring()) {
            for (const T* child = this->GetChild(); child; child = child->GetRightSibling()) {
                archive.WriteObject(child);
            }
            archive.WriteObject(nullptr);
            return;
        }
        while (std::unique_ptr<T> child = archive.ReadOwned<T>()) {
            this->AddChild(child.get());
            if (child->GetParent() == this) { // some nodes take no children
                child.release();
            }
        }
    }
};
