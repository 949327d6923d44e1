#include "platform/uikit/TreeList.h"

#include "platform/windows/DC.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

namespace {

using namespace OrvanUiGdi::TreeList;

class TestCell : public Cell {
public:
    explicit TestCell(const CString& label) : m_label(label) {}
    std::unique_ptr<Cell> Clone() const override { return std::make_unique<TestCell>(m_label); }
    void DrawIcon(CDC& dc, const CRect& rect) override { dc.FillSolidRect(&rect, RGB(0, 0, 255)); }
    CString GetLabel() const override { return m_label; }
    void SetLabel(const CString& label) override { m_label = label; }

private:
    CString m_label;
};

// Keeps its edits, as an undo stack does.
class TestList : public CtrlWithSelection {
public:
    std::vector<Kernel::CPtr<Edit>> edits;

    std::string GetNames(const Folder& folder) const {
        std::string names;
        for (const Folder* inside : folder.GetFolders()) {
            names += std::string(inside->GetLabel().ToUtf8()) + "(" + GetNames(*inside) + ")";
        }
        for (const Cell* cell : folder.GetCells()) {
            names += cell->GetLabel().ToUtf8() + (cell->IsSelected() ? "! " : " ");
        }
        return names;
    }
    std::string GetNames() const { return GetNames(GetRootFolder()); }

protected:
    bool CanRename(const Item&) const override { return true; }
    bool CanSelectMultiple() const override { return true; }
    bool CanReorder() const override { return true; }
    void OnHeaderClicked(int column) override { SortBy(column); }
    void ExecuteEdit(Edit* edit) override {
        edits.emplace_back(edit);
        edit->Do();
    }
};

class TreeListTest : public testing::Test {
protected:
    TreeListTest() {
        TestInput::Start();
        frame.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, {0, 0, 300, 300}, nullptr, 0);
        list.Create(&frame, 1);
        list.MoveWindow(CRect(0, 0, 300, 300));
        Items items;
        for (const char16_t* name : {u"a", u"b", u"c"}) {
            items.push_back(std::make_unique<TestCell>(name));
        }
        auto folder = std::make_unique<Folder>();
        folder->SetLabel(u"F");
        items.push_back(std::move(folder));
        list.AddToFolder(std::move(items), list.GetRootFolder());
        list.SetSelection({});
    }

    const Cell& GetCell(int index) const {
        return *list.GetRootFolder().GetAllCells()[static_cast<std::size_t>(index)];
    }
    static CPoint Middle(const Item& item) { return item.GetRectAsAncestor().CenterPoint(); }

    CWnd frame;
    TestList list;
};

TEST_F(TreeListTest, SelectsWithMouseAndKeys) {
    TestInput::Click(Middle(GetCell(1)));
    EXPECT_EQ(list.GetNames(), "F()a b! c ");
    TestInput::Key(VK_RIGHT);
    EXPECT_EQ(list.GetNames(), "F()a b c! ");
    TestInput::Key(VK_LEFT, {VK_SHIFT});
    EXPECT_EQ(list.GetNames(), "F()a b! c! ");
    TestInput::Key(VK_UP);
    TestInput::Key(VK_LEFT);
    EXPECT_TRUE(list.GetCurrentFolder().IsCollapsed());
    TestInput::Key(VK_DOWN);
    EXPECT_EQ(list.GetNames(), "F()a! b c ");
    TestInput::Click({290, 290});
    EXPECT_EQ(list.GetNames(), "F()a b c ");
}

TEST_F(TreeListTest, ASearchShowsWhatHasAllTheWords) {
    Folder& folder = *list.GetRootFolder().GetFolders().front();
    folder.Add(std::make_unique<TestCell>(u"Cold"));
    folder.Add(std::make_unique<TestCell>(u"Cafe\u0301"));
    folder.SetCollapsed(true);
    const struct {
        std::vector<CString> words;
        const char* shown;
        bool isCollapsed;
    } cases[] = {{{u"f", u"col"}, "Cold ", false},
                 {{u"f"}, "Cold Cafe\u0301 ", false},
                 {{u"caf\u00E9"}, "Cafe\u0301 ", false},
                 {{u"x"}, "", true},
                 {{}, "a b c ", true}};
    for (const auto& [words, shown, isCollapsed] : cases) {
        list.GetRootFolder().Filter(words);
        list.UpdateLayout();
        std::string found;
        for (const Cell* cell : list.GetRootFolder().GetAllCells(true)) {
            found += cell->GetLabel().ToUtf8() + " ";
            EXPECT_EQ(list.HitTestItems(Middle(*cell)), cell);
        }
        EXPECT_EQ(found, shown);
        EXPECT_EQ(folder.IsCollapsed(), isCollapsed) << shown;
    }
}

TEST_F(TreeListTest, EditsAreTakenBack) {
    const std::string before = list.GetNames();
    const CPoint start = Middle(GetCell(0));
    TestInput::Move(start);
    TestInput::Press();
    TestInput::Move(start + CPoint(20, 20));
    TestInput::Move(Middle(*list.GetRootFolder().GetFolders().front()));
    TestInput::Release();
    EXPECT_EQ(list.GetNames(), "F(a! )b c ");

    list.StartRename(*list.GetRootFolder().GetCells().front());
    TestInput::Type("new");
    TestInput::Key(VK_RETURN);
    EXPECT_EQ(list.GetNames(), "F(a! )new c ");

    list.SetSelection({list.GetRootFolder().GetFolders().front(), list.GetRootFolder().GetCells().back()});
    list.RemoveSelected();
    EXPECT_EQ(list.GetNames(), "new ");

    ASSERT_EQ(list.edits.size(), 4u);
    for (std::size_t i = 4; i-- > 1;) {
        list.edits[i]->Undo();
    }
    list.SetSelection({});
    EXPECT_EQ(list.GetNames(), before);
}

TEST_F(TreeListTest, ATitleOfAColumnSortsWhatIsBelow) {
    list.InsertColumn(0, u"Name");
    list.SetGridStyle(false);
    for (const char* names : {"F()c b a ", "F()a b c "}) {
        TestInput::Click({50, 5});
        EXPECT_EQ(list.GetNames(), names);
    }
    list.edits.back()->Undo();
    EXPECT_EQ(list.GetNames(), "F()c b a ");
}

TEST_F(TreeListTest, ColumnsWithoutRoomAreScrolledTo) {
    list.InsertColumn(0, u"Name", 2000);
    list.InsertColumn(1, u"Length");
    list.SetGridStyle(false);
    CRect window;
    list.GetClientRect(&window);
    EXPECT_GT(list.GetColumnRect(1).left, window.right);
    list.SendMessage(WM_HSCROLL, SB_THUMBPOSITION | 2000 << 16);
    EXPECT_EQ(list.GetColumnRect(1).right, window.right);
    EXPECT_EQ(list.HitTestHeader({window.right - 5, 5}), 1);
}

TEST_F(TreeListTest, ADraggedCellLandsBesideTheOneUnderThePointer) {
    TestInput::Move(Middle(GetCell(0)));
    TestInput::Press();
    TestInput::Move(Middle(GetCell(1)));
    TestInput::Move(Middle(GetCell(2)) + CPoint(-10, 0));
    TestInput::Release();
    EXPECT_EQ(list.GetNames(), "F()b a! c ");

    TestInput::Move(Middle(GetCell(2)));
    TestInput::Press();
    TestInput::Move(Middle(GetCell(0)));
    TestInput::Key(VK_ESCAPE);
    TestInput::Release();
    EXPECT_EQ(list.GetNames(), "F()b a c! ");
}

TEST_F(TreeListTest, LongNamesHaveRoom) {
    for (const char16_t* name : {u"d", u"Brightness / Contrast", u"e"}) {
        list.GetRootFolder().Add(std::make_unique<TestCell>(name));
    }
    list.SetWrapsNames(true);
    list.UpdateLayout();
    const Cell &first = GetCell(0), &longer = GetCell(4), &besideIt = GetCell(5);
    EXPECT_GT(longer.GetRowRect().Height(), first.GetRowRect().Height());
    EXPECT_GT(longer.GetLabelRect().Height(), besideIt.GetLabelRect().Height());

    // What is chosen before the list has its size is still seen from its top.
    list.MoveWindow(CRect(0, 0, 300, 0));
    list.EnsureVisible(first);
    list.MoveWindow(CRect(0, 0, 300, 100));
    EXPECT_EQ(first.GetRectAsAncestor().top, 0);
}

TEST_F(TreeListTest, ShowsThousandsOfCells) {
    Items cells;
    for (int i = 5'000; i > 0; --i) {
        cells.push_back(std::make_unique<TestCell>(CString::FromUtf8(std::to_string(i))));
    }
    SortByLabel(cells);
    list.GetRootFolder().AddItems(std::move(cells));
    list.UpdateLayout();
    TestInput::Click(Middle(GetCell(0)));
    TestInput::Key(VK_END);
    TestInput::HandleMessages();
    const Cell& last = GetCell(5'002);
    EXPECT_EQ(last.GetLabel(), u"5000");
    EXPECT_TRUE(last.IsSelected());
    CClientDC dc(&list);
    EXPECT_EQ(dc.GetPixel(Middle(last) + CPoint(0, -20)), RGB(0, 0, 255));
}

} // namespace
