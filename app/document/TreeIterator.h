#pragma once

// Walks over the nodes of a tree that are of one kind:
//   for (CTreeIterator_Children<CAudioObject, CTimeObject> i(group); CAudioObject* object = i.Get(); i.Next())
// ends at the first node that is of another kind.

namespace OrvanAV {

// Element: what is wanted of the nodes, perhaps const; Node: the class that has the links.
template<class Element, class Node>
class CIterator {
public:
    bool IsDone() const { return !m_node; }
    Element* Get() const { return dynamic_cast<Element*>(m_node); } // null for a node of another kind, and at the end

protected:
    explicit CIterator(Node* node) : m_node(node) {}
    Node* m_node;
};

template<class Element, class Node>
class CTreeIterator_Children : public CIterator<Element, Node> {
public:
    explicit CTreeIterator_Children(Node& parent) : CIterator<Element, Node>(parent.GetChild()) {}
    void Next() { this->m_node = this->m_node->GetRightSibling(); }
};

// From the last child to the first.
template<class Element, class Node>
class CTreeIterator_RChildren : public CIterator<Element, Node> {
public:
    explicit CTreeIterator_RChildren(Node& parent)
        : CIterator<Element, Node>(parent.GetChild() ? parent.GetChild()->Rightmost() : nullptr) {}
    void Next() { this->m_node = this->m_node->GetLeftSibling(); }
};

// The node itself, then those above it, at most so many steps up.
template<class Element, class Node>
class CTreeIterator_Ancestors : public CIterator<Element, Node> {
public:
    explicit CTreeIterator_Ancestors(Node& node, int steps = -1) : CIterator<Element, Node>(&node), m_steps(steps) {}
    void Next() { this->m_node = m_steps-- == 0 ? nullptr : this->m_node->GetParent(); }

private:
    int m_steps;
};

} // namespace OrvanAV
