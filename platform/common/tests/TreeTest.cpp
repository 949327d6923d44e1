#include "platform/common/Tree.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

struct Node : OCTree<Node> {
    explicit Node(char name) : name(name) {}
    ~Node() override { deleted += name; }
    const char name;
    static inline std::string deleted;
};

// "a(bc(d))": children in brackets. Reads each row from both ends, since the links to the left must agree.
std::string Text(const Node* node) {
    std::string text(1, node->name), back;
    for (const Node* child = node->GetChild(); child; child = child->GetRightSibling()) {
        EXPECT_EQ(child->GetParent(), node);
        text += (child == node->GetChild() ? "(" : "") + Text(child);
    }
    if (const Node* first = node->GetChild()) {
        text += ")";
        int count = 0;
        for (const Node* child = first->Rightmost(); child; child = child->GetLeftSibling()) {
            ++count;
        }
        EXPECT_EQ(count, node->GetChildCount());
    }
    return text;
}

TEST(Tree, EachOperationPutsTheNodeWhereItsNameSays) {
    struct Case {
        const char* name;
        std::function<void(Node&, Node&, Node&, Node&)> link; // a(bc) and d, which has a child e
        std::string expected;
    };
    const Case cases[] = {
        {"AddChild", [](Node& a, Node&, Node&, Node& d) { a.AddChild(&d); }, "a(bcd(e))"},
        {"Add1stChild", [](Node& a, Node&, Node&, Node& d) { a.Add1stChild(&d); }, "a(d(e)bc)"},
        {"AddLsibling", [](Node&, Node&, Node& c, Node& d) { c.AddLsibling(&d); }, "a(d(e)bc)"},
        {"AddRsibling", [](Node&, Node& b, Node&, Node& d) { b.AddRsibling(&d); }, "a(bcd(e))"},
        {"InsertLsibling", [](Node&, Node&, Node& c, Node& d) { c.InsertLsibling(&d); }, "a(bd(e)c)"},
        {"InsertRsibling", [](Node&, Node& b, Node&, Node& d) { b.InsertRsibling(&d); }, "a(bd(e)c)"},
        {"moves within its row", [](Node&, Node& b, Node& c, Node&) { b.InsertLsibling(&c); }, "a(cb)"},
        {"stays where it is", [](Node&, Node& b, Node& c, Node&) { b.InsertRsibling(&c); }, "a(bc)"},
        {"moves to the end", [](Node&, Node& b, Node& c, Node&) { c.AddRsibling(&b); }, "a(cb)"},
        {"not below itself", [](Node& a, Node& b, Node&, Node&) { b.AddChild(&a), a.AddChild(&a); }, "a(bc)"},
        {"not again", [](Node& a, Node& b, Node&, Node&) { a.AddChild(&b); }, "a(bc)"},
        {"detaches the first", [](Node&, Node& b, Node& c, Node&) { EXPECT_EQ(b.Detach(), &c), delete &b; }, "a(c)"},
        {"detaches the last", [](Node&, Node&, Node& c, Node&) { EXPECT_EQ(c.Detach(), nullptr), delete &c; }, "a(b)"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        Node a('a');
        auto *const b = new Node('b'), *const c = new Node('c'), *const d = new Node('d');
        a.AddChild(b);
        a.AddChild(c);
        d->AddChild(new Node('e'));
        test.link(a, *b, *c, *d);
        EXPECT_EQ(Text(&a), test.expected);
        if (!d->GetParent()) {
            delete d;
        }
    }
}

TEST(Tree, ANodeOwnsWhatIsBelow) {
    Node a('a');
    auto* const b = new Node('b');
    a.AddChild(b);
    b->AddChild(new Node('c'));
    EXPECT_TRUE(a.IsParentOf(b->GetChild()) && b->GetChild()->IsChildOf(&a) && !a.IsParentOf(&a));
    EXPECT_EQ(b->GetChild()->Top(), &a);
    Node::deleted.clear();
    a.DeleteChildren();
    EXPECT_EQ(Node::deleted, "bc");
}

} // namespace

class Branch : public OCObjectTree<Branch> {
    DECLARE_SERIAL(Branch)
public:
    void Serialize(CArchive& archive) override {
        OCObjectTree::Serialize(archive);
        OCFF::Serialize(archive, name);
    }
    CString name;
};
IMPLEMENT_SERIAL(Branch, CObject, 1)
