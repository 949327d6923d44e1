#include "platform/common/Tree.h"

#include "platform/base/File.h"
#include "platform/kernel/Persist.h"
#include "platform/kernel/RefCount.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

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
        {"detaches the first",
         [](Node&, Node& b, Node& c, Node&) {
             EXPECT_EQ(b.Detach(), &c);
             delete &b;
         },
         "a(c)"},
        {"detaches the last",
         [](Node&, Node&, Node& c, Node&) {
             EXPECT_EQ(c.Detach(), nullptr);
             delete &c;
         },
         "a(b)"},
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

struct Leaf : CPersist, Kernel::CRefCount {
    void Serialize(CArchive& archive) override { OCFF::Serialize(archive, next); }
    Kernel::CPtr<Leaf> next;
};
const Persist::Class<Leaf> enteredLeaf{"class Garden::Leaf", "Leaf"};

} // namespace

class Branch : public OCObjectTree<Branch> {
    DECLARE_SERIAL(Branch)
public:
    Branch() = default;
    explicit Branch(const CString& name) : name(name) {}
    void Serialize(CArchive& archive) override {
        OCObjectTree::Serialize(archive);
        OCFF::Serialize(archive, name);
        OCFF::Serialize(archive, twin);
        OCFF::Serialize(archive, leaf);
    }
    CString name;
    Branch* twin = nullptr;
    Kernel::CPtr<Leaf> leaf;
};
IMPLEMENT_SERIAL(Branch, CObject, 1)

namespace {

std::vector<BYTE> Stored(const Branch& branch) {
    CSharedFile file;
    CArchive archive(&file, CArchive::store);
    archive << &branch;
    archive.Close();
    std::vector<BYTE> bytes(file.GetLength());
    file.SeekToBegin();
    file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
    return bytes;
}

std::unique_ptr<Branch> Loaded(const std::vector<BYTE>& bytes) {
    CSharedFile file;
    file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
    file.SeekToBegin();
    CArchive archive(&file, CArchive::load);
    Branch* branch = nullptr;
    archive >> branch;
    return std::unique_ptr<Branch>(branch);
}

std::unique_ptr<Branch> SmallTree() {
    auto root = std::make_unique<Branch>(u"root");
    Kernel::CPtr<Leaf> leaf = new Leaf;
    leaf->next = new Leaf;
    for (const char16_t* name : {u"one", u"two", u"three"}) {
        auto* const child = new Branch(name);
        root->AddChild(child);
        child->AddChild(new Branch(u"below"));
        child->twin = child->GetLeftSibling();
        child->leaf = leaf;
    }
    root->twin = root.get();
    return root;
}

TEST(ObjectTree, IsReadBackWithItsLinks) {
    EXPECT_EQ(Stored(Branch()), (std::vector<BYTE>{0xFF, 0xFF, 1,    0, 6, 0, 'B', 'r',  'a', 'n', 'c', 'h', //
                                                   0,    0,    0,    0, 0, 0, // no children
                                                   0xFF, 0xFE, 0xFF, 0, 0, 0, 0,   0x80, 0,   0,   0,   0}));
    const std::unique_ptr<Branch> root = Loaded(Stored(*SmallTree()));
    ASSERT_EQ(root->GetChildCount(), 3);
    const Branch* const two = root->GetChild()->GetRightSibling();
    EXPECT_EQ(two->name, u"two");
    EXPECT_EQ(two->twin, root->GetChild());
    EXPECT_EQ(two->GetChild()->name, u"below");
    EXPECT_EQ(two->leaf.Get(), root->GetChild()->leaf.Get());
    EXPECT_TRUE(two->leaf->next);
}

// Whatever happened to a file, reading it ends in an object or in the archive's exception. What was half read then
// stays in memory, since nobody can know who owns it.
TEST(ObjectTree, DamagedCopiesEndInTheArchivesException) {
    const std::vector<BYTE> whole = Stored(*SmallTree());
    std::mt19937 random(1);
    int refused = 0;
    for (int copy = 0; copy < 3000; ++copy) {
        std::vector<BYTE> damaged = whole;
        for (int changes = 1 + random() % 3; changes > 0; --changes) {
            const std::size_t place = random() % damaged.size();
            switch (random() % 4) {
            case 0:
                damaged.resize(place + 1);
                break;
            case 1: // a part of it again
                damaged.insert(damaged.begin() + place, whole.begin() + random() % whole.size(), whole.end());
                break;
            default:
                damaged[place] = static_cast<BYTE>(random() % 3 ? random() % 16 : random());
            }
        }
        try {
            static std::vector<std::unique_ptr<Branch>> kept; // may refer to what is no longer in the tree
            kept.push_back(Loaded(damaged));
        } catch (CArchiveException* e) {
            e->Delete();
            ++refused;
        }
    }
    EXPECT_GT(refused, 1000);
}

} // namespace
